/*
 * Decides the language at startup, from the stored choice, then the phone's languages, then
 * English, and applies it. Startup and later changes both go through changeLanguage, which loads
 * the dictionary before it touches the shared language signal, the document or the store.
 */
import { inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { SUPPORTED_LANGUAGES, directionOf } from './languages';
import { language } from './localized-time';
import { CACHE_DICT, CacheStoreService } from '../storage/cache-store.service';

/** The first of the phone's languages that is supported. */
function phoneLanguage(): string {
  const preferred = navigator.languages.map((tag) => tag.split('-')[0]);
  const supported = Object.values(SUPPORTED_LANGUAGES).map(({ value }) => value);
  // Unsupported codes become empty arrays, which flatMap drops: ['fr', 'ar'] gives 'ar'.
  return preferred.flatMap((code) => supported.find((one) => one === code) ?? [])[0] ?? 'en';
}

/** Changes the language of the application and stores the choice. */
@Service()
export class I18nService {
  readonly SUPPORTED_LANGUAGES = SUPPORTED_LANGUAGES;
  private readonly translate = inject(TranslateService);
  private readonly cache = inject(CacheStoreService);

  /** Runs before the first screen. Only English is loaded without waiting. */
  async setLanguageFromPrefs(): Promise<void> {
    // A failed read means English; only a missing choice asks the phone.
    const code = (await this.getLanguageFromPrefs().catch(() => 'en')) ?? phoneLanguage();
    // Caught here, so a failed download does not stop the startup, nor go unhandled when English
    // is not awaited.
    const changed = this.changeLanguage(code).catch((error: unknown) =>
      console.error(`Loading the language ${code} failed`, error),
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
    // Rejects if the dictionary cannot be loaded; the steps below are then skipped, so the old
    // choice stays stored.
    await firstValueFrom(this.translate.use(code));
    language.set(code);
    Object.assign(document.documentElement, { lang: code, dir: directionOf(code) });
    await this.setLanguageInPrefs(code);
  }
}
