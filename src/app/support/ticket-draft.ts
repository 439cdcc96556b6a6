import { Ticket } from '../core/model/support';
import { IssueTable, IssueType } from './issue-table';

export const maxDescriptionLength = 300;

/** What the user has chosen and typed so far. */
export interface TicketDraft {
  type: IssueType | '';
  title: string;
  /** What he calls an issue that the table does not have; undefined until he types. */
  customTitle?: string | undefined;
  device?: object | undefined;
  description: string;
}

const secretFields = new Set(['apikey', 'apiSecret', 'encryptKey']);

/** The support desk learns all of a device but the keys that command it. */
const withoutSecrets = (device: object) =>
  JSON.parse(
    JSON.stringify(device, (name, value: unknown) => (secretFields.has(name) ? undefined : value)),
  ) as object;

/** Whether the user may give the title. */
export const hasCustomTitle = ({ type, title }: TicketDraft) =>
  type === 'other' || title === 'other';

/** The first thing that is missing or wrong, as a key of the dictionary. */
export function validationError({ type, title, customTitle, device, description }: TicketDraft) {
  const ownTitle = customTitle?.trim();
  if (type === 'other' && !(ownTitle ?? title)) return 'CreateTicketPage.titleError';
  if (type === 'hardware' && !device) return 'CreateTicketPage.deviceError';
  if (!title && !ownTitle) return 'CreateTicketPage.enterTitle';
  return description.length > maxDescriptionLength
    ? 'CreateTicketPage.descriptionError'
    : undefined;
}

export function toTicket(draft: TicketDraft): Omit<Ticket, '_id'> {
  const { type, title, customTitle, device, description } = draft;
  const issue = type && IssueTable[type].find((one) => one.title === title);
  return {
    deviceObj: type === 'hardware' && device ? withoutSecrets(device) : {},
    title: (hasCustomTitle(draft) && customTitle?.trim()) || title || 'other',
    priority: issue ? issue.priority : 3,
    ticket_type: type,
    customer_comments: description,
    status: 'pending',
    createdAt: Date.now(),
  };
}
