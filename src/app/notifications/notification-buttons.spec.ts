import { Notification } from '../core/model/support';
import { buttonsOf } from './notification-buttons';

const hour = 60 * 60_000;
const shownAt = Date.parse('2027-01-02T19:55:00Z');
const runsAt = shownAt + 5 * 60_000;
const schedule = {
  schedule: { scheduleId: 'heater', action_time: new Date(runsAt).toISOString() },
};
const reminder = { reminder: { upid: 'quiz-1', programid: 'quiz', starttime: runsAt } };
const unknownTime = { schedule: { scheduleId: 'heater' } };

it.each<[string, Notification['data'], number, number[]]>([
  ['SCHEDULE', schedule, runsAt - 1, [0, 1]],
  ['SCHEDULE', schedule, runsAt, []],
  ['SCHEDULE', unknownTime, shownAt + hour - 1, [0, 1]],
  ['SCHEDULE', unknownTime, shownAt + hour, []],
  ['REMINDER', reminder, runsAt - 1, [0, 1]],
  ['REMINDER', reminder, runsAt, [1]],
  ['JOIN_HOME_REQUEST', {}, shownAt + 48 * hour, [0, 1]],
])('%s with %o offers at %i the actions %o', (type, data, now, actions) => {
  const notification = { _id: 'n', type, seen: true, display_time: shownAt, data };
  expect(buttonsOf(notification, now).map(({ actionID }) => actionID)).toEqual(actions);
});
