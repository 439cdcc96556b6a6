import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { macIDToDeviceId } from '../../core/utils/devices';
import { BLEService } from '../../core/locks/ble.service';
import { TT_API_INTENTS } from '../../core/locks/lock-intents';
import { DataService } from '../../core/rest/data.service';
import { ScannedLock } from '../../platform/lock-platform/lock-platform';
import { LockSetup } from './lock-setup';
import { LockSetupFrame } from './lock-setup-frame';

interface NewLock extends ScannedLock {
  /** With which it has answered its setup, when only its registration is left to do. */
  lockData?: string;
}

/** Adds a lock of the outside platform to the home. */
@Component({
  selector: 'app-add-tong-tong',
  imports: [LockSetupFrame, TranslatePipe],
  template: `
    <locks-setup-frame
      [of]="setup"
      [unfound]="'LockSetup.setUpBefore' | translate"
      (picked)="selectLock($event)"
      (goOn)="initLock()"
    />
  `,
})
export class AddTongTongPage {
  private readonly ble = inject(BLEService);
  private readonly ds = inject(DataService);
  protected readonly setup = new LockSetup<NewLock>({
    first: 'scanning',
    back: { bluetooth: 'out', scanning: 'out', nothing: 'out', name: 'scanning' },
    scan: (found) => this.ble.tongTongScanLocks(found),
    stop: () => this.ble.tongTongStopScanLocks(),
    unscannable: 'ETLS200',
    keptAs: 'unregistered_locks',
  });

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
      .then(({ lockData }) => this.register({ address, name, version, lockData }))
      .catch((error: unknown) => setup.fail('ETLI200', { back: 'name' }, error));
  }

  private register(lock: Required<NewLock>) {
    const { setup } = this;
    const order = {
      intent: TT_API_INTENTS.ADD_LOCK,
      lockData: lock.lockData,
      lockAlias: setup.alias(),
      home_id: setup.step.homeId,
      device_id: macIDToDeviceId(lock.address),
    };
    return setup.register<unknown>(lock, {
      fault: 'ETLI200',
      send: (ok, err) => this.ds.postTongTongApi(order, ok, err, false, true),
      done: () => setup.moment.set('done'),
      loss: 'LockSetup.mustReset',
      isLost: true,
    });
  }
}
