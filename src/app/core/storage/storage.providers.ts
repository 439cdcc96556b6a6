import { inject, provideAppInitializer } from '@angular/core';
import { AppLifecycle } from '../../platform/app-lifecycle/app-lifecycle';
import { Secrets } from './secrets';

/** Loads the secrets before the first screen, which reads them synchronously. */
export const provideStorage = () =>
  provideAppInitializer(() => {
    const secrets = inject(Secrets);
    inject(AppLifecycle).onResume(() => void readAgain(secrets));
    return secrets.whenLoaded;
  });

/** A phone that was locked at the start did not allow to read them. */
async function readAgain(secrets: Secrets) {
  const wasSessionUnread = secrets.isUnread('wubo_cacheKey');
  await secrets.readAgain();
  // Without its key the session was not restored: start once more.
  if (wasSessionUnread && secrets.get('wubo_cacheKey')) location.reload();
}
