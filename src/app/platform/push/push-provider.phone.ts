/*
 * Receives push notifications through the OneSignal plugin, which is imported when first needed.
 * `start` settles two promises: `initialized` hands the plugin to signing in and out, and `asked`
 * holds back `readPermission`. Calls to these before `start` therefore wait, and go on waiting if
 * it is never called or fails before that step.
 */
import { Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { PushProvider } from './push-provider';

const loadPlugin = async () => (await import('@onesignal/capacitor-plugin')).default;
const logFailure = (error: unknown) => console.info('No push messages', error);

@Service()
export class PhonePushProvider implements PushProvider {
  /** Signing in or out at the provider before that would end the application. */
  private readonly initialized = Promise.withResolvers<Awaited<ReturnType<typeof loadPlugin>>>();
  /** Resolved when the user has answered the question for permission. */
  private readonly asked = Promise.withResolvers<void>();

  async start(appId: string) {
    const provider = await loadPlugin();
    await provider.initialize(appId);
    // Resolved before the question is asked, so that signing in does not wait for the user's
    // answer.
    this.initialized.resolve(provider);
    await provider.Notifications.requestPermission();
    this.asked.resolve();
    const userId = await provider.User.pushSubscription.getIdAsync();
    return userId ? { userId } : {};
  }

  async readPermission() {
    await this.asked.promise;
    const { Notifications } = await this.initialized.promise;
    return Notifications.hasPermission();
  }

  async openSettings() {
    const { AndroidSettings, IOSSettings, NativeSettings } =
      await import('capacitor-native-settings');
    if (Capacitor.getPlatform() === 'ios')
      await NativeSettings.openIOS({ option: IOSSettings.AppNotification });
    else await NativeSettings.openAndroid({ option: AndroidSettings.AppNotification });
  }

  onOpened(handler: (opened: object) => void) {
    // Does not wait for `start`, so the listener can be added before the provider is initialised.
    void loadPlugin().then(({ Notifications }) => Notifications.addEventListener('click', handler));
  }

  setExternalUserId(user: string) {
    // Callbacks of one promise run in the order they were added, so a login and a logout requested
    // before `start` reach the provider in that order. Failures are logged, as the caller gets no
    // promise.
    this.initialized.promise.then((provider) => provider.login(user)).catch(logFailure);
  }

  removeExternalUserId() {
    this.initialized.promise.then((provider) => provider.logout()).catch(logFailure);
  }
}
