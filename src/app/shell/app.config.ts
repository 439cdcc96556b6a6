/*
 * Assembles the application's providers and prepares the first page. The initializers start
 * together: while the language is being set, the code of the first page and its cached records are
 * already loading. Angular waits for the promises they return, so the two preloads defined here
 * return nothing and cannot delay the start.
 */
import { Location } from '@angular/common';
import {
  ApplicationConfig,
  ErrorHandler,
  inject,
  provideAppInitializer,
  provideBrowserGlobalErrorListeners,
} from '@angular/core';
import {
  NavigationError,
  provideRouter,
  RedirectCommand,
  Router,
  RouteReuseStrategy,
  withNavigationErrorHandler,
} from '@angular/router';
import { IonicRouteStrategy } from '@ionic/angular/ionic-route-strategy';
import { provideTranslateLoader, provideTranslateService } from '@ngx-translate/core';
import { DictionaryLoader } from '../core/language/languages';
import { HomeCache } from '../core/homes/home-cache';
import { I18nService } from '../core/language/i18n.service';
import { isUnknownRoute } from '../core/pages/page-paths';
import { CacheStoreService } from '../core/storage/cache-store.service';
import { LocalService } from '../core/storage/local.service';
import { provideStorage } from '../core/storage/storage.providers';
import { providePlatform } from '../platform/platform.providers';
import { AppErrorHandler } from './app-error-handler';
import { preloadPage, routes } from './app.routes';

import { prefetchHome } from './prefetch-home';
import { provideIonic } from './ionic';

/** Redirects an unknown start URL to the root. */
function redirectUnknownUrl({ error }: NavigationError) {
  const router = inject(Router);
  // Applies to the first navigation only. Later errors, and those of another kind, give undefined,
  // which leaves them to the router's usual handling.
  const isUnknownStartUrl = isUnknownRoute(error) && !router.navigated;
  return isUnknownStartUrl ? new RedirectCommand(router.parseUrl('/')) : undefined;
}

/** A signed-in user starts on the dashboard: the guards redirect from the root. */
function preloadFirstPage() {
  // An empty list of homes counts as signed out, since its length is 0.
  const isSignedIn = inject(LocalService).getUser().homes?.length;
  // The path is empty when the application starts at the root; any other start address is
  // preloaded as it stands.
  preloadPage(inject(Location).path() || (isSignedIn ? '/app/home' : '/slides'));
}

/** Reads what the first page needs from the cache while its code is loading. */
function warmHomeCache() {
  // The results are dropped here: what counts is that the reads are under way before the pages ask
  // for them.
  const cache = inject(CacheStoreService);
  const local = inject(LocalService);
  // Without a default home, the tabs page selects one first.
  const home = local.getDefaultHome() && local.getCurrentHome();
  if (!home) return;
  void cache.getADoc('room', home);
  void cache.getADoc(`cams_${local.getUser()._id}`, home);
  for (const key of ['DASHBOARD_shortcuts', 'CURRENT_HOME'])
    cache.getCacheData(key).catch(() => undefined);
  const records = inject(HomeCache);
  for (const kind of ['devices', 'remotes'] as const) void records.load(kind, home);
}

/**
 * useExisting makes Angular share the one AppErrorHandler; useClass would create a second
 * instance.
 */
export const appConfig: ApplicationConfig = {
  providers: [
    provideBrowserGlobalErrorListeners(),
    { provide: ErrorHandler, useExisting: AppErrorHandler },
    provideRouter(routes, withNavigationErrorHandler(redirectUnknownUrl)),
    { provide: RouteReuseStrategy, useClass: IonicRouteStrategy },
    provideIonic(),
    provideAppInitializer(preloadFirstPage),
    provideAppInitializer(warmHomeCache),
    provideAppInitializer(prefetchHome),
    provideAppInitializer(() => inject(I18nService).setLanguageFromPrefs()),
    provideTranslateService({
      lang: 'en',
      fallbackLang: 'en',
      loader: provideTranslateLoader(DictionaryLoader),
    }),
    providePlatform(),
    provideStorage(),
  ],
};
