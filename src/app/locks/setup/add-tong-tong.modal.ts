import { Component, inject } from '@angular/core';
import { macIDToDeviceId } from '../../core/help/devices';
import { BLEService } from '../../core/locks/ble.service';
import { TT_API_INTENTS } from '../../core/locks/lock-intents';
import { DataService } from '../../core/rest/data.service';
import { ScannedLock } from '../../platform/lock-platform/lock-platform';
import { LockSetup } from './lock-setup';
import { LockSetupFrame } from './lock-setup-frame';

type Registration = Parameters<DataService['postTongTongApi']>[0];

/** Adds a lock of the outside platform to the home. */
@Component({
  selector: 'app-add-tong-tong',
  imports: [LockSetupFrame],
  template: `<locks-setup-frame [of]="setup" (picked)="selectLock($event)" (goOn)="initLock()" />`,
})
export class AddTongTongPage {
  private readonly ble = inject(BLEService);
  private readonly ds = inject(DataService);
  protected readonly setup = new LockSetup<ScannedLock>({
    first: 'scanning',
    back: { bluetooth: 'out', scanning: 'out', nothing: 'out', name: 'scanning' },
    scan: (found) => this.ble.tongTongScanLocks(found),
    stop: () => this.ble.tongTongStopScanLocks(),
    unscannable: 'ETLS200',
  });

  protected selectLock(lock: ScannedLock) {
    if (!this.setup.go('scanning', 'name')) return;
    this.setup.picked.set(lock);
    void this.setup.stopScan();
  }

  /** The lock obeys nobody any more but who has the access data with which it answers. */
  protected initLock() {
    const { setup } = this;
    const lock = setup.picked();
    if (!lock || !setup.go('name', 'configuring')) return;
    const { address, name, version } = lock;
    this.ble
      .tongTongInitLock(address, name, version)
      .then(({ lockData }) =>
        this.register({
          intent: TT_API_INTENTS.ADD_LOCK,
          lockData,
          lockAlias: setup.alias(),
          home_id: setup.step.homeId,
          device_id: macIDToDeviceId(address),
        }),
      )
      .catch((error: unknown) => setup.fail('ETLI200', { back: 'name' }, error));
  }

  private register(lock: Registration) {
    const { setup } = this;
    const refused = () =>
      setup.fail('ETLI200', {
        retry: () => setup.go('failed', 'configuring') && this.register(lock),
        loss: 'LockSetup.mustReset',
      });
    const added = () => {
      setup.added();
      setup.moment.set('done');
    };
    this.ds.postTongTongApi(lock, added, refused, false, true);
  }
}
