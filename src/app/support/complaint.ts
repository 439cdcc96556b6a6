import { Ticket } from '../core/model/support';
import { IssueTable, IssueType } from './issue-table';

export const longestDescription = 300;

/** What the user has chosen and typed so far. */
export interface Complaint {
  type: IssueType | '';
  title: string;
  /** What he calls an issue that the table does not have. */
  customTitle: string;
  device?: object | undefined;
  description: string;
}

const secrets = new Set(['apikey', 'apiSecret', 'encryptKey']);

/** The support desk learns all of a device but the keys that command it. */
const withoutSecrets = (device: object) =>
  JSON.parse(
    JSON.stringify(device, (name, value: unknown) => (secrets.has(name) ? undefined : value)),
  ) as object;

/** The first thing that is missing or wrong, as a key of the dictionary. */
export function faultOf({ type, title, customTitle, device, description }: Complaint) {
  const custom = customTitle.trim();
  if (type === 'other' && !custom) return 'CreateTicketPage.titleError';
  if (type === 'hardware' && !device) return 'CreateTicketPage.deviceError';
  if (!title && !custom) return 'CreateTicketPage.enterTitle';
  return description.length > longestDescription ? 'CreateTicketPage.descriptionError' : undefined;
}

export function ticketOf(complaint: Complaint): Omit<Ticket, '_id'> {
  const { type, title, customTitle, device, description } = complaint;
  const issue = type && IssueTable.queries[type].find((one) => one.title === title);
  const isCustom = type === 'other' || title === 'other';
  return {
    deviceObj: type === 'hardware' && device ? withoutSecrets(device) : {},
    title: (isCustom ? customTitle.trim() : title) || 'other',
    priority: issue ? issue.priority : 3,
    ticket_type: type,
    customer_comments: description,
    status: 'pending',
    createdAt: Date.now(),
  };
}
