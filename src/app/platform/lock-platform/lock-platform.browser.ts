import { inject, Service } from '@angular/core';
import { BrowserBluetooth } from '../bluetooth/bluetooth.browser';
import { NotificationChannel } from '../device-pushes/device-pushes';
import { Surroundings } from '../surroundings';
import { LockPlatform } from './lock-platform';

@Service()
export class BrowserLockPlatform implements LockPlatform {
  private readonly bluetooth = inject(BrowserBluetooth);
  private readonly surroundings = inject(Surroundings);

  createChannel = async (channel: NotificationChannel) =>
    this.surroundings.did('notification-channel', channel);

  async resetLock(lock: { lockData: string; lockMac: string }) {
    if (!(await this.bluetooth.isEnabled())) throw new Error('Bluetooth is off');
    await this.surroundings.ask('lock-reset', lock);
  }
}
