import { Component, inject } from '@angular/core';
import { macIDToDeviceId } from '../../core/help/devices';
import { keptList } from '../../core/homes/kept-list';
import { BLEService } from '../../core/locks/ble.service';
import { TT_API_INTENTS } from '../../core/locks/lock-intents';
import { HttpErrorObject } from '../../core/model/http-error';
import { DataService } from '../../core/rest/data.service';
import { ScannedLock } from '../../platform/lock-platform/lock-platform';
import { cloudRefused } from '../frame/lock-moment';
import { LockSetup } from './lock-setup';
import { LockSetupFrame } from './lock-setup-frame';

interface NewLock extends ScannedLock {
  /** With which it has answered its setup, when only its registration is left to do. */
  lockData?: string;
}
interface Unregistered extends Required<NewLock> {
  home: string;
}

/** Adds a lock of the outside platform to the home. */
@Component({
  selector: 'app-add-tong-tong',
  imports: [LockSetupFrame],
  template: `<locks-setup-frame [of]="setup" (picked)="selectLock($event)" (goOn)="initLock()" />`,
})
export class AddTongTongPage {
  private readonly ble = inject(BLEService);
  private readonly ds = inject(DataService);
  private readonly kept = keptList<Unregistered>('unregistered_locks', ({ address }) => address);
  private unfinished: NewLock[] = [];
  protected readonly setup = new LockSetup<NewLock>({
    first: 'scanning',
    back: { bluetooth: 'out', scanning: 'out', nothing: 'out', name: 'scanning' },
    scan: (found) => this.ble.tongTongScanLocks(found),
    stop: () => this.ble.tongTongStopScanLocks(),
    unscannable: 'ETLS200',
    unfinished: () => this.unfinished,
  });

  constructor() {
    const isOfHome = ({ home }: Unregistered) => home === this.setup.step.homeId;
    void this.kept.all().then((all) => (this.unfinished = all.filter(isOfHome)));
  }

  protected selectLock(lock: NewLock) {
    if (!this.setup.go('scanning', 'name')) return;
    this.setup.picked.set(lock);
    void this.setup.stopScan();
  }

  /** The lock obeys nobody any more but who has the access data with which it answers. */
  protected initLock() {
    const { setup } = this;
    const lock = setup.picked();
    if (!lock || !setup.go('name', 'configuring')) return;
    const { address, name, version, lockData: known } = lock;
    const made = known
      ? Promise.resolve({ lockData: known })
      : this.ble.tongTongInitLock(address, name, version);
    made
      .then(async ({ lockData }) => {
        const home = setup.step.homeId;
        await this.kept.keep({ address, name, version, lockData, home });
        this.register({ ...lock, lockData, home });
      })
      .catch((error: unknown) => setup.fail('ETLI200', { back: 'name' }, error));
  }

  private register(lock: Unregistered) {
    const { setup } = this;
    const { address, lockData, home: home_id } = lock;
    const forget = () => void this.kept.drop(address);
    const refused = (failure?: HttpErrorObject) => {
      if (cloudRefused(failure)) forget();
      setup.fail('ETLI200', {
        retry: () => setup.go('failed', 'configuring') && this.register(lock),
        loss: 'LockSetup.mustReset',
        left: forget,
      });
    };
    const added = () => {
      forget();
      setup.added();
      setup.moment.set('done');
    };
    const order = {
      intent: TT_API_INTENTS.ADD_LOCK,
      lockData,
      lockAlias: setup.alias(),
      home_id,
      device_id: macIDToDeviceId(address),
    };
    this.ds.postTongTongApi(order, added, refused, false, true);
  }
}
