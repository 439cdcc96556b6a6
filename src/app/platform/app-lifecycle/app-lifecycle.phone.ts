import { Service } from '@angular/core';
import { App } from '@capacitor/app';
import { SystemBars } from '@capacitor/core';
import { releaseOf } from '../listener-remover';
import { AppLife } from './app-lifecycle';

@Service()
export class PhoneAppLife implements AppLife {
  onPause = (handler: () => void) => releaseOf(App.addListener('pause', handler));
  onResume = (handler: () => void) => releaseOf(App.addListener('resume', handler));

  async showApplication() {
    const { SplashScreen } = await import('@capacitor/splash-screen');
    await SplashScreen.hide();
    await SystemBars.show();
  }

  /** Android keeps what was left by Back, too, and shows it again as it was. */
  exit = () => App.minimizeApp();
}
