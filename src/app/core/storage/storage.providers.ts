import { inject, provideAppInitializer } from '@angular/core';
import { Secrets } from './secrets';

/** The first screen already reads secrets, and cannot wait for them. */
export const provideStorage = () => provideAppInitializer(() => inject(Secrets).whenLoaded);
