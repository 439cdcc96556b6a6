import { inject, provideAppInitializer } from '@angular/core';
import { AppLifecycle } from '../../platform/app-lifecycle/app-lifecycle';
import { LocalService } from './local.service';
import { Secrets } from './secrets';

/** Loads the secrets before the first screen, which reads them synchronously. */
export const provideStorage = () =>
  provideAppInitializer(() => {
    const local = inject(LocalService);
    // A phone that was locked at the start did not allow to read them.
    inject(AppLifecycle).onResume(async () => {
      if ((await local.retryStart()) && local.getToken()) location.reload();
    });
    return inject(Secrets).whenLoaded;
  });
