/*
 * Checks that alert answers in either shape end up as the same list, and that the query's time
 * unit depends on the phone.
 */
import { createAlertQuery, parseAlerts } from './alerts';

/**
 * Lacks attachPics and seen, so the case that adds them as an object and null expects both to be
 * dropped.
 */
const ring = { msgCode: 'ipc_doorbell', time: 1, msgTypeContent: 'Ring', msgContent: '' };

it.each<[string, unknown, unknown[]]>([
  ['a list', [ring, { msgCode: 'UPGRADE_MSG' }, null], [ring]],
  ['JSON with a list', JSON.stringify({ datas: [ring] }), [ring]],
  ['a type named like a method', [{ msgCode: 'toString' }], []],
  ['objects instead of texts', [{ ...ring, attachPics: {}, seen: null }], [ring]],
  ['no JSON', '{', []],
  ['nothing', undefined, []],
])('reads the alerts from %s', (_, answer, alerts) => expect(parseAlerts(answer)).toEqual(alerts));

it.each([
  [true, '1441540725', '1700000000'],
  [false, '1441540725977', '1700000000999'],
])('queries the time from (iPhone: %s) %s to %s', (isIphone, startTime, endTime) =>
  expect(createAlertQuery('bell', isIphone, 1700000000999)).toEqual({
    devId: 'bell',
    startTime,
    endTime,
    limit: 100,
    offset: 0,
  }),
);
