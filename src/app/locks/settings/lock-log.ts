import { toTimestamp } from '../../core/utils/time';
import { jsonOrText } from '../../core/model/http-error';

/** What a lock notes, by the number of its kind; the lock knows more that means nothing to its owner. */
const textsByType: Record<number, string | undefined> = {
  1: 'LockLog.unlocked',
  3: 'LockLog.unlockedByServer',
  4: 'LockLog.unlockedByPasscode',
  5: 'LockLog.passcodeChanged',
  6: 'LockLog.passcodeRemoved',
  7: 'LockLog.passcodeWrong',
  8: 'LockLog.passcodesRemoved',
  9: 'LockLog.passcodeKicked',
  10: 'LockLog.deleteCodeUsed',
  11: 'LockLog.passcodeExpired',
  12: 'LockLog.full',
  13: 'LockLog.passcodeBlocked',
  14: 'LockLog.restarted',
  15: 'LockLog.cardAdded',
  16: 'LockLog.cardsRemoved',
  17: 'LockLog.unlockedByCard',
  18: 'LockLog.cardRemoved',
  25: 'LockLog.cardRefused',
  26: 'LockLog.locked',
  27: 'LockLog.unlockedByKey',
  28: 'LockLog.unlockedByGateway',
  29: 'LockLog.forced',
  30: 'LockLog.lockedBySensor',
  31: 'LockLog.unlockedBySensor',
  32: 'LockLog.wentOut',
};
const lockingTypes = [26, 30];
const unlockingTypes = [1, 3, 4, 17, 27, 28, 29, 31, 32];

interface LogRecord {
  kind: number;
  at: number | null;
}
export interface LockLogEntry {
  at: number | null;
  /** A key of the dictionary. */
  text: string;
}

/** The newest first; undefined for what is no list. */
function parseRecords(logs: unknown): LogRecord[] | undefined {
  if (!Array.isArray(logs)) return undefined;
  return (logs as ({ recordType?: unknown; operateDate?: unknown } | null)[])
    .map((one) => ({ kind: Number(one?.recordType), at: toTimestamp(Number(one?.operateDate)) }))
    .toSorted((a, b) => Number(b.at) - Number(a.at));
}

/** What a lock's log says, newest first; the failure's code when the text is no log. */
export function parseLockLog(logs: string): LockLogEntry[] | 'ETTLO1035' | 'ETTLO1033' {
  const list = jsonOrText(logs);
  if (typeof list === 'string') return 'ETTLO1035';
  return (
    parseRecords(list)?.flatMap(({ kind, at }) => {
      const text = textsByType[kind];
      return text ? { at, text } : [];
    }) ?? 'ETTLO1033'
  );
}

/** Whether the lock was locked last; undefined when its log does not tell. */
export function isLastLocked(logs: string): boolean | undefined {
  // What nobody here can name may have opened the door.
  const last = parseRecords(jsonOrText(logs))?.find(
    ({ kind }) => !textsByType[kind] || [...lockingTypes, ...unlockingTypes].includes(kind),
  );
  return last && textsByType[last.kind] ? lockingTypes.includes(last.kind) : undefined;
}
