import { inject, Service } from '@angular/core';
import { LockVendorSdk } from '../../platform/lock-vendor-sdk/lock-vendor-sdk';
import { DataService } from '../rest/data.service';
import { LocalService } from '../storage/local.service';
import { answerOf } from '../requests';
import { BLEService } from './ble.service';
import { LockAccess, LockAccessData } from './lock-access';
import { parseList, TT_API_INTENTS } from './lock-intents';

/**
 * The phone does not support the vendor's locks, Bluetooth is off, the cloud is unreachable, the home has
 * no such locks, or not this one.
 */
export type LockAccessProblem = 'phone' | 'bluetooth' | 'internet' | 'none' | 'missing';

/** Gets the access data that every operation of a vendor's lock needs. */
@Service()
export class LockFinder {
  private readonly access = inject(LockAccess);
  private readonly ble = inject(BLEService);
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly sdk = inject(LockVendorSdk);

  /** `wd_id` is the lock's own id. Unless `quiet`, the user is told about an error of the cloud. */
  async find(
    wd_id: string,
    { quiet = true, loader = false, needsBluetooth = true, needsSdk = true } = {},
  ): Promise<LockAccessData | LockAccessProblem> {
    if (needsSdk && !this.sdk.isAvailable) return 'phone';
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
    const locks = await answerOf<LockAccessData[]>((ok, err) =>
      this.ds.postTongTongApi(body, (answer) => ok(parseList(answer)), err, loader, quiet),
    );
    if (!locks) return 'internet';
    const lock = this.access.findLatest(wd_id, locks);
    return lock ?? (locks.length ? 'missing' : 'none');
  }
}
