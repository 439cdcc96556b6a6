import { NotificationChannel } from '../device-pushes/device-pushes';

/** The phone SDK of the outside platform for locks. */
export abstract class LockPlatform {
  abstract createChannel(channel: NotificationChannel): Promise<void>;
  /** Makes a lock as new over Bluetooth; `lockData` opens it, and is for nobody else to see. */
  abstract resetLock(lock: { lockData: string; lockMac: string }): Promise<void>;
}
