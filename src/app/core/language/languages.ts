import { TranslateLoader, TranslationObject } from '@ngx-translate/core';
import { from, map, Observable } from 'rxjs';

interface Language {
  /** In English. */
  name: string;
  /** In the language itself. */
  own: string;
  value: string;
  /** Each dictionary is a chunk of its own. */
  texts: () => Promise<{ default: TranslationObject }>;
  dir?: 'rtl';
}

/** In the order in which the user is offered them. */
export const SUPPORTED_LANGUAGES = {
  ENGLISH: {
    name: 'English',
    own: '',
    value: 'en',
    texts: () => import('../../../i18n/en.json'),
  },
  TELUGU: {
    name: 'Telugu',
    own: 'తెలుగు',
    value: 'te',
    texts: () => import('../../../i18n/te.json'),
  },
  HINDI: {
    name: 'Hindi',
    own: 'हिन्दी',
    value: 'hi',
    texts: () => import('../../../i18n/hi.json'),
  },
  ARABIC: {
    name: 'Arabic',
    own: 'العربية',
    value: 'ar',
    texts: () => import('../../../i18n/ar.json'),
    dir: 'rtl',
  },
  KANNADA: {
    name: 'Kannada',
    own: 'ಕನ್ನಡ',
    value: 'kn',
    texts: () => import('../../../i18n/kn.json'),
  },
  TAMIL: {
    name: 'Tamil',
    own: 'தமிழ்',
    value: 'ta',
    texts: () => import('../../../i18n/ta.json'),
  },
  MALAYALAM: {
    name: 'Malayalam',
    own: 'മലയാളം',
    value: 'ml',
    texts: () => import('../../../i18n/ml.json'),
  },
} satisfies Record<string, Language>;

const languageOf = (code: string): Language | undefined =>
  Object.values(SUPPORTED_LANGUAGES).find(({ value }) => value === code);

export const directionOf = (code: string) => languageOf(code)?.dir ?? 'ltr';

export class DictionaryLoader implements TranslateLoader {
  getTranslation(code: string): Observable<TranslationObject> {
    return from(languageOf(code)!.texts()).pipe(map((file) => file.default));
  }
}
