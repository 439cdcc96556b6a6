import { Ticket } from '../core/model/support';
import { IssueTable, IssueType } from './issue-table';

export const longestDescription = 300;

/** What the user has chosen and typed so far. */
export interface Complaint {
  type: IssueType | '';
  title: string;
  /** What he calls an issue that the table does not have; undefined until he types. */
  customTitle?: string | undefined;
  device?: object | undefined;
  description: string;
}

const secrets = new Set(['apikey', 'apiSecret', 'encryptKey']);

/** The support desk learns all of a device but the keys that command it. */
const withoutSecrets = (device: object) =>
  JSON.parse(
    JSON.stringify(device, (name, value: unknown) => (secrets.has(name) ? undefined : value)),
  ) as object;

/** Whether the user may give the title. */
export const isCustom = ({ type, title }: Complaint) => type === 'other' || title === 'other';

/** The first thing that is missing or wrong, as a key of the dictionary. */
export function faultOf({ type, title, customTitle, device, description }: Complaint) {
  const own = customTitle?.trim();
  if (type === 'other' && !(own ?? title)) return 'CreateTicketPage.titleError';
  if (type === 'hardware' && !device) return 'CreateTicketPage.deviceError';
  if (!title && !own) return 'CreateTicketPage.enterTitle';
  return description.length > longestDescription ? 'CreateTicketPage.descriptionError' : undefined;
}

export function ticketOf(complaint: Complaint): Omit<Ticket, '_id'> {
  const { type, title, customTitle, device, description } = complaint;
  const issue = type && IssueTable[type].find((one) => one.title === title);
  return {
    deviceObj: type === 'hardware' && device ? withoutSecrets(device) : {},
    title: (isCustom(complaint) && customTitle?.trim()) || title || 'other',
    priority: issue ? issue.priority : 3,
    ticket_type: type,
    customer_comments: description,
    status: 'pending',
    createdAt: Date.now(),
  };
}
