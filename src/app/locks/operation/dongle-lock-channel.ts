import { computed, inject, Service, signal } from '@angular/core';
import { DeviceMqttService } from '../../core/transport/device-mqtt.service';
import { confirmDialog } from '../../core/dialogs/confirm-dialog';
import { HomeRecords } from '../../core/homes/home-records';
import { BLEService } from '../../core/locks/ble.service';
import { LockFailureCode, lockFailures } from '../../core/locks/lock-failures';
import { DeviceMessage } from '../../core/model/device-message';
import { UserDevice } from '../../core/model/device';
import { HttpErrorObject } from '../../core/model/http-error';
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

/** How long a dongle may take to report the result. */
const timeoutMs = 20_000;

/** A command whose result the user is waiting for. */
interface AwaitedReport {
  command: LockCommand;
  /** The result is only accepted while this is running. */
  operation: Operation;
  /** The cloud has sent the command to the dongle. */
  isForwarded: boolean;
  /** The dongle reported success before the cloud responded. */
  isReported: boolean;
}

/** Reads the error code from a dongle's report, such as "0;103". */
export function toFailureCode(report: unknown): LockFailureCode {
  const code = `ED${String(report).split(';')[1]}`;
  return code in lockFailures ? (code as LockFailureCode) : 'ED200';
}

/** Codes for a lock that did not respond to the dongle. */
const timeoutCodes: LockFailureCode[] = ['ED103', 'ED104'];

/** Operates our own locks remotely, through the cloud and the lock's dongle. */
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
  /** Reports do not name the lock: they are reliable only if the dongle serves no other one. */
  private readonly isDongleShared = computed(() => {
    const isOther = ({ _id, paired_ud }: UserDevice & Pick<LockRecord, 'paired_ud'>) =>
      _id !== this.lock()._id && paired_ud?.wd_id === this.dongle();
    return (
      !this.records.devices.value() || [...this.records.index().devices.values()].some(isOther)
    );
  });
  /** Undefined until the dongle reports its status. */
  readonly isOnline = signal<boolean | undefined>(undefined);
  /** Whether commands go through the dongle; reset when the dongle's status changes. */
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
      else if (isRefusedByCloud(failure)) operation.end({ phase: 'ready' });
      else operation.end(awaited.isReported ? this.toUnclearView() : state.unansweredView());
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
    const operation = this.state.start('connecting');
    const isNearby = await this.confirm({
      head: 'LockLockPage.unableToReachDongle',
      text: 'LockLockPage.unableToReachDongleDesc',
      ok: 'LockLockPage.nearby',
      expires: true,
      command: this.state.describeCommand(locked),
    });
    if (!operation.isCurrent()) return;
    if (isNearby) return void this.bluetoothChannel.operate(locked);
    this.isOnline.set(false);
    operation.end({ phase: 'ready' });
  }

  private onMessage(message: DeviceMessage) {
    const { ev, status } = message;
    const isEvent = typeof ev === 'object';
    const isOnline = Number(status) % 2 === 1;
    // An event without a status does not mean that the dongle is offline.
    if (isOnline !== this.isOnline() && !(isEvent && status === undefined))
      this.setOnline(isOnline);
    const { LOCK_OPERATION } = this.mqtt.getEventConstants();
    // The report is not about commands that the phone sends over Bluetooth.
    if (!isEvent || ev.name !== LOCK_OPERATION || this.bluetoothChannel.isRunning()) return;
    // The report may be about another lock.
    if (this.isDongleShared() && !this.awaited?.operation.isCurrent()) return;
    if (String(ev.val) === '1') this.onSuccess();
    else this.onFailure(ev.val);
  }

  private setOnline(isOnline: boolean) {
    this.isOnline.set(isOnline);
    this.isSelected.set(isOnline);
    // Without the dongle the lock is operated over Bluetooth.
    if (!isOnline) void this.ble.checkBluetoothAvailability().catch(() => undefined);
  }

  /**
   * Reports do not name the command. It is the awaited one only if the dongle had received it, and
   * the phone has been connected to the broker since.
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
    const note = (timeoutCodes.includes(code) || this.isDongleShared()) && mayHaveObeyedNote;
    this.state.start('command').end({ phase: 'failed', failure, ...note });
  }

  /** Undefined if the operation has ended meanwhile. */
  private takeAwaited() {
    const { awaited } = this;
    this.awaited = undefined;
    return awaited?.operation.isCurrent() ? awaited : undefined;
  }
}
