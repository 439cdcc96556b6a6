import { DestroyRef, inject, Service } from '@angular/core';
import { BLEService } from '../../core/locks/ble.service';
import { LockErrorRecord } from '../../core/model/lock';
import { onAppEvent } from '../../core/pages/on-app-event';
import {
  LockView,
  LockOperationState,
  Operation,
  OperationPhase,
  mayHaveObeyedNote,
} from './lock-operation-state';
import { ShownLock } from '../frame/shown-lock';

/** Deadlines from the start of an operation, by phase. */
const phaseTimeouts = [
  { ms: 10_000, phase: 'connecting', code: 'ET001' },
  { ms: 20_000, phase: 'session', code: 'ET002' },
  { ms: 30_000, phase: 'key', code: 'ET003' },
  { ms: 40_000, phase: 'command', code: 'ET004' },
] as const;

type Step = [phase: OperationPhase, run: (mac: string) => Promise<unknown>];

/** Battery level in percent; 0 if the lock does not report one. */
export const toBatteryPercent = (reported: unknown) => {
  const level = Number(reported) || 0;
  return level && Math.min(100, Math.max(1, level));
};

/** Operates our own locks over Bluetooth. */
@Service({ autoProvided: false })
export class BluetoothLockChannel {
  private readonly ble = inject(BLEService);
  private readonly lock = inject(ShownLock);
  private readonly id = this.lock.record().wd_id;
  private readonly state = inject(LockOperationState);
  private operation: Operation | undefined;
  private phase: OperationPhase = 'connecting';
  /** The phone's id for the lock while connected. */
  private connectedMac = '';

  constructor() {
    onAppEvent('_ble_disconnection', ({ mac_id }) => {
      if (mac_id === this.connectedMac) this.fail(this.ble.failure('E303'), true);
    });
    inject(DestroyRef).onDestroy(this.disconnect);
  }

  isRunning = () => !!this.operation?.isCurrent();

  /** Locks accept one connection at a time: this frees it for other phones and the dongle. */
  readonly disconnect = () => void this.ble.release();

  operate(locked: boolean) {
    const { ble, id, state } = this;
    let battery = 0;
    const openSession = async (mac: string) => {
      const session = await ble.establishSession2(mac, id, false);
      // The lock has already ended the session.
      if (!session) throw ble.failure('EA001');
      battery = toBatteryPercent(session.bt);
    };
    return this.runSteps(
      state.describeCommand(locked),
      [
        ['key', openSession],
        ['command', (mac) => ble.operateLock(locked, mac)],
      ],
      // Added only now: a command cannot take effect after the connection has ended.
      () => ({ ...state.confirmCommand(state.addCommand(locked)), battery }),
    );
  }

  /** `settings` is a JSON object, and `name` says what it does, in the user's language. */
  configure(settings: string, name: string) {
    const { ble, id } = this;
    return this.runSteps(
      name,
      [
        ['session', (mac) => ble.establishSession(mac, id)],
        ['key', (mac) => ble.exchangeKeys(mac, id)],
        ['command', (mac) => ble.sendConfig(settings, mac)],
      ],
      () => ({ phase: 'configured' }),
    );
  }

  /** Sends nothing more once the operation has ended or another one has started. */
  private async runSteps(name: string, steps: Step[], createResult: () => LockView) {
    let operation = this.begin();
    try {
      await this.ble.requireBluetooth(name);
      if (!operation.isCurrent()) return;
      // The deadlines start only now: users may need time to enable Bluetooth.
      operation = this.begin();
      for (const { ms, phase, code } of phaseTimeouts)
        operation.after(
          ms,
          () => this.phase === phase && this.fail(this.state.failure(code), true),
        );
      const { mac_id } = await this.ble.establishConnection(this.lock.bluetoothAddress);
      for (const [phase, run] of steps) {
        if (!operation.isCurrent()) return;
        this.connectedMac = mac_id;
        this.phase = phase;
        operation.show({ phase });
        await run(mac_id);
      }
      if (operation.isCurrent()) this.end(createResult());
    } catch (failure) {
      if (operation.isCurrent()) this.fail(failure as LockErrorRecord);
    }
  }

  private begin() {
    this.phase = 'connecting';
    this.connectedMac = '';
    return (this.operation = this.state.start('connecting'));
  }

  private end(view: LockView) {
    this.operation?.end(view);
    this.disconnect();
  }

  private fail(failure: LockErrorRecord, isDisconnected = false) {
    const mayHaveObeyed = isDisconnected && this.phase === 'command';
    // The user has already been told about failures of the cloud.
    if (failure.api_failed) this.end({ phase: 'ready' });
    else this.end({ phase: 'failed', failure, ...(mayHaveObeyed && mayHaveObeyedNote) });
  }
}
