import { language } from './localized-time';

const languageCodes =
  'ar as bn bho de en es fr gu hi ja kn ko kok ks mai ml mr ne or pa ru sa sd si ta te ur zh'.split(
    ' ',
  );
const nameIn = (displayLanguage: string, code: string) =>
  new Intl.DisplayNames([displayLanguage], { type: 'language' }).of(code);
const codeByEnglishName = new Map(languageCodes.map((code) => [nameIn('en', code), code]));

/**
 * Translates a language's English name into the current language. Returns unknown names unchanged.
 */
export function translateLanguageName(english: string): string {
  const code = language() === 'en' ? undefined : codeByEnglishName.get(english);
  return (code && nameIn(language(), code)) || english;
}
