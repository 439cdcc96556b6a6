import { inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { SUPPORTED_LANGUAGES, directionOf } from './languages';
import { language } from './localized-time';
import { CACHE_DICT, CacheStoreService } from '../storage/cache-store.service';

/** What the phone speaks, where the application speaks it too. */
function phoneLanguage(): string {
  const preferred = navigator.languages.map((tag) => tag.split('-')[0]);
  const supported = Object.values(SUPPORTED_LANGUAGES).map(({ value }) => value);
  return preferred.flatMap((code) => supported.find((one) => one === code) ?? [])[0] ?? 'en';
}

/** Chooses the language of all texts and remembers the choice. */
@Service()
export class I18nService {
  readonly SUPPORTED_LANGUAGES = SUPPORTED_LANGUAGES;
  private readonly translate = inject(TranslateService);
  private readonly cache = inject(CacheStoreService);

  /** Before the first screen, which waits for its texts; only the English ones come by themselves. */
  async setLanguageFromPrefs(): Promise<void> {
    const code = (await this.getLanguageFromPrefs().catch(() => 'en')) ?? phoneLanguage();
    const changed = this.changeLanguage(code).catch((error: unknown) =>
      console.error(`The language ${code} cannot be used`, error),
    );
    if (code !== 'en') await changed;
  }

  getLanguageFromPrefs(): Promise<string | undefined> {
    return this.cache.getCacheData<string>(CACHE_DICT.APP_LANGUAGE);
  }

  setLanguageInPrefs(code: string): Promise<void> {
    return this.cache.setCacheData(CACHE_DICT.APP_LANGUAGE, code);
  }

  async changeLanguage(code: string): Promise<void> {
    console.log('Setting App Language to', code);
    await firstValueFrom(this.translate.use(code));
    language.set(code);
    Object.assign(document.documentElement, { lang: code, dir: directionOf(code) });
    await this.setLanguageInPrefs(code);
  }
}
