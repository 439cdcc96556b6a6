import {
  ApplicationConfig,
  ErrorHandler,
  inject,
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
import { provideIonicAngular } from '@ionic/angular/provide';
import { iosTransitionAnimation } from '@ionic/core/components';
import { provideTranslateLoader, provideTranslateService } from '@ngx-translate/core';
import { DictionaryLoader } from '../core/dictionaries';
import { isWithoutRoute } from '../core/page-paths';
import { provideStorage } from '../core/storage.providers';
import { providePlatform } from '../platform/platform.providers';
import { AppErrorHandler } from './app-error-handler';
import { routes } from './app.routes';

/** Who opens the application at an address that it does not have gets its start, not an empty screen. */
function startInstead({ error }: NavigationError) {
  const router = inject(Router);
  const isLost = isWithoutRoute(error) && !router.navigated;
  return isLost ? new RedirectCommand(router.parseUrl('/')) : undefined;
}

export const appConfig: ApplicationConfig = {
  providers: [
    provideBrowserGlobalErrorListeners(),
    { provide: ErrorHandler, useExisting: AppErrorHandler },
    provideRouter(routes, withNavigationErrorHandler(startInstead)),
    { provide: RouteReuseStrategy, useClass: IonicRouteStrategy },
    provideIonicAngular({
      mode: 'ios',
      useSetInputAPI: true,
      navAnimation: iosTransitionAnimation,
      animated: !matchMedia('(prefers-reduced-motion: reduce)').matches,
    }),
    provideTranslateService({
      lang: 'en',
      fallbackLang: 'en',
      loader: provideTranslateLoader(DictionaryLoader),
    }),
    providePlatform(),
    provideStorage(),
  ],
};
