import { TranslateLoader, TranslationObject } from '@ngx-translate/core';
import { from, Observable } from 'rxjs';

const dictionaries: Record<string, () => Promise<{ default: TranslationObject }>> = {
  en: () => import('../../../i18n/en.json'),
};

/** Each language is a chunk of its own; one without a dictionary speaks English. */
export class DictionaryLoader implements TranslateLoader {
  getTranslation(code: string): Observable<TranslationObject> {
    return from((dictionaries[code] ?? dictionaries.en)!().then((file) => file.default));
  }
}
