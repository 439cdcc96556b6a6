/*
 * Checks by table which heading and message a dongle's report leads to.
 */
import { parseKeyRefusal } from './key-refusal';

it.each<[report: unknown, head?: string, message?: string]>([
  ['1'],
  [1],
  ['0;106;', 'PairLockPage.noKey', 'PairLockPage.unknownError'],
  ['0;106;No such lock', 'PairLockPage.noKey', 'No such lock'],
  ['0;111;Full', 'PairLockPage.couldNotPair', 'BLEService.someErrorOccurred'],
  ['0;106', 'PairLockPage.unknown', 'PairLockPage.unknownError'],
  ['0', 'PairLockPage.unknown', 'PairLockPage.unknownError'],
  [undefined, 'PairLockPage.unknown', 'PairLockPage.unknownError'],
])('reads from %j why a dongle refused a key', (report, head, message) => {
  // Rows without a heading are accepted keys: `head && …` is then undefined, as is the expected
  // result.
  expect(parseKeyRefusal(report)).toEqual(head && { head, message });
});
