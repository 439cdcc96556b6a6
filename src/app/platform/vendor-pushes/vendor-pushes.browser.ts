import { inject, Service } from '@angular/core';
import { Surroundings } from '../simulator-link';
import { DevicePushes, NotificationChannel } from './vendor-pushes';

@Service()
export class BrowserDevicePushes implements DevicePushes {
  private readonly surroundings = inject(Surroundings);

  createChannel = async (channel: NotificationChannel) =>
    this.surroundings.did('notification-channel', channel);

  onToken(handler: (token: string) => void) {
    handler(this.surroundings.get<string>('pushToken') ?? '');
    this.surroundings.on('pushToken', handler);
  }

  onPush(handler: (data: object, launched: boolean) => void) {
    this.surroundings.on<object>('push', (data) => handler(data, false));
    this.surroundings.on<object>('openedPush', (data) => handler(data, true));
  }
}
