/*
 * Checks the pure functions for a credential's validity: how a draft becomes a period, which
 * drafts are rejected, and how a listed credential is described. Dates are built and parsed in
 * local time, so the results do not depend on the machine's time zone.
 */
import {
  toPeriod,
  CredentialKind,
  CredentialDraft,
  validateDraft,
  ListedCredential,
  createDraft,
  unlimitedPasscode,
  describeValidity,
} from './credential';

describe('a new credential', () => {
  // The 33 seconds must disappear, since drafts hold whole minutes.
  const opened = new Date(2021, 2, 14, 7, 5, 33).getTime();
  const minute = new Date(2021, 2, 14, 7, 5).getTime();
  const draft = (changes: Partial<CredentialDraft>) => ({
    ...createDraft('Leo', opened),
    ...changes,
  });

  it('is valid for a week from the current minute by default', () => {
    expect(toPeriod(draft({ validity: 'timed' }))).toEqual([minute, minute + 604_800_000]);
  });

  it('has a fixed period when it is always valid', () => {
    expect(toPeriod(draft({}))).toEqual([0, 0]);
    expect(toPeriod(draft({}), unlimitedPasscode)).toEqual([1546257943265, 4102401981944]);
  });

  const from = '2021-03-14T07:05';
  const later = '2021-03-14T07:06';
  // Equal bounds pass, as only a start after the end is an error. The last case has the same
  // reversed bounds as the second, but a permanent draft ignores them.
  it.each<[Partial<CredentialDraft>, string | undefined]>([
    [{ validity: 'timed', from, to: from }, undefined],
    [{ validity: 'timed', from: later, to: from }, 'CredentialForm.dateErr2'],
    [{ validity: 'timed', from: 'T07:05', to: from }, 'CredentialForm.dateErr'],
    [{ validity: 'permanent', from: later, to: from }, undefined],
  ])('%o has the error %s', (changes, error) => {
    expect(validateDraft(draft(changes))).toBe(error);
  });
});

describe('describeValidity', () => {
  const [start, end] = unlimitedPasscode;
  // The optional last element tells whether a period is expected. An end of 9 with the unlimited
  // start counts as timed, because both bounds must match.
  const cases: [CredentialKind, Partial<ListedCredential>, string, bounds?: boolean][] = [
    ['fingerprint', {}, 'permanent'],
    ['keycard', { startDate: 5, endDate: 9 }, 'timed', true],
    ['passcode', { keyboardPwdType: 1, startDate: 5, endDate: 9 }, 'otp', true],
    ['passcode', { keyboardPwdType: 2, startDate: 5, endDate: 9 }, 'permanent'],
    ['passcode', { keyboardPwdType: 3, startDate: start, endDate: end }, 'permanent'],
    ['passcode', { keyboardPwdType: 3, startDate: start, endDate: 9 }, 'timed', true],
    ['passcode', { keyboardPwdType: 3 }, 'permanent'],
    ['passcode', { keyboardPwdType: 4 }, 'erase'],
    ['passcode', { keyboardPwdType: 7 }, 'workingdays'],
    ['passcode', { keyboardPwdType: 14 }, 'sundays'],
    ['passcode', { keyboardPwdType: 15 }, '-'],
  ];
  it.each(cases)('of a %s with %o is "%s"', (kind, given, text, hasBounds = false) => {
    // Dates left out of a case become 0, which means unlimited.
    const { text: key, period } = describeValidity(kind, { startDate: 0, endDate: 0, ...given });
    expect(key.split('.').pop()).toBe(text);
    expect(!!period).toBe(hasBounds);
  });
});
