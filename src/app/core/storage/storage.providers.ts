import { inject, provideAppInitializer } from '@angular/core';
import { Secrets } from './secrets';

/** Loads the secrets before the first screen, which reads them synchronously. */
export const provideStorage = () => provideAppInitializer(() => inject(Secrets).whenLoaded);
