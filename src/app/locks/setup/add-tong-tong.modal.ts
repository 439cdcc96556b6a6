/*
 * Takes a nearby lock from the scan to its registration in the home. A `LockSetup` holds the
 * phase, the found and selected locks and the alias, and the frame displays it; the page supplies
 * the Bluetooth and cloud calls. Tapping a row leads to the name phase, and the frame's `next`
 * starts the initialization, whose access data go into the registration. A lock whose earlier
 * registration was interrupted already carries these data and skips the initialization.
 */
import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { macIDToDeviceId } from '../../core/utils/devices';
import { BLEService } from '../../core/locks/ble.service';
import { LockAccessData } from '../../core/locks/lock-access';
import { parseList, TT_API_INTENTS } from '../../core/locks/lock-intents';
import { answerOf } from '../../core/requests';
import { DataService } from '../../core/rest/data.service';
import { ScannedLock } from '../../platform/lock-vendor-sdk/lock-vendor-sdk';
import { LockSetup } from './lock-setup';
import { LockSetupFrame } from './lock-setup-frame';

interface NewLock extends ScannedLock {
  /** Access data from the initialization, set if only the registration is missing. */
  lockData?: string;
}

/** Adds a third-party lock to the home. */
@Component({
  selector: 'app-add-tong-tong',
  imports: [LockSetupFrame, TranslatePipe],
  template: `
    <locks-setup-frame
      [lockSetup]="setup"
      [notFoundHint]="'LockSetup.setUpBefore' | translate"
      (selected)="selectLock($event)"
      (next)="initLock()"
    />
  `,
})
export class AddTongTongPage {
  private readonly ble = inject(BLEService);
  private readonly ds = inject(DataService);
  protected readonly setup = new LockSetup<NewLock>({
    firstPhase: 'scanning',
    backTargets: { bluetooth: 'out', scanning: 'out', nothing: 'out', name: 'scanning' },
    scan: (onFound) => this.ble.tongTongScanLocks(onFound),
    stopScan: () => this.ble.tongTongStopScanLocks(),
    scanErrorCode: 'ETLS200',
    storageKey: 'unregistered_locks',
  });

  protected selectLock(lock: NewLock) {
    // After a double tap the phase is already "name", so the second tap changes neither the
    // selection nor the scan.
    if (!this.setup.moveOn('scanning', 'name')) return;
    this.setup.selected.set(lock);
    // This also starts a new attempt, so late finds and the ten-second deadline of the scan no
    // longer have an effect.
    void this.setup.stopScan();
  }

  /** From then on, the lock only accepts the access data with which it responds. */
  protected initLock() {
    const { setup } = this;
    const lock = setup.selected();
    // Leaving "name" before any Bluetooth command keeps a second tap from initializing the lock
    // twice.
    if (!lock || !setup.moveOn('name', 'configuring')) return;
    const { address, name, version, lockData: savedLockData } = lock;
    const initialized = savedLockData
      ? Promise.resolve({ lockData: savedLockData })
      : this.ble.tongTongInitLock(address, name, version);
    // Reached if the initialization or the storing of the lock fails. A refusal by the cloud does
    // not end up here: `register` handles it in its own error callback and offers a retry.
    initialized
      .then(({ lockData }) => this.registerLock({ address, name, version, lockData }))
      .catch((error: unknown) => setup.fail('ETLI200', { back: 'name' }, error));
  }

  private registerLock(lock: Required<NewLock>) {
    const { setup } = this;
    // Built once, so a retry sends the same alias and access data.
    const body = {
      intent: TT_API_INTENTS.ADD_LOCK,
      lockData: lock.lockData,
      lockAlias: setup.alias(),
      home_id: setup.step.homeId,
      device_id: macIDToDeviceId(lock.address),
    };
    return setup.register<unknown>(lock, {
      errorCode: 'ETLI200',
      send: (ok, err) => this.ds.postTongTongApi(body, ok, err, false, true),
      findRegistered: () => this.findRegistered(lock),
      onDone: () => setup.phase.set('done'),
      lossText: 'LockSetup.unregistered',
    });
  }

  /** Whether the home's locks include this one with its current access data. */
  private findRegistered = ({ address, lockData }: Required<NewLock>) =>
    answerOf<boolean>((ok, err) => {
      const body = { intent: TT_API_INTENTS.LOCK_DETAILS, home_id: this.setup.step.homeId };
      // The address alone would also match an entry from an earlier initialization of the same
      // lock, whose access data differ.
      const onList = (answer: unknown) =>
        ok(
          parseList<LockAccessData>(answer).some(
            (listed) =>
              macIDToDeviceId(String(listed.lockMac)) === macIDToDeviceId(address) &&
              listed.lockData === lockData,
          ),
        );
      this.ds.postTongTongApi(body, onList, err, false, true);
    });
}
