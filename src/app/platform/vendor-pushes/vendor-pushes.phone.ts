import { Service } from '@angular/core';
import { VendorPushes, NotificationChannel } from './vendor-pushes';

/** A promise must answer the module: a plugin answers every name, `then` too, and would never settle. */
const loadPlugin = () => import('@capacitor/push-notifications');

@Service()
export class PhoneVendorPushes implements VendorPushes {
  async createChannel(channel: NotificationChannel) {
    const { PushNotifications } = await loadPlugin();
    await PushNotifications.createChannel({
      ...channel,
      importance: 4,
      visibility: 1,
      lights: true,
      vibration: true,
    });
  }

  onToken(handler: (token: string) => void) {
    // Without Google's settings in the build, registering ends an Android application.
    if (!GOOGLE_SERVICES) return console.info('This build receives no pushes of door bells');
    void loadPlugin().then(async ({ PushNotifications }) => {
      await PushNotifications.addListener('registration', ({ value }) => handler(value));
      await PushNotifications.register();
    });
  }

  /** The plugin keeps what came before anyone listened. */
  onPush(handler: (data: object, launched: boolean) => void) {
    void loadPlugin().then(async ({ PushNotifications }) => {
      await PushNotifications.addListener('pushNotificationReceived', ({ data }) =>
        handler(data as object, false),
      );
      await PushNotifications.addListener('pushNotificationActionPerformed', ({ notification }) =>
        handler(notification.data as object, true),
      );
    });
  }
}
