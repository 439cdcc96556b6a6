import { formatDate } from '@angular/common';
import { TT_PASSCODE_VALIDITY_TYPES } from '../../core/locks/lock-intents';

/** What opens a lock of the outside platform beside the phone. */
export type CredentialKind = 'fingerprint' | 'passcode' | 'keycard';

/** A credential as the cloud lists it, with the fields of its kind; times are milliseconds. */
export interface ListedCredential {
  startDate: number;
  endDate: number;
  fingerprintId?: unknown;
  fingerprintName?: string;
  fingerprintNumber?: string;
  keyboardPwdId?: unknown;
  keyboardPwdName?: string;
  keyboardPwd?: string;
  keyboardPwdType?: number;
  cardId?: unknown;
  cardName?: string;
  cardNumber?: string;
}

/** Where each kind has its id in the cloud, its name, and what the lock knows it by. */
export const credentialFields = {
  fingerprint: { id: 'fingerprintId', name: 'fingerprintName', number: 'fingerprintNumber' },
  passcode: { id: 'keyboardPwdId', name: 'keyboardPwdName', number: 'keyboardPwd' },
  keycard: { id: 'cardId', name: 'cardName', number: 'cardNumber' },
} as const;

type Bounds = readonly [start: number, end: number];

/** The bounds of what is always valid; passcodes cannot do without any. */
const noBounds: Bounds = [0, 0];
export const passcodeBounds: Bounds = [1546257943265, 4102401981944];

/** What the user plans for a new credential; times are local, as "2021-03-14T07:05". */
export interface CredentialPlan {
  name: string;
  validity: 'permanent' | 'timed' | 'once';
  from: string;
  to: string;
}

const weekMs = 604_800_000;
const minuteOf = (ms: number) => formatDate(ms, "yyyy-MM-dd'T'HH:mm", 'en');

export const newPlan = (name: string, now = Date.now()): CredentialPlan => ({
  name,
  validity: 'permanent',
  from: minuteOf(now),
  to: minuteOf(now + weekMs),
});

export const boundsOf = ({ validity, from, to }: CredentialPlan, always = noBounds): Bounds =>
  validity === 'timed' ? [Date.parse(from), Date.parse(to)] : always;

/** What the user has to correct first, as a key of the dictionary. */
export function faultIn(plan: CredentialPlan): string | undefined {
  const [start, end] = boundsOf(plan);
  if (Number.isNaN(start) || Number.isNaN(end)) return 'CredentialForm.dateErr';
  return start > end ? 'CredentialForm.dateErr2' : undefined;
}

const permanent = 'FingerprintDetailsPage.permanent';
const timed = 'FingerprintDetailsPage.timed';
const types = TT_PASSCODE_VALIDITY_TYPES;
const passcodeValidity: Record<number, string | undefined> = {
  [types.ONE_TIME]: 'FingerprintDetailsPage.otp',
  [types.PERMANENT]: permanent,
  [types.ERASE]: 'FingerprintDetailsPage.erase',
  [types.WEEKEND_CYCLIC]: 'FingerprintDetailsPage.weekends',
  [types.DAILY_CYCLIC]: 'FingerprintDetailsPage.daily',
  [types.WORKING_DAYS_CYCLIC]: 'FingerprintDetailsPage.workingdays',
  [types.MONDAY_CYCLIC]: 'FingerprintDetailsPage.mondays',
  [types.TUESDAY_CYCLIC]: 'FingerprintDetailsPage.tuesdays',
  [types.WEDNESDAY_CYCLIC]: 'FingerprintDetailsPage.wednesdays',
  [types.THURSDAY_CYCLIC]: 'FingerprintDetailsPage.thursdays',
  [types.FRIDAY_CYCLIC]: 'FingerprintDetailsPage.fridays',
  [types.SATURDAY_CYCLIC]: 'FingerprintDetailsPage.saturdays',
  [types.SUNDAY_CYCLIC]: 'FingerprintDetailsPage.sundays',
};

/** When a credential is valid, as a key of the dictionary, and its bounds where it has any. */
export function validityOf(
  kind: CredentialKind,
  { startDate, endDate, keyboardPwdType = 0 }: ListedCredential,
): { text: string; bounds?: Bounds } {
  const isAlways = [noBounds, passcodeBounds].some(
    ([start, end]) => startDate === start && endDate === end,
  );
  const text =
    kind !== 'passcode' || keyboardPwdType === types.TIMED
      ? isAlways
        ? permanent
        : timed
      : (passcodeValidity[keyboardPwdType] ?? '-');
  return text !== permanent && startDate && endDate
    ? { text, bounds: [startDate, endDate] }
    : { text };
}

export const hasExpired = (kind: CredentialKind, credential: ListedCredential): boolean =>
  (validityOf(kind, credential).bounds?.[1] ?? Infinity) < Date.now();
