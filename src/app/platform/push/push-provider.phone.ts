import { Service } from '@angular/core';
import { PushProvider } from './push-provider';

const loadPlugin = async () => (await import('@onesignal/capacitor-plugin')).default;

@Service()
export class PhonePushProvider implements PushProvider {
  async start(appId: string) {
    const provider = await loadPlugin();
    await provider.initialize(appId);
    await provider.Notifications.requestPermission();
    const userId = await provider.User.pushSubscription.getIdAsync();
    return userId ? { userId } : {};
  }

  onOpened(handler: (opened: object) => void) {
    void loadPlugin().then(({ Notifications }) => Notifications.addEventListener('click', handler));
  }

  setExternalUserId = async (user: string) => (await loadPlugin()).login(user);
  removeExternalUserId = async () => (await loadPlugin()).logout();
}
