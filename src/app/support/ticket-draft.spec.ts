import { TicketDraft, validationError, toTicket } from './ticket-draft';

const complaint = (more: Partial<TicketDraft>): TicketDraft => ({
  type: 'software',
  title: '',
  description: '',
  ...more,
});
const device = { _id: 'lamp' };
const other = { type: 'other', title: 'Other' } as const;

describe('faultOf', () => {
  const cases: [fault: string | undefined, complaint: Partial<TicketDraft>][] = [
    ['CreateTicketPage.titleError', { ...other, customTitle: ' ' }],
    ['CreateTicketPage.deviceError', { type: 'hardware', title: 'Sensor issues' }],
    ['CreateTicketPage.enterTitle', {}],
    ['CreateTicketPage.descriptionError', { title: 'other', description: 'x'.repeat(301) }],
    [undefined, { title: 'other', description: 'x'.repeat(300) }],
    [undefined, { type: 'hardware', title: 'Sensor issues', device }],
  ];
  it.each(cases)('finds %s', (fault, given) =>
    expect(validationError(complaint(given))).toBe(fault),
  );
});

describe('ticketOf', () => {
  const cases: [
    given: Partial<TicketDraft>,
    title: string,
    priority: unknown,
    deviceObj: object,
  ][] = [
    [{ ...other }, 'Other', 3, {}],
    [{ title: 'other' }, 'other', '3', {}],
    [{ title: 'other', customTitle: 'It hums' }, 'It hums', '3', {}],
    // What was typed for another title, and chosen for another type, stays behind.
    [{ title: 'No Remote codeset', customTitle: 'It hums', device }, 'No Remote codeset', '1', {}],
    [{ type: 'hardware', title: 'Sensor issues', device }, 'Sensor issues', '2', device],
  ];
  it.each(cases)('%j', (given, title, priority, deviceObj) =>
    expect(toTicket(complaint(given))).toMatchObject({ title, priority, deviceObj }),
  );

  it('keeps the keys of the device out of the ticket, wherever they stand', () => {
    const keys = { apikey: 'A', apiSecret: 'B', encryptKey: 'C' };
    const info = { wifi_local_name: 'lamp-1' };
    const whole = { _id: 'lamp', ...keys, device_info: { ...info, ...keys }, all: [{ ...keys }] };
    const { deviceObj } = toTicket(complaint({ type: 'hardware', device: whole }));
    expect(deviceObj).toEqual({ _id: 'lamp', device_info: info, all: [{}] });
  });
});
