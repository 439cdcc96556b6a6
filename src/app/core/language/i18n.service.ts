import { inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { language } from './times';
import { CACHE_DICT, CacheStoreService } from '../storage/cache-store.service';

/** In the order in which the user is offered them. */
export const SUPPORTED_LANGUAGES = {
  ENGLISH: { name: 'English', value: 'en' },
  TELUGU: { name: 'Telugu', value: 'te' },
  HINDI: { name: 'Hindi', value: 'hi' },
  ARABIC: { name: 'Arabic', value: 'ar' },
  KANNADA: { name: 'Kannada', value: 'kn' },
  TAMIL: { name: 'Tamil', value: 'ta' },
  MALAYALAM: { name: 'Malayalam', value: 'ml' },
} as const;

/** Chooses the language of all texts and remembers the choice. */
@Service()
export class I18nService {
  readonly SUPPORTED_LANGUAGES = SUPPORTED_LANGUAGES;
  private readonly translate = inject(TranslateService);
  private readonly cache = inject(CacheStoreService);

  async setLanguageFromPrefs(): Promise<void> {
    const code = await this.getLanguageFromPrefs().catch(() => undefined);
    await this.changeLanguage(code ?? 'en');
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
    Object.assign(document.documentElement, { lang: code, dir: code === 'ar' ? 'rtl' : 'ltr' });
    await this.setLanguageInPrefs(code);
  }
}
