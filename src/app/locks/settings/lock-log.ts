import { toTimestamp } from '../../core/utils/time';
import { jsonOrText } from '../../core/model/http-error';

/** Texts of the log's record types. Others mean nothing to users. */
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
  type: number;
  timeMs: number | null;
}
export interface LockLogEntry {
  timeMs: number | null;
  /** Translation key. */
  text: string;
}

/** In the lock's order; undefined if it is not a list. */
function parseRecords(logs: unknown): LogRecord[] | undefined {
  if (!Array.isArray(logs)) return undefined;
  return (logs as ({ recordType?: unknown; operateDate?: unknown } | null)[]).map((record) => ({
    type: Number(record?.recordType),
    timeMs: toTimestamp(Number(record?.operateDate)),
  }));
}

const compareTimes = (a: LogRecord, b: LogRecord) => Number(b.timeMs) - Number(a.timeMs);

/**
 * Locks list their records in either order. Undefined if the dates do not show which: the lock's clock
 * was set back meanwhile.
 */
function orderNewestFirst(records: LogRecord[]): LogRecord[] | undefined {
  const steps = records.slice(1).map((next, index) => compareTimes(next, records[index]!));
  const isNewestFirst = steps.some((step) => step > 0);
  const isOldestFirst = steps.some((step) => step < 0);
  if (isNewestFirst === isOldestFirst) return records.length > 1 ? undefined : records;
  return isNewestFirst ? records : records.toReversed();
}

/** Reads a lock's log, newest first. Returns an error code if it is invalid. */
export function parseLockLog(logs: string): LockLogEntry[] | 'ETTLO1035' | 'ETTLO1033' {
  const list = jsonOrText(logs);
  if (typeof list === 'string') return 'ETTLO1035';
  return (
    parseRecords(list)
      ?.toSorted(compareTimes)
      .flatMap(({ type, timeMs }) => {
        const text = textsByType[type];
        return text ? { timeMs, text } : [];
      }) ?? 'ETTLO1033'
  );
}

/** Whether the last operation locked the lock; undefined if unknown. */
export function isLastLocked(logs: string): boolean | undefined {
  // A record of unknown type may have unlocked the door.
  const last = orderNewestFirst(parseRecords(jsonOrText(logs)) ?? [])?.find(
    ({ type }) => !textsByType[type] || [...lockingTypes, ...unlockingTypes].includes(type),
  );
  return last && textsByType[last.type] ? lockingTypes.includes(last.type) : undefined;
}
