/*
 * Connects push messages to Capacitor's plugin, which is loaded when first needed. Tokens and
 * pushes go to handlers that stay registered, since no handle is kept.
 */
import { Service } from '@angular/core';
import { DevicePushes, NotificationChannel } from './device-pushes';

const plugin = async () => (await import('@capacitor/push-notifications')).PushNotifications;

@Service()
export class PhoneDevicePushes implements DevicePushes {
  async createChannel(channel: NotificationChannel) {
    const pushes = await plugin();
    // The fixed settings come after the spread, so they win over fields of the same name in the
    // channel.
    await pushes.createChannel({
      ...channel,
      importance: 4,
      visibility: 1,
      lights: true,
      vibration: true,
    });
  }

  onToken(handler: (token: string) => void) {
    void plugin().then(async (pushes) => {
      // Listens before registering, so that the token cannot arrive while nobody is waiting for
      // it.
      await pushes.addListener('registration', ({ value }) => handler(value));
      await pushes.register();
    });
  }

  /** The plugin keeps what came before anyone listened. */
  onPush(handler: (data: object, launched: boolean) => void) {
    void plugin().then(async (pushes) => {
      await pushes.addListener('pushNotificationReceived', ({ data }) =>
        handler(data as object, false),
      );
      // Comes from the user acting on a notification, hence true for `launched`; a push that is
      // merely received passes false.
      await pushes.addListener('pushNotificationActionPerformed', ({ notification }) =>
        handler(notification.data as object, true),
      );
    });
  }
}
