import { instantOf } from '../../core/help/time';

/** What a lock notes, by the number of its kind; the lock knows more that means nothing to its owner. */
const kinds: Record<number, string | undefined> = {
  1: 'Unlock Action',
  3: 'Unlock Server',
  4: 'Unlock Keyboard Password',
  5: 'Modify Keyboard Password',
  6: 'Remove Single Keyboard Password',
  7: 'Password Unlock Error',
  8: 'Remove All Keyboard Passwords',
  9: 'Keyboard Password Kicked',
  10: 'Use Delete Code',
  11: 'Passcode Expired',
  12: 'Insufficient Space',
  13: 'Passcode In Blacklist',
  14: 'Door Reboot',
  15: 'Key Card Added',
  16: 'All KeyCards Deleted',
  17: 'Unlock with KeyCard',
  18: 'Deleted a KeyCard',
  25: 'KeyCard Unlock Failed',
  26: 'Lock Action',
  27: 'Unlock Key',
  28: 'Unlock Gateway',
  29: 'Illegal Unlock',
  30: 'Door Sensor Lock',
  31: 'Door Sensor Unlock',
  32: 'Door Go Out',
};

export interface LogEntry {
  at: number | null;
  text: string;
}

/** What a lock's log says, newest first; the failure's code when the text is no log. */
export function entriesIn(logs: string): LogEntry[] | 'ETTLO1035' | 'ETTLO1033' {
  let list: unknown;
  try {
    list = JSON.parse(logs);
  } catch {
    return 'ETTLO1035';
  }
  if (!Array.isArray(list)) return 'ETTLO1033';
  return (list as ({ recordType?: number; operateDate?: number } | null)[])
    .flatMap((record) => {
      const text = kinds[Number(record?.recordType)];
      return text ? { at: instantOf(Number(record?.operateDate)), text } : [];
    })
    .toSorted((a, b) => Number(b.at) - Number(a.at));
}
