import { language } from './localized-time';

const codes =
  'ar as bn bho de en es fr gu hi ja kn ko kok ks mai ml mr ne or pa ru sa sd si ta te ur zh'.split(
    ' ',
  );
const nameIn = (code: string, of: string) =>
  new Intl.DisplayNames([code], { type: 'language' }).of(of);
const codeOf = new Map(codes.map((code) => [nameIn('en', code), code]));

/** What the language in use calls a language that the cloud names in English; else the cloud's own word. */
export function languageName(english: string): string {
  const code = language() === 'en' ? undefined : codeOf.get(english);
  return (code && nameIn(language(), code)) || english;
}
