/*
 * Serves ngx-translate with the dictionary of a language, downloaded by a dynamic import when it
 * is asked for.
 */
import { TranslateLoader, TranslationObject } from '@ngx-translate/core';
import { from, Observable } from 'rxjs';

/** Each language is a chunk of its own. */
const dictionaries: Record<string, () => Promise<{ default: TranslationObject }>> = {
  en: () => import('../../../i18n/en.json'),
  te: () => import('../../../i18n/te.json'),
  hi: () => import('../../../i18n/hi.json'),
  ar: () => import('../../../i18n/ar.json'),
  kn: () => import('../../../i18n/kn.json'),
  ta: () => import('../../../i18n/ta.json'),
  ml: () => import('../../../i18n/ml.json'),
};

export class DictionaryLoader implements TranslateLoader {
  getTranslation(code: string): Observable<TranslationObject> {
    // The code has to be a key of the table, or the call throws before it returns an Observable.
    return from(dictionaries[code]!().then((file) => file.default));
  }
}
