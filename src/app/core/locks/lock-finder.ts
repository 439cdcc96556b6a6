import { inject, Service } from '@angular/core';
import { macIDToDeviceId } from '../help/devices';
import { DataService } from '../rest/data.service';
import { LocalService } from '../storage/local.service';
import { BLEService } from './ble.service';
import { listIn, TT_API_INTENTS } from './lock-intents';

/** What opens a lock of the outside platform over Bluetooth: for nobody to see, keep or log. */
export interface PlatformLock {
  lockData: string;
  lockMac: string;
  /** Under which the platform knows it. */
  lockId?: unknown;
}

/** Why there is no access: Bluetooth stays off, the cloud did not answer, the home has no such locks, or not this one. */
export type NoAccess = 'bluetooth' | 'internet' | 'none' | 'missing';

/** Finds what every operation on a lock of the outside platform needs. */
@Service()
export class LockFinder {
  private readonly ble = inject(BLEService);
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);

  /** `wd_id` is the lock's own id. Unless `quiet`, the user reads of the cloud's failure at once. */
  async find(
    wd_id: string,
    { quiet = true, loader = false, needsBluetooth = true } = {},
  ): Promise<PlatformLock | NoAccess> {
    if (needsBluetooth) {
      const isOn = await this.ble.checkBluetoothAvailability().then(
        () => true,
        () => false,
      );
      if (!isOn) return 'bluetooth';
    }
    const body = {
      intent: TT_API_INTENTS.LOCK_DETAILS,
      home_id: this.local.getCurrentHome() ?? '',
    };
    const locks = await new Promise<PlatformLock[] | undefined>((done) =>
      this.ds.postTongTongApi(
        body,
        (answer) => done(listIn(answer)),
        () => done(undefined),
        loader,
        quiet,
      ),
    );
    if (!locks) return 'internet';
    const isIt = ({ lockMac }: PlatformLock) => macIDToDeviceId(String(lockMac)) === wd_id;
    return locks.find(isIt) ?? (locks.length ? 'missing' : 'none');
  }
}
