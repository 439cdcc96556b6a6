import { Service } from '@angular/core';
import { PushProvider } from './push-provider';

const plugin = async () => (await import('@onesignal/capacitor-plugin')).default;

@Service()
export class PhonePushProvider implements PushProvider {
  async start(appId: string) {
    const provider = await plugin();
    await provider.initialize(appId);
    await provider.Notifications.requestPermission();
    const userId = await provider.User.pushSubscription.getIdAsync();
    return userId ? { userId } : {};
  }

  onOpened(handler: (opened: object) => void) {
    void plugin().then(({ Notifications }) => Notifications.addEventListener('click', handler));
  }

  setExternalUserId = async (user: string) => (await plugin()).login(user);
  removeExternalUserId = async () => (await plugin()).logout();
}
