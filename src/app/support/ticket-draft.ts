import { Ticket } from '../core/model/support';
import { IssueTable, IssueType } from './issue-table';

export const maxDescriptionLength = 300;

/** The form values of a new ticket. */
export interface TicketDraft {
  type: IssueType | '';
  title: string;
  /** The user's own title; undefined until they type one. */
  customTitle?: string | undefined;
  device?: object | undefined;
  description: string;
}

/** Names of fields such as `apikey`, `apiSecret`, `cs`, `device_pin`, `phone_number` and `lockData`. */
const secretField = /key|secret|^cs$|(^|_)pin$|phone|pass|token|lock_?data/i;

/** Removes what allows controlling the device. */
const withoutSecrets = (device: object) =>
  JSON.parse(
    JSON.stringify(device, (name, value: unknown) => (secretField.test(name) ? undefined : value)),
  ) as object;

/** Whether the user can write the title. */
export const hasCustomTitle = ({ type, title }: TicketDraft) =>
  type === 'other' || title === 'other';

/** The translation key of the first error, if any. */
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
