/*
 * Sets the phone's zone through the TZ environment variable and compares the clock times and zone
 * names that come out for different account zones. The stub is undone after each test, so no zone
 * leaks into the next one.
 */
import { clockTimeIn, findOtherAccountZone, findOtherPhoneZone } from './time-zone';

afterEach(() => vi.unstubAllEnvs());

it.each([
  ['Asia/Dubai', '22:05'],
  ['America/New_York', '13:05'],
  ['Africa/Lagos', '19:05'],
  // Without a valid zone, the phone's.
  [undefined, '18:05'],
  ['Mars/Base', '18:05'],
])('clockTimeIn: %s', (timezone, expected) => {
  // Lisbon keeps UTC in January, so falling back to the phone's zone shows 18:05 unchanged.
  vi.stubEnv('TZ', 'Europe/Lisbon');
  expect(clockTimeIn(timezone, new Date('2027-01-15T18:05Z'))).toBe(expected);
});

describe('findOtherAccountZone', () => {
  it.each([
    ['Europe/London', 'Asia/Dubai', 'Dubai'],
    ['Asia/Kolkata', 'America/Argentina/Buenos_Aires', 'Buenos Aires'],
    ['Asia/Kolkata', 'Asia/Calcutta', undefined],
    ['Asia/Kolkata', 'Asia/Colombo', undefined],
    ['Asia/Kolkata', undefined, undefined],
    ['Asia/Kolkata', '', undefined],
    ['Asia/Kolkata', 'Mars/Base', undefined],
  ])(
    'names the zone of an account while its time differs: phone %s, account %s',
    (phone, account, expected) => {
      vi.stubEnv('TZ', phone);
      expect(findOtherAccountZone(account)).toBe(expected);
      expect(findOtherPhoneZone(account)).toBe(expected && phone.split('/')[1]);
    },
  );

  // Accra stays on UTC all year. London matches it in January but is an hour ahead in July.
  it('compares the offsets of that day', () => {
    vi.stubEnv('TZ', 'Europe/London');
    expect(findOtherAccountZone('Africa/Accra', new Date('2027-01-15T12:00Z'))).toBeUndefined();
    expect(findOtherAccountZone('Africa/Accra', new Date('2027-07-15T12:00Z'))).toBe('Accra');
  });
});
