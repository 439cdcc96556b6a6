/*
 * Checks how switch events add up to a duration and how times of day are formatted. The clock is
 * frozen at 06:00 local time, so a switch that is still on counts up to that hour. Event times are
 * built on the same day, because the duration is measured from that day's midnight.
 */
import { findDuration, SwitchEvent, timeFormatter, tolvanesTimeToString } from './time';

const today = (hours: number, minutes = 0) => new Date(2027, 2, 10, hours, minutes).getTime();

describe('time', () => {
  beforeEach(() => vi.useFakeTimers({ now: today(6) }));
  afterEach(() => vi.useRealTimers());

  const on = (...at: [number, number]): SwitchEvent => ({ event_type: 1, timestamp: today(...at) });
  const off = (...at: [number, number]): SwitchEvent => ({
    event_type: 0,
    timestamp: today(...at),
  });

  // A repeated report changes nothing: on at 1:00 and off at 2:30 make 90 minutes, or 6.25% of
  // 1440. A first event of "off" counts from midnight.
  it.each<[what: string, SwitchEvent[], onToday: boolean, number[]]>([
    ['on since yesterday', [], true, [6, 0, 25]],
    ['off since yesterday', [], false, [0, 0, 0]],
    ['turned off in the night', [off(1, 30)], true, [1, 30, 6.25]],
    ['repeated reports', [on(1, 0), on(2, 0), off(2, 30), off(3, 0)], true, [1, 30, 6.25]],
    ['on again until now', [off(1, 0), on(4, 0)], true, [3, 0, 12.5]],
  ])('calculates how long a switch was on: %s', (_, events, onToday, expected) => {
    expect(findDuration(events, onToday)).toEqual(expected);
  });

  // 905 splits into hour 9 and 905 - 900 = 5 minutes.
  it.each([
    [5, '12:05 AM', '00:05'],
    [30, '12:30 AM', '00:30'],
    [905, '9:05 AM', '09:05'],
    [1200, '12:00 PM', '12:00'],
    [1330, '1:30 PM', '13:30'],
  ])('formats the time of day %i', (hhmm, twelve, twentyFour) => {
    expect(tolvanesTimeToString(hhmm, false)).toBe(twelve);
    expect(tolvanesTimeToString(hhmm, true)).toBe(twentyFour);
  });

  it.each([
    [0, 30, '12:30 AM'],
    [9, 5, '09:05 AM'],
    [10, 0, '10:00 AM'],
    [12, 0, '12:00 PM'],
    [13, 5, '1:05 PM'],
  ])('stores the formatted time %i:%i in the action', (hour, mins, text) => {
    const action: Record<string, unknown> = { hour, mins };
    // Up to hour 12 the text keeps two digits, "09:05 AM"; later hours have no leading zero.
    timeFormatter(action, 'hour', 'mins', 'shown');
    timeFormatter(action, 'hour', 'mins', 'broken', true);
    expect(action).toMatchObject({ shown: text, broken: text.replace(' ', '\n') });
  });
});
