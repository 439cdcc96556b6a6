import { provideAppInitializer } from '@angular/core';
import { AngularDelegate, ConfigToken, provideComponentInputBinding } from '@ionic/angular/common';
import { initialize, iosTransitionAnimation } from '@ionic/core/components';

const config = {
  mode: 'ios' as const,
  useSetInputAPI: true,
  navAnimation: iosTransitionAnimation,
  hardwareBackButton: true,
  animated: !matchMedia('(prefers-reduced-motion: reduce)').matches,
};

/** Does what `provideIonicAngular` does, but leaves the code of modals and popovers for later. */
export const provideIonic = () => [
  { provide: ConfigToken, useValue: config },
  provideComponentInputBinding(),
  AngularDelegate,
  provideAppInitializer(() => {
    // Otherwise Ionic's styles hide its elements until a server's markup has come to life.
    document.documentElement.classList.add('ion-ce');
    initialize(config);
  }),
];
