import { inject, Service } from '@angular/core';
import { LockPlatform } from '../../platform/lock-platform/lock-platform';
import { EventsService } from '../events.service';
import { macIDToDeviceId } from '../help/devices';
import { LockRecord } from '../model/lock';
import { DataService } from '../rest/data.service';
import { LocalService } from '../storage/local.service';
import { answerOf, succeeds } from '../requests';
import { BLEService } from './ble.service';
import { listIn, TT_API_INTENTS } from './lock-intents';

/** What opens a lock of the outside platform over Bluetooth: for nobody to see, keep or log. */
export interface OutsideLock {
  lockData: string;
  lockMac: string;
  /** Under which the outside platform knows it. */
  lockId?: unknown;
}

/**
 * Why there is no access: this phone knows no such locks, Bluetooth stays off, the cloud did not answer,
 * the home has none of them, or not this one.
 */
export type NoAccess = 'phone' | 'bluetooth' | 'internet' | 'none' | 'missing';

/** Finds what every operation on a lock of the outside platform needs. */
@Service()
export class LockFinder {
  private readonly ble = inject(BLEService);
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly platform = inject(LockPlatform);
  /** The access data that locks have given themselves, with those that the cloud may still have. */
  private readonly renewed = new Map<string, { UDid: string; lockData: string; old: string[] }>();

  constructor() {
    inject(EventsService).subscribe('wubo_internet', (status) => {
      if (status !== 'online') return;
      for (const wd_id of this.renewed.keys()) void this.find(wd_id, { needsBluetooth: false });
    });
  }

  /** `wd_id` is the lock's own id. Unless `quiet`, the user reads of the cloud's failure at once. */
  async find(
    wd_id: string,
    { quiet = true, loader = false, needsBluetooth = true } = {},
  ): Promise<OutsideLock | NoAccess> {
    if (!this.platform.present) return 'phone';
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
    const locks = await answerOf<OutsideLock[]>((ok, err) =>
      this.ds.postTongTongApi(body, (answer) => ok(listIn(answer)), err, loader, quiet),
    );
    if (!locks) return 'internet';
    const isIt = ({ lockMac }: OutsideLock) => macIDToDeviceId(String(lockMac)) === wd_id;
    const lock = locks.find(isIt);
    if (!lock) return locks.length ? 'missing' : 'none';
    const renewed = this.renewed.get(wd_id);
    if (!renewed?.old.includes(lock.lockData)) return lock;
    void this.tellCloud(renewed);
    return { ...lock, lockData: renewed.lockData };
  }

  /**
   * A lock has other access data since: without them nobody reaches it any more. Answers whether the
   * cloud has taken them. As long as it hands out the old ones, this phone uses the new ones all the
   * same, and tells the cloud again.
   */
  renew({ wd_id, _id: UDid }: LockRecord, before: string, lockData: string): Promise<boolean> {
    const old = [...(this.renewed.get(wd_id)?.old ?? []), before];
    this.renewed.set(wd_id, { UDid, lockData, old });
    return this.tellCloud({ UDid, lockData });
  }

  private tellCloud({ UDid, lockData }: { UDid: string; lockData: string }) {
    const home_id = this.local.getCurrentHome() ?? '';
    const body = { intent: TT_API_INTENTS.UPDATELOCKDATA, home_id, UDid, lockData };
    return succeeds((ok, err) => this.ds.postTongTongApi(body, ok, err, false, true));
  }
}
