/*
 * Checks that a 404 about a missing record becomes a dictionary key, by its name or Gone.other,
 * while other messages stay quoted.
 */
import { failureText } from './failure-text';

const textOf = (status: number, message: string) =>
  failureText({ status, error: { message } }).text;

it.each([
  [404, 'There is no such routine', 'Gone.scene'],
  [404, 'There is no such codeset', 'Gone.other'],
  [400, 'There is no such action', '"There is no such action"'],
  [404, 'Not a member of this home', '"Not a member of this home"'],
])('explains %i "%s" by %s', (status, message, text) => {
  expect(textOf(status, message)).toBe(text);
});
