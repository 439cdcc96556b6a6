/*
 * Describes the supported languages in one table, from which text direction and dictionaries are
 * looked up by code. ngx-translate calls the loader with such a code, and the matching entry
 * imports its JSON file.
 */
import { TranslateLoader, TranslationObject } from '@ngx-translate/core';
import { from, map, Observable } from 'rxjs';

interface Language {
  /** English name. */
  name: string;
  /** Name in the language itself. */
  nativeName: string;
  value: string;
  /** Loaded on demand, as each dictionary is a chunk of its own. */
  loadDictionary: () => Promise<{ default: TranslationObject }>;
  /**
   * Left out for languages written from left to right.
   */
  dir?: 'rtl';
}

/** In the order of the language menu. */
export const SUPPORTED_LANGUAGES = {
  ENGLISH: {
    name: 'English',
    nativeName: '',
    value: 'en',
    loadDictionary: () => import('../../../i18n/en.json'),
  },
  TELUGU: {
    name: 'Telugu',
    nativeName: 'తెలుగు',
    value: 'te',
    loadDictionary: () => import('../../../i18n/te.json'),
  },
  HINDI: {
    name: 'Hindi',
    nativeName: 'हिन्दी',
    value: 'hi',
    loadDictionary: () => import('../../../i18n/hi.json'),
  },
  ARABIC: {
    name: 'Arabic',
    nativeName: 'العربية',
    value: 'ar',
    loadDictionary: () => import('../../../i18n/ar.json'),
    dir: 'rtl',
  },
  KANNADA: {
    name: 'Kannada',
    nativeName: 'ಕನ್ನಡ',
    value: 'kn',
    loadDictionary: () => import('../../../i18n/kn.json'),
  },
  TAMIL: {
    name: 'Tamil',
    nativeName: 'தமிழ்',
    value: 'ta',
    loadDictionary: () => import('../../../i18n/ta.json'),
  },
  MALAYALAM: {
    name: 'Malayalam',
    nativeName: 'മലയാളം',
    value: 'ml',
    loadDictionary: () => import('../../../i18n/ml.json'),
  },
} satisfies Record<string, Language>;

/**
 * Searches by value, as the keys of the table are English names. The return type lets dir be read
 * from entries that have none.
 */
const languageOf = (code: string): Language | undefined =>
  Object.values(SUPPORTED_LANGUAGES).find(({ value }) => value === code);

/**
 * An unknown code counts as left to right.
 */
export const directionOf = (code: string) => languageOf(code)?.dir ?? 'ltr';

export class DictionaryLoader implements TranslateLoader {
  getTranslation(code: string): Observable<TranslationObject> {
    // Needs a supported code, or it throws at once. The import starts with this call, not on
    // subscription.
    return from(languageOf(code)!.loadDictionary()).pipe(map((file) => file.default));
  }
}
