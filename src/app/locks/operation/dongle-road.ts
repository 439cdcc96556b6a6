import { computed, inject, Service, signal } from '@angular/core';
import { DeviceMqttService } from '../../core/transport/device-mqtt.service';
import { askFirst } from '../../core/dialogs/confirm-then';
import { HomeRecords } from '../../core/homes/home-records';
import { BLEService } from '../../core/locks/ble.service';
import { LockFailureCode, lockFailures } from '../../core/locks/lock-failures';
import { DeviceMessage } from '../../core/model/device-message';
import { UserDevice } from '../../core/model/device';
import { HttpErrorObject, isAnswered } from '../../core/model/http-error';
import { LockRecord } from '../../core/model/lock';
import { onAppEvent } from '../../core/pages/on-app-event';
import { DataService } from '../../core/rest/data.service';
import { BluetoothRoad } from './bluetooth-road';
import { LockOrder } from './lock-orders';
import { LockState, LockView, oneOperated, operated, Operation, unsure } from './lock-state';
import { isRefusedByCloud } from '../frame/lock-moment';
import { ShownLock } from '../frame/shown-lock';

/** How long a dongle may take to tell the outcome. */
const timeoutMs = 20_000;

/** The order whose outcome the user waits for. */
interface Awaited {
  order: LockOrder;
  /** It counts until this has ended. */
  operation: Operation;
  /** The cloud has given the order to the dongle. */
  isGiven: boolean;
  /** The dongle had reported a success before the cloud answered. */
  isReported: boolean;
}

/** A dongle reports a failure as texts between semicolons, the second of which says why. */
export function dongleFault(report: unknown): LockFailureCode {
  const code = `ED${String(report).split(';')[1]}`;
  return code in lockFailures ? (code as LockFailureCode) : 'ED200';
}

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
  private readonly lock = inject(ShownLock).record;
  private readonly records = inject(HomeRecords);
  private readonly state = inject(LockState);

  private readonly dongle = computed(() => this.lock().paired_ud?.wd_id);
  readonly exists = computed(() => !!this.dongle());
  /** It does not say which lock it speaks of: that is this one only where it is known to serve no other. */
  private readonly isShared = computed(() => {
    const isOther = ({ _id, paired_ud }: UserDevice & Pick<LockRecord, 'paired_ud'>) =>
      _id !== this.lock()._id && paired_ud?.wd_id === this.dongle();
    return (
      !this.records.devices.value() || [...this.records.index().devices.values()].some(isOther)
    );
  });
  /** Unknown until the dongle is heard. */
  readonly isOnline = signal<boolean | undefined>(undefined);
  /** The user's choice, until the dongle comes or goes. */
  readonly isChosen = signal(false);
  private awaited: Awaited | undefined;

  constructor() {
    if (this.mqtt.whatsMyStatus(this.dongle() ?? '')) this.meet(true);
    onAppEvent('_mqt', (message) => {
      if (message.device_id && message.device_id === this.dongle()) this.hear(message);
    });
  }

  operate(locked: boolean) {
    const { state } = this;
    const order = state.order(locked);
    const operation = state.begin('connecting');
    const awaited: Awaited = { order, operation, isGiven: false, isReported: false };
    this.awaited = awaited;
    this.bluetooth.letGo();
    const refused = operation.ifCurrent((failure?: HttpErrorObject) => {
      if (failure?.status === 424) void this.offerBluetooth(locked);
      else if (awaited.isReported && !isRefusedByCloud(failure)) operation.end(this.unclear());
      else operation.end(isAnswered(failure) ? { at: 'ready' } : this.unheard());
    });
    this.ds.postOperateLockWithDongle(
      { command: locked ? 'LOCK' : 'UNLOCK', ud_id: this.lock()._id },
      operation.ifCurrent(() => this.await(awaited)),
      (failure) => {
        if (isRefusedByCloud(failure)) state.withdraw(order);
        refused(failure);
      },
    );
  }

  private unclear = () => (this.isShared() ? oneOperated : operated);

  private unheard = (): LockView => ({
    at: 'failed',
    failure: this.state.failure('ETD001'),
    ...unsure,
  });

  private await(awaited: Awaited) {
    this.isOnline.set(true);
    awaited.isGiven = true;
    if (awaited.isReported) return this.succeed();
    const outcome = (awaited.operation = this.state.begin('command'));
    outcome.after(timeoutMs, () => outcome.end(this.unheard()));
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
    const { ev, status } = message;
    const isEvent = typeof ev === 'object';
    const isThere = Number(status) % 2 === 1;
    // One that reports an event is there, whether or not its presence is known.
    if (isThere !== this.isOnline() && !(isEvent && status === undefined)) this.meet(isThere);
    const { LOCK_OPERATION } = this.mqtt.getEventConstants();
    // Its word is not about what the phone itself does with the lock.
    if (!isEvent || ev.name !== LOCK_OPERATION || this.bluetooth.isUnderWay()) return;
    // What another lock does is no news of this one.
    if (this.isShared() && !this.awaited?.operation.isCurrent()) return;
    if (String(ev.val) === '1') this.succeed();
    else this.fail(ev.val);
  }

  private meet(isThere: boolean) {
    this.isOnline.set(isThere);
    this.isChosen.set(isThere);
    // Without it the lock is operated from nearby.
    if (!isThere) void this.ble.checkBluetoothAvailability().catch(() => undefined);
  }

  /**
   * A dongle does not say whose order it has followed. That it was the one which the user waits for is
   * certain only when the dongle was given it, and the phone has heard all that was said since.
   */
  private succeed() {
    const awaited = this.takeAwaited();
    if (awaited && !awaited.isGiven) {
      awaited.isReported = true;
      this.awaited = awaited;
      return awaited.operation.show(this.unclear());
    }
    const isIts = awaited && this.mqtt.connectedSinceMs <= awaited.order.sentMs && !this.isShared();
    this.state.begin('command').end(isIts ? this.state.obeyed(awaited.order) : this.unclear());
  }

  private fail(report: unknown) {
    const awaited = this.takeAwaited();
    if (awaited?.isGiven && !this.isShared()) this.state.withdraw(awaited.order);
    const code = dongleFault(report);
    const failure = this.ble.failure(code);
    const doubt = (cutOff.includes(code) || this.isShared()) && unsure;
    this.state.begin('command').end({ at: 'failed', failure, ...doubt });
  }

  /** An outcome counts only within its order's time. */
  private takeAwaited() {
    const { awaited } = this;
    this.awaited = undefined;
    return awaited?.operation.isCurrent() ? awaited : undefined;
  }
}
