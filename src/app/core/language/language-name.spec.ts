import { translateLanguageName } from './language-name';
import { language } from './localized-time';

afterEach(() => language.set('en'));

it.each([
  ['en', 'Tamil', 'Tamil'],
  ['hi', 'Tamil', 'तमिल'],
  ['hi', 'Regional', 'Regional'],
])('calls in %s the language "%s" "%s"', (code, english, name) => {
  language.set(code);
  expect(translateLanguageName(english)).toBe(name);
});
