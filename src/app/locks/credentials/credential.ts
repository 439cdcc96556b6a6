import { formatDate } from '@angular/common';
import { TT_PASSCODE_VALIDITY_TYPES } from '../../core/locks/lock-intents';

/** What opens a third-party lock besides the phone. */
export type CredentialKind = 'fingerprint' | 'passcode' | 'keycard';

/** Credentials that are read at the lock, which assigns their numbers. */
export type TouchCredentialKind = Exclude<CredentialKind, 'passcode'>;

/** A credential in the cloud's list, with the fields of its kind. Times are in milliseconds. */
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

/** Fields with the cloud's id, the name and the number on the lock, by kind. */
export const credentialFields = {
  fingerprint: { id: 'fingerprintId', name: 'fingerprintName', number: 'fingerprintNumber' },
  passcode: { id: 'keyboardPwdId', name: 'keyboardPwdName', number: 'keyboardPwd' },
  keycard: { id: 'cardId', name: 'cardName', number: 'cardNumber' },
} as const;

type Period = readonly [start: number, end: number];

/** Periods that mean "always valid"; passcodes need actual dates. */
const unlimited: Period = [0, 0];
export const unlimitedPasscode: Period = [1546257943265, 4102401981944];

/** What the user enters for a new credential. Times are local, such as "2021-03-14T07:05". */
export interface CredentialDraft {
  name: string;
  validity: 'permanent' | 'timed' | 'once';
  from: string;
  to: string;
}

const weekMs = 604_800_000;
const toLocalMinute = (ms: number) => formatDate(ms, "yyyy-MM-dd'T'HH:mm", 'en');

export const createDraft = (name: string, now = Date.now()): CredentialDraft => ({
  name,
  validity: 'permanent',
  from: toLocalMinute(now),
  to: toLocalMinute(now + weekMs),
});

export const toPeriod = (
  { validity, from, to }: CredentialDraft,
  whenPermanent = unlimited,
): Period => (validity === 'timed' ? [Date.parse(from), Date.parse(to)] : whenPermanent);

/** Translation key of the first error. */
export function validateDraft(draft: CredentialDraft): string | undefined {
  const [start, end] = toPeriod(draft);
  if (Number.isNaN(start) || Number.isNaN(end)) return 'CredentialForm.dateErr';
  return start > end ? 'CredentialForm.dateErr2' : undefined;
}

const permanent = 'FingerprintDetailsPage.permanent';
const timed = 'FingerprintDetailsPage.timed';
const validityTypes = TT_PASSCODE_VALIDITY_TYPES;
const passcodeValidityTexts: Record<number, string | undefined> = {
  [validityTypes.ONE_TIME]: 'FingerprintDetailsPage.otp',
  [validityTypes.PERMANENT]: permanent,
  [validityTypes.ERASE]: 'FingerprintDetailsPage.erase',
  [validityTypes.WEEKEND_CYCLIC]: 'FingerprintDetailsPage.weekends',
  [validityTypes.DAILY_CYCLIC]: 'FingerprintDetailsPage.daily',
  [validityTypes.WORKING_DAYS_CYCLIC]: 'FingerprintDetailsPage.workingdays',
  [validityTypes.MONDAY_CYCLIC]: 'FingerprintDetailsPage.mondays',
  [validityTypes.TUESDAY_CYCLIC]: 'FingerprintDetailsPage.tuesdays',
  [validityTypes.WEDNESDAY_CYCLIC]: 'FingerprintDetailsPage.wednesdays',
  [validityTypes.THURSDAY_CYCLIC]: 'FingerprintDetailsPage.thursdays',
  [validityTypes.FRIDAY_CYCLIC]: 'FingerprintDetailsPage.fridays',
  [validityTypes.SATURDAY_CYCLIC]: 'FingerprintDetailsPage.saturdays',
  [validityTypes.SUNDAY_CYCLIC]: 'FingerprintDetailsPage.sundays',
};

/** The validity as a translation key, with its period if it is limited. */
export function describeValidity(
  kind: CredentialKind,
  { startDate, endDate, keyboardPwdType = 0 }: ListedCredential,
): { text: string; period?: Period } {
  const isUnlimited = [unlimited, unlimitedPasscode].some(
    ([start, end]) => startDate === start && endDate === end,
  );
  const text =
    kind !== 'passcode' || keyboardPwdType === validityTypes.TIMED
      ? isUnlimited
        ? permanent
        : timed
      : (passcodeValidityTexts[keyboardPwdType] ?? '-');
  return text !== permanent && startDate && endDate
    ? { text, period: [startDate, endDate] }
    : { text };
}

export const hasExpired = (kind: CredentialKind, credential: ListedCredential): boolean =>
  (describeValidity(kind, credential).period?.[1] ?? Infinity) < Date.now();
