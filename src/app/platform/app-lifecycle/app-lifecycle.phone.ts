import { Service } from '@angular/core';
import { App } from '@capacitor/app';
import { SystemBars } from '@capacitor/core';
import { listenerRemover } from '../listener-remover';
import { AppLifecycle } from './app-lifecycle';

@Service()
export class PhoneAppLifecycle implements AppLifecycle {
  onPause = (handler: () => void) => listenerRemover(App.addListener('pause', handler));
  onResume = (handler: () => void) => listenerRemover(App.addListener('resume', handler));

  async showApplication() {
    const { SplashScreen } = await import('@capacitor/splash-screen');
    await SplashScreen.hide();
    await SystemBars.show();
  }

  /** Android keeps what was left by Back, too, and shows it again as it was. */
  exit = () => App.minimizeApp();
}
