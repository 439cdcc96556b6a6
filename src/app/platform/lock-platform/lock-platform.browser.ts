import { inject, Service } from '@angular/core';
import { NotificationChannel } from '../device-pushes/device-pushes';
import { Surroundings } from '../surroundings';
import { LockPlatform } from './lock-platform';

@Service()
export class BrowserLockPlatform implements LockPlatform {
  private readonly surroundings = inject(Surroundings);

  createChannel = async (channel: NotificationChannel) =>
    this.surroundings.did('notification-channel', channel);
}
