/*
 * Checks that both conversions of passage mode fit together, including values that do not survive
 * them.
 */
import { toPassageConfig, toPassageMode } from './passage-mode';

it('converts passage mode to whole hours and back, with days counted from Monday', () => {
  // 510 minutes is 8:30 and becomes hour 8; day 7 becomes 0, and day 9 is dropped.
  const read = toPassageMode({
    passageMode: 1,
    isAllDay: 2,
    startDate: 510,
    endDate: 1080,
    weekDays: [7, 1, 9],
    autoUnlock: 2,
  });
  expect(read).toEqual({
    on: true,
    allDay: false,
    from: 8,
    to: 18,
    days: [0, 1],
    autoUnlock: false,
  });
  // The half hour stays lost: 8 gives 480.
  expect(toPassageConfig(read)).toEqual({
    passageMode: 1,
    isAllDay: 2,
    startDate: 480,
    endDate: 1080,
    weekDays: [1, 7],
    autoUnlock: 2,
  });
  const always = { ...read, allDay: true };
  expect(toPassageConfig(always)).toMatchObject({ isAllDay: 1, startDate: 0, endDate: 0 });
});
