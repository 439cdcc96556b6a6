/*
 * Passes Capacitor's resume events to a handler, which stays registered because the listener's
 * handle is dropped.
 */
import { Service } from '@angular/core';
import { App } from '@capacitor/app';
import { AppLife } from './app-life';

@Service()
export class PhoneAppLife implements AppLife {
  onResume(handler: () => void) {
    void App.addListener('resume', handler);
  }
}
