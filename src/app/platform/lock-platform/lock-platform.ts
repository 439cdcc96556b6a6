import { NotificationChannel } from '../device-pushes/device-pushes';

/** The phone SDK of the outside platform for locks. */
export abstract class LockPlatform {
  abstract createChannel(channel: NotificationChannel): Promise<void>;
}
