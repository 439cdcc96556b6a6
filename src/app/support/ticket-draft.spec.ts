/*
 * Checks which error key a draft yields and what ticket it becomes, including the stripping of
 * secrets from a device. Both tables hold partial drafts that `draft` completes, so a row states
 * only the values that matter to it.
 */
import { TicketDraft, validationError, toTicket } from './ticket-draft';

/**
 * `more` is spread last, so a row's values win. `{}` therefore stands for a form in which no title
 * was chosen.
 */
const draft = (more: Partial<TicketDraft>): TicketDraft => ({
  type: 'software',
  title: '',
  description: '',
  ...more,
});
const device = { _id: 'lamp' };
const other = { type: 'other', title: 'Other' } as const;

describe('validationError', () => {
  // The blank custom title fails although `title` is set, because ' ' trims to an empty string,
  // which `??` doesn't replace. The pair of 301 and 300 characters pins the limit as inclusive.
  const cases: [error: string | undefined, draft: Partial<TicketDraft>][] = [
    ['CreateTicketPage.titleError', { ...other, customTitle: ' ' }],
    ['CreateTicketPage.deviceError', { type: 'hardware', title: 'Sensor issues' }],
    ['CreateTicketPage.enterTitle', {}],
    ['CreateTicketPage.descriptionError', { title: 'other', description: 'x'.repeat(301) }],
    [undefined, { title: 'other', description: 'x'.repeat(300) }],
    [undefined, { type: 'hardware', title: 'Sensor issues', device }],
  ];
  it.each(cases)('returns %s', (error, given) => expect(validationError(draft(given))).toBe(error));
});

describe('toTicket', () => {
  const cases: [
    given: Partial<TicketDraft>,
    title: string,
    priority: unknown,
    deviceObj: object,
  ][] = [
    [{ ...other }, 'Other', 3, {}],
    [{ title: 'other' }, 'other', '3', {}],
    [{ title: 'other', customTitle: 'It hums' }, 'It hums', '3', {}],
    // Ignores values that were entered for another title or type.
    [{ title: 'No Remote codeset', customTitle: 'It hums', device }, 'No Remote codeset', '1', {}],
    [{ type: 'hardware', title: 'Sensor issues', device }, 'Sensor issues', '2', device],
  ];
  it.each(cases)('%j', (given, title, priority, deviceObj) =>
    expect(toTicket(draft(given))).toMatchObject({ title, priority, deviceObj }),
  );

  it('removes the secrets of the device at any depth', () => {
    const access = { apikey: 'A', apiSecret: 'B', encryptKey: 'C', cs: 'D', lockData: 'E' };
    const pump = { phone_number: '9000000100', device_pin: '4321', password: 'F', token: 'G' };
    const keys = { ...access, ...pump };
    const info = { wifi_local_name: 'lamp-1' };
    // The same keys sit at the top, in a nested object and in an array. The array's object stays
    // as `{}`, since fields are removed but not their containers.
    const whole = { _id: 'lamp', ...keys, device_info: { ...info, ...keys }, all: [{ ...keys }] };
    const { deviceObj } = toTicket(draft({ type: 'hardware', device: whole }));
    expect(deviceObj).toEqual({ _id: 'lamp', device_info: info, all: [{}] });
  });
});
