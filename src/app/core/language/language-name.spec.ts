/*
 * Checks that names are translated by the current language, and that English and unknown names
 * come back unchanged.
 */
import { translateLanguageName } from './language-name';
import { language } from './localized-time';

afterEach(() => language.set('en'));

it.each([
  ['en', 'Tamil', 'Tamil'],
  ['hi', 'Tamil', 'तमिल'],
  ['hi', 'Regional', 'Regional'],
])('in %s, translates "%s" to "%s"', (code, english, name) => {
  language.set(code);
  expect(translateLanguageName(english)).toBe(name);
});
