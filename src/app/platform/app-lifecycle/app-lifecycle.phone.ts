/*
 * Connects the application's life cycle to Capacitor's plugins for the app, the splash screen and
 * the system bars.
 */
import { Service } from '@angular/core';
import { App } from '@capacitor/app';
import { SystemBars } from '@capacitor/core';
import { listenerRemover } from '../listener-remover';
import { AppLifecycle } from './app-lifecycle';

@Service()
export class PhoneAppLifecycle implements AppLifecycle {
  /**
   * `addListener` gives a promise of a handle, but callers expect a function that removes the
   * handler at once. `listenerRemover` bridges the two.
   */
  onPause = (handler: () => void) => listenerRemover(App.addListener('pause', handler));
  onResume = (handler: () => void) => listenerRemover(App.addListener('resume', handler));

  async showApplication() {
    const { SplashScreen } = await import('@capacitor/splash-screen');
    await SplashScreen.hide();
    // Waits for the splash screen to go; if hiding it fails, the bars are not touched and the
    // caller gets the error.
    await SystemBars.show();
  }

  /** As the system does for the Back button: Android keeps the application's state. */
  exit = () => App.minimizeApp();
}
