import { language } from './localized-time';

const languageCodes =
  'ar as bn bho de en es fr gu hi ja kn ko kok ks mai ml mr ne or pa ru sa sd si ta te ur zh'.split(
    ' ',
  );
const nameIn = (code: string, of: string) =>
  new Intl.DisplayNames([code], { type: 'language' }).of(of);
const codeByEnglishName = new Map(languageCodes.map((code) => [nameIn('en', code), code]));

/** What the language in use calls a language that the cloud names in English; else the cloud's own word. */
export function translateLanguageName(english: string): string {
  const code = language() === 'en' ? undefined : codeByEnglishName.get(english);
  return (code && nameIn(language(), code)) || english;
}
