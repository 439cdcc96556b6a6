import { createAlertQuery, parseAlerts } from './alerts';

const ring = { msgCode: 'ipc_doorbell', time: 1, msgTypeContent: 'Ring', msgContent: '' };

it.each<[string, unknown, unknown[]]>([
  ['a list', [ring, { msgCode: 'UPGRADE_MSG' }, null], [ring]],
  ['the text of a record', JSON.stringify({ datas: [ring] }), [ring]],
  ['a kind named like a method', [{ msgCode: 'toString' }], []],
  ['records in place of texts', [{ ...ring, attachPics: {}, seen: null }], [ring]],
  ['no JSON', '{', []],
  ['nothing', undefined, []],
])('finds the alerts in %s', (_, answer, alerts) => expect(parseAlerts(answer)).toEqual(alerts));

it.each([
  [true, '1441540725', '1700000000'],
  [false, '1441540725977', '1700000000999'],
])('asks an iPhone (%s) from %s to %s', (isIphone, startTime, endTime) =>
  expect(createAlertQuery('bell', isIphone, 1700000000999)).toEqual({
    devId: 'bell',
    startTime,
    endTime,
    limit: 100,
    offset: 0,
  }),
);
