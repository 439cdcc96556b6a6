/*
 * Simulates vendors' push messages: channels are reported to the simulator, while tokens and
 * messages come from its state and events.
 */
import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { VendorPushes, NotificationChannel } from './vendor-pushes';

@Service()
export class BrowserVendorPushes implements VendorPushes {
  private readonly simulator = inject(SimulatorLink);

  createChannel = async (channel: NotificationChannel) =>
    this.simulator.report('notification-channel', channel);

  onToken(handler: (token: string) => void) {
    // Hands over the present token at once, or an empty string if there is none; later ones follow
    // by event.
    handler(this.simulator.get<string>('pushToken') ?? '');
    this.simulator.on('pushToken', handler);
  }

  onPush(handler: (data: object, launched: boolean) => void) {
    // The handler is wrapped anew on each call, so `on` cannot recognise it: registering it twice
    // reports messages twice.
    this.simulator.on<object>('push', (data) => handler(data, false));
    this.simulator.on<object>('openedPush', (data) => handler(data, true));
  }
}
