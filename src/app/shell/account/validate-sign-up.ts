/*
 * Checks a sign-up form in a fixed order and stops at the first fault, so an empty email hides a
 * missing name.
 */
import { visibleLength } from '../../core/utils/values';

export interface SignUpForm {
  name: string;
  email: string;
  password: string;
  repeatedPassword: string;
  phone: string;
}

/** Returns the first error as a dictionary key. */
export function validateSignUp(form: SignUpForm, asksPhone: boolean): string | undefined {
  const { name, email, password, repeatedPassword, phone } = form;
  if (!email) return 'SignupPage.invalidEmail';
  if (!password || !repeatedPassword) return 'SignupPage.samePassword';
  if (password !== repeatedPassword) return 'SignupPage.repeatError';
  if (!name) return 'SignupPage.nameRequired';
  if (isPasswordTooShort(password)) return 'SignupPage.passwordLengthToast';
  // An empty phone passes on to the next check. '98765 4321' fails, as only ten digits match.
  if (asksPhone && phone && !/^\d{10}$/.test(phone)) return 'SignupPage.invalidPhone';
  if (asksPhone && !phone) return 'SignupPage.phoneRequired';
  return undefined;
}

/**
 * Three emoji are too short, although their string length is six.
 */
export const isPasswordTooShort = (password: string) => visibleLength(password) < 6;
