import { Service } from '@angular/core';
import { VendorPushes, NotificationChannel } from './vendor-pushes';

/**
 * Resolves to the module, not to the plugin: plugins answer any method name, so a promise would
 * call their `then`.
 */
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
    // Registering crashes an Android application that was built without Google's settings.
    if (!GOOGLE_SERVICES)
      return console.info('This build does not support push messages of doorbells');
    void loadPlugin().then(async ({ PushNotifications }) => {
      await PushNotifications.addListener('registration', ({ value }) => handler(value));
      await PushNotifications.register();
    });
  }

  /** Also reports messages that arrived before, as the plugin stores them. */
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
