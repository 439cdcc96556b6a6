import { computed, inject, Service, signal } from '@angular/core';
import { DeviceMqttService } from '../../core/transport/device-mqtt.service';
import { confirmDialog } from '../../core/dialogs/confirm-dialog';
import { HomeRecords } from '../../core/homes/home-records';
import { BLEService } from '../../core/locks/ble.service';
import { LockFailureCode, lockFailures } from '../../core/locks/lock-failures';
import { DeviceMessage } from '../../core/model/device-message';
import { UserDevice } from '../../core/model/device';
import { HttpErrorObject, hasResponse } from '../../core/model/http-error';
import { LockRecord } from '../../core/model/lock';
import { onAppEvent } from '../../core/pages/on-app-event';
import { DataService } from '../../core/rest/data.service';
import { BluetoothLockChannel } from './bluetooth-lock-channel';
import { LockCommand } from './pending-lock-commands';
import {
  LockOperationState,
  LockView,
  oneOfSeveralOperated,
  operatedUnknown,
  Operation,
  mayHaveObeyedNote,
} from './lock-operation-state';
import { isRefusedByCloud } from '../frame/lock-action-state';
import { ShownLock } from '../frame/shown-lock';

/** How long a dongle may take to tell the outcome. */
const timeoutMs = 20_000;

/** The order whose outcome the user waits for. */
interface AwaitedReport {
  command: LockCommand;
  /** It counts until this has ended. */
  operation: Operation;
  /** The cloud has given the order to the dongle. */
  isForwarded: boolean;
  /** The dongle had reported a success before the cloud answered. */
  isReported: boolean;
}

/** A dongle reports a failure as texts between semicolons, the second of which says why. */
export function toFailureCode(report: unknown): LockFailureCode {
  const code = `ED${String(report).split(';')[1]}`;
  return code in lockFailures ? (code as LockFailureCode) : 'ED200';
}

/** The dongle has waited in vain for the lock's answer. */
const timeoutCodes: LockFailureCode[] = ['ED103', 'ED104'];

/** Operates one of the platform's own locks from afar: the cloud tells the dongle, which tells the lock. */
@Service({ autoProvided: false })
export class DongleLockChannel {
  private readonly confirm = confirmDialog();
  private readonly ble = inject(BLEService);
  private readonly bluetoothChannel = inject(BluetoothLockChannel);
  private readonly ds = inject(DataService);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly lock = inject(ShownLock).record;
  private readonly records = inject(HomeRecords);
  private readonly state = inject(LockOperationState);

  private readonly dongle = computed(() => this.lock().paired_ud?.wd_id);
  readonly exists = computed(() => !!this.dongle());
  /** It does not say which lock it speaks of: that is this one only where it is known to serve no other. */
  private readonly isDongleShared = computed(() => {
    const isOther = ({ _id, paired_ud }: UserDevice & Pick<LockRecord, 'paired_ud'>) =>
      _id !== this.lock()._id && paired_ud?.wd_id === this.dongle();
    return (
      !this.records.devices.value() || [...this.records.index().devices.values()].some(isOther)
    );
  });
  /** Unknown until the dongle is heard. */
  readonly isOnline = signal<boolean | undefined>(undefined);
  /** The user's choice, until the dongle comes or goes. */
  readonly isSelected = signal(false);
  private awaited: AwaitedReport | undefined;

  constructor() {
    if (this.mqtt.whatsMyStatus(this.dongle() ?? '')) this.setOnline(true);
    onAppEvent('_mqt', (message) => {
      if (message.device_id && message.device_id === this.dongle()) this.onMessage(message);
    });
  }

  operate(locked: boolean) {
    const { state } = this;
    const command = state.addCommand(locked);
    const operation = state.start('connecting');
    const awaited: AwaitedReport = { command, operation, isForwarded: false, isReported: false };
    this.awaited = awaited;
    this.bluetoothChannel.disconnect();
    const onError = operation.ifCurrent((failure?: HttpErrorObject) => {
      if (failure?.status === 424) void this.offerBluetooth(locked);
      else if (awaited.isReported && !isRefusedByCloud(failure))
        operation.end(this.toUnclearView());
      else operation.end(hasResponse(failure) ? { phase: 'ready' } : this.toTimeoutView());
    });
    this.ds.postOperateLockWithDongle(
      { command: locked ? 'LOCK' : 'UNLOCK', ud_id: this.lock()._id },
      operation.ifCurrent(() => this.awaitReport(awaited)),
      (failure) => {
        if (isRefusedByCloud(failure)) state.removeCommand(command);
        onError(failure);
      },
    );
  }

  private toUnclearView = () => (this.isDongleShared() ? oneOfSeveralOperated : operatedUnknown);

  private toTimeoutView = (): LockView => ({
    phase: 'failed',
    failure: this.state.failure('ETD001'),
    ...mayHaveObeyedNote,
  });

  private awaitReport(awaited: AwaitedReport) {
    this.isOnline.set(true);
    awaited.isForwarded = true;
    if (awaited.isReported) return this.onSuccess();
    const operation = (awaited.operation = this.state.start('command'));
    operation.after(timeoutMs, () => operation.end(this.toTimeoutView()));
  }

  private async offerBluetooth(locked: boolean) {
    const question = this.state.start('connecting');
    let isNearby = false;
    await this.confirm(
      {
        head: 'LockLockPage.unableToReachDongle',
        text: 'LockLockPage.unableToReachDongleDesc',
        ok: 'LockLockPage.nearby',
      },
      () => (isNearby = true),
    );
    if (!question.isCurrent()) return;
    if (isNearby) return void this.bluetoothChannel.operate(locked);
    this.isOnline.set(false);
    question.end({ phase: 'ready' });
  }

  private onMessage(message: DeviceMessage) {
    const { ev, status } = message;
    const isEvent = typeof ev === 'object';
    const isOnline = Number(status) % 2 === 1;
    // One that reports an event is there, whether or not its presence is known.
    if (isOnline !== this.isOnline() && !(isEvent && status === undefined))
      this.setOnline(isOnline);
    const { LOCK_OPERATION } = this.mqtt.getEventConstants();
    // Its word is not about what the phone itself does with the lock.
    if (!isEvent || ev.name !== LOCK_OPERATION || this.bluetoothChannel.isRunning()) return;
    // What another lock does is no news of this one.
    if (this.isDongleShared() && !this.awaited?.operation.isCurrent()) return;
    if (String(ev.val) === '1') this.onSuccess();
    else this.onFailure(ev.val);
  }

  private setOnline(isOnline: boolean) {
    this.isOnline.set(isOnline);
    this.isSelected.set(isOnline);
    // Without it the lock is operated from nearby.
    if (!isOnline) void this.ble.checkBluetoothAvailability().catch(() => undefined);
  }

  /**
   * A dongle does not say whose order it has followed. That it was the one which the user waits for is
   * certain only when the dongle was given it, and the phone has heard all that was said since.
   */
  private onSuccess() {
    const awaited = this.takeAwaited();
    if (awaited && !awaited.isForwarded) {
      awaited.isReported = true;
      this.awaited = awaited;
      return awaited.operation.show(this.toUnclearView());
    }
    const isOwnCommand =
      awaited && this.mqtt.connectedSinceMs <= awaited.command.sentMs && !this.isDongleShared();
    this.state
      .start('command')
      .end(isOwnCommand ? this.state.confirmCommand(awaited.command) : this.toUnclearView());
  }

  private onFailure(report: unknown) {
    const awaited = this.takeAwaited();
    if (awaited?.isForwarded && !this.isDongleShared()) this.state.removeCommand(awaited.command);
    const code = toFailureCode(report);
    const failure = this.ble.failure(code);
    const doubt = (timeoutCodes.includes(code) || this.isDongleShared()) && mayHaveObeyedNote;
    this.state.start('command').end({ phase: 'failed', failure, ...doubt });
  }

  /** An outcome counts only within its order's time. */
  private takeAwaited() {
    const { awaited } = this;
    this.awaited = undefined;
    return awaited?.operation.isCurrent() ? awaited : undefined;
  }
}
