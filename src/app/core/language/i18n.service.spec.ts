/*
 * Runs the language service against a cache held in memory, to check which language an application
 * starts with. Resetting the test module stands for a restart: services are created anew while the
 * stored values remain.
 */
import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import { CacheStoreService } from '../storage/cache-store.service';
import { I18nService } from './i18n.service';

describe('I18nService', () => {
  // Outlives each restart and each test, so a test that needs an empty store clears it.
  const stored = new Map<string, unknown>();
  const cache = {
    getCacheData: async (key: string) => stored.get(key),
    setCacheData: async (key: string, value: unknown) => void stored.set(key, value),
  };

  /** Restarts the application on the same phone. */
  const start = async () => {
    TestBed.resetTestingModule();
    TestBed.configureTestingModule({
      providers: [{ provide: CacheStoreService, useValue: cache }],
    });
    await TestBed.inject(I18nService).setLanguageFromPrefs();
    return TestBed.inject(TranslateService).getCurrentLang();
  };

  beforeEach(() => vi.spyOn(console, 'log').mockReturnValue());

  it('restores the chosen language and its text direction after a restart', async () => {
    expect(await start()).toBe('en');
    await TestBed.inject(I18nService).changeLanguage('ar');
    // Cleared so that only the restart can set it to rtl.
    document.documentElement.dir = '';
    expect(await start()).toBe('ar');
    expect(document.documentElement.dir).toBe('rtl');
  });

  // 'te-IN' is cut to 'te'; 'fr' is skipped as unsupported, and English remains if nothing else
  // matches.
  it.each([
    [['te-IN', 'en-IN'], 'te'],
    [['fr-FR', 'ar'], 'ar'],
    [['fr-FR'], 'en'],
  ])("uses the phone's language (%j) until the user chooses one", async (languages, code) => {
    stored.clear();
    vi.spyOn(navigator, 'languages', 'get').mockReturnValue(languages);
    expect(await start()).toBe(code);
    await TestBed.inject(I18nService).changeLanguage('ml');
    expect(await start()).toBe('ml');
  });

  it('falls back to English if the stored choice cannot be read', async () => {
    // Fails the next read only.
    vi.spyOn(cache, 'getCacheData').mockRejectedValueOnce(new Error('locked'));
    expect(await start()).toBe('en');
  });
});
