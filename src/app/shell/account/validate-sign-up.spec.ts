/*
 * Runs validateSignUp on a valid form with one change per row and compares the first fault found.
 */
import { validateSignUp, SignUpForm } from './validate-sign-up';

describe('validateSignUp', () => {
  const good = {
    name: 'Zoë',
    email: 'zoe',
    password: 'garden',
    repeatedPassword: 'garden',
    phone: '9876543210',
  };
  // Keeps both passwords equal, so that a row tests the length and not a mismatch.
  const both = (password: string) => ({ password, repeatedPassword: password });
  // Rows with two faults pin the order of the checks. Three sunflowers are six UTF-16 units but
  // still count as too short.
  const cases: [change: Partial<SignUpForm>, fault: string | undefined, asksPhone?: boolean][] = [
    [{}, undefined],
    [{ email: '', password: '' }, 'invalidEmail'],
    [{ repeatedPassword: '' }, 'samePassword'],
    [{ repeatedPassword: 'Garden', name: '' }, 'repeatError'],
    [{ ...both('short'), name: '' }, 'nameRequired'],
    [both('short'), 'passwordLengthToast'],
    [both('🌻🌻🌻'), 'passwordLengthToast'],
    [both('🌻'.repeat(10_000)), undefined],
    [{ phone: '987654321' }, 'invalidPhone'],
    [{ phone: '98765 4321' }, 'invalidPhone'],
    [{ phone: '' }, 'phoneRequired'],
    [{ phone: '' }, undefined, false],
    [{ phone: '12' }, undefined, false],
  ];
  it.each(cases)('%o: %s', (change, fault, asksPhone = true) => {
    const found = validateSignUp({ ...good, ...change }, asksPhone);
    expect(found).toBe(fault && `SignupPage.${fault}`);
  });
});
