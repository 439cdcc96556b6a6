import { inject, provideAppInitializer } from '@angular/core';
import { AngularDelegate, ConfigToken, provideComponentInputBinding } from '@ionic/angular/common';
import { initialize, iosTransitionAnimation } from '@ionic/core/components';
import { Phone } from '../platform/phone/phone';

const config = {
  mode: 'ios' as const,
  useSetInputAPI: true,
  navAnimation: iosTransitionAnimation,
  hardwareBackButton: true,
  animated: !matchMedia('(prefers-reduced-motion: reduce)').matches,
};

/** Replaces `provideIonicAngular`, which would load the code of modals and popovers at once. */
export const provideIonic = () => [
  { provide: ConfigToken, useValue: config },
  provideComponentInputBinding(),
  AngularDelegate,
  provideAppInitializer(() => {
    // Without this class Ionic's styles hide its elements until hydration.
    document.documentElement.classList.add('ion-ce');
    // Android has a back gesture of its own: together they would go back two pages.
    initialize({ ...config, swipeBackEnabled: inject(Phone).kind === 'ios' });
  }),
];
