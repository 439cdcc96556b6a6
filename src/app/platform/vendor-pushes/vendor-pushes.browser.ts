import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { VendorPushes, NotificationChannel } from './vendor-pushes';

@Service()
export class BrowserVendorPushes implements VendorPushes {
  private readonly surroundings = inject(SimulatorLink);

  createChannel = async (channel: NotificationChannel) =>
    this.surroundings.report('notification-channel', channel);

  onToken(handler: (token: string) => void) {
    handler(this.surroundings.get<string>('pushToken') ?? '');
    this.surroundings.on('pushToken', handler);
  }

  onPush(handler: (data: object, launched: boolean) => void) {
    this.surroundings.on<object>('push', (data) => handler(data, false));
    this.surroundings.on<object>('openedPush', (data) => handler(data, true));
  }
}
