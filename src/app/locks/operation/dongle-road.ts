import { inject, Service, signal } from '@angular/core';
import { DeviceMqttService } from '../../core/transport/device-mqtt.service';
import { askFirst } from '../../core/dialogs/confirm-then';
import { BLEService } from '../../core/locks/ble.service';
import { LockFailureCode, lockFailures } from '../../core/locks/lock-failures';
import { DeviceMessage } from '../../core/model/device-message';
import { HttpErrorObject, isAnswered } from '../../core/model/http-error';
import { whileAlive } from '../../core/pages/while-shown';
import { DataService } from '../../core/rest/data.service';
import { BluetoothRoad } from './bluetooth-road';
import { isRefused, LockState, LockView, unsure } from './lock-state';
import { OPENED_LOCK } from '../frame/opened-lock';

/** How long a dongle may take to tell the outcome. */
const patienceMs = 20_000;

/** A dongle reports a failure as texts between semicolons, the second of which says why. */
export function dongleFault(report: unknown): LockFailureCode {
  const code = `ED${String(report).split(';')[1]}`;
  return code in lockFailures ? (code as LockFailureCode) : 'ED200';
}

/** What a dongle has not answered by then, it never will. */
const memoryMs = 2 * patienceMs;

/** The dongle has waited in vain for the lock's answer. */
const cutOff: LockFailureCode[] = ['ED103', 'ED104'];

/** Operates one of the platform's own locks from afar: the cloud tells the dongle, which tells the lock. */
@Service({ autoProvided: false })
export class DongleRoad {
  private readonly ask = askFirst();
  private readonly ble = inject(BLEService);
  private readonly bluetooth = inject(BluetoothRoad);
  private readonly ds = inject(DataService);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly lock = inject(OPENED_LOCK).lock_obj;
  private readonly state = inject(LockState);

  readonly exists = !!this.lock.paired_ud;
  /** Unknown until the dongle is heard. */
  readonly isOnline = signal<boolean | undefined>(undefined);
  /** The user's choice, until the dongle comes or goes. */
  readonly isChosen = signal(false);
  /** What the dongle was told and has not answered, the oldest first: its word does not say what it is about. */
  private orders: { locked: boolean; at: number }[] = [];

  constructor() {
    const { wd_id } = this.lock.paired_ud ?? {};
    if (!wd_id) return;
    if (this.mqtt.whatsMyStatus(wd_id)) this.meet(true);
    whileAlive('_mqt', (message) => {
      if (message.device_id === wd_id) this.hear(message);
    });
  }

  operate(locked: boolean) {
    const request = this.state.begin('connecting');
    const refused = request.only((failure?: HttpErrorObject) => {
      if (!isAnswered(failure)) request.end(this.unheard());
      else if (failure?.status === 424) void this.offerBluetooth(locked);
      else request.end({ at: 'ready' });
    });
    const order = { locked, at: Date.now() };
    this.orders = [...this.orders.filter(({ at }) => order.at - at < memoryMs), order];
    this.bluetooth.letGo();
    this.ds.postOperateLockWithDongle(
      { command: locked ? 'LOCK' : 'UNLOCK', ud_id: this.lock._id },
      // The dongle may have been quicker than this answer.
      request.only(() => this.await()),
      (failure) => {
        if (isRefused(failure)) this.orders = this.orders.filter((one) => one !== order);
        refused(failure);
      },
    );
  }

  private unheard = (): LockView => ({
    at: 'failed',
    failure: this.state.failure('ETD001'),
    ...unsure,
  });

  private await() {
    this.isOnline.set(true);
    const outcome = this.state.begin('command');
    outcome.after(patienceMs, () => outcome.end(this.unheard()));
  }

  private async offerBluetooth(locked: boolean) {
    const question = this.state.begin('connecting');
    let isNearby = false;
    await this.ask(
      {
        head: 'LockLockPage.unableToReachDongle',
        text: 'LockLockPage.unableToReachDongleDesc',
        ok: 'LockLockPage.nearby',
      },
      () => (isNearby = true),
    );
    if (!question.isCurrent()) return;
    if (isNearby) return void this.bluetooth.operate(locked);
    this.isOnline.set(false);
    question.end({ at: 'ready' });
  }

  private hear(message: DeviceMessage) {
    const isThere = Number(message.status) % 2 === 1;
    if (isThere !== this.isOnline()) this.meet(isThere);
    const { LOCK_OPERATION } = this.mqtt.getEventConstants();
    const { ev } = message;
    if (typeof ev === 'object' && ev.name === LOCK_OPERATION) this.finish(ev.val);
  }

  private meet(isThere: boolean) {
    this.isOnline.set(isThere);
    this.isChosen.set(isThere);
    // Without it the lock is operated from nearby.
    if (!isThere) void this.ble.checkBluetoothAvailability().catch(() => undefined);
  }

  /** Also what another phone has told the dongle, and what comes after the time is over, is shown. */
  private finish(report: unknown) {
    const [told, ...later] = this.orders;
    this.orders = later;
    const isDone = String(report) === '1';
    // The user waits for the last order, unless he only repeated one that has succeeded now.
    const last = later.at(-1);
    if (last && !(isDone && last.locked === told?.locked)) return;
    // Its word is not about what the phone itself does with the lock.
    if (this.bluetooth.isUnderWay()) return;
    const operation = this.state.begin('command');
    if (isDone) return operation.end({ at: 'operated', locked: told?.locked });
    const code = dongleFault(report);
    const failure = this.ble.failure(code);
    operation.end({ at: 'failed', failure, ...(cutOff.includes(code) && unsure) });
  }
}
