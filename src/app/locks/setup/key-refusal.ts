/** Translation keys for a dongle's error codes. */
const headings = new Map([
  ['100', 'PairLockPage.notConnected'],
  ['101', 'PairLockPage.noSession'],
  ['102', 'PairLockPage.handshake'],
  ['103', 'PairLockPage.operating'],
  ['104', 'PairLockPage.timedOut'],
  ['105', 'PairLockPage.notSent'],
  ['106', 'PairLockPage.noKey'],
  ['107', 'PairLockPage.unknown'],
  ['108', 'PairLockPage.invalid'],
  ['109', 'PairLockPage.malformed'],
]);

/** Why a dongle refused a lock's key; undefined if it accepted. */
export function parseKeyRefusal(report: unknown): { head: string; message: string } | undefined {
  const text = String(report);
  if (text === '1') return undefined;
  const fields = text.split(';');
  const [code = '', message] = fields.length === 3 ? fields.slice(1) : ['107'];
  const head = headings.get(code);
  return head
    ? { head, message: message || 'PairLockPage.unknownError' }
    : { head: 'PairLockPage.couldNotPair', message: 'BLEService.someErrorOccurred' };
}
