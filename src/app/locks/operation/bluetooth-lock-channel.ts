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

/** By when a run has to be past a stage, from its start. */
const phaseTimeouts = [
  { ms: 10_000, phase: 'connecting', code: 'ET001' },
  { ms: 20_000, phase: 'session', code: 'ET002' },
  { ms: 30_000, phase: 'key', code: 'ET003' },
  { ms: 40_000, phase: 'command', code: 'ET004' },
] as const;

type Step = [stage: OperationPhase, work: (link: string) => Promise<unknown>];

/** What a lock says of its battery, in per cent; 0 when it says nothing. */
export const toBatteryPercent = (reported: unknown) => {
  const level = Number(reported) || 0;
  return level && Math.min(100, Math.max(1, level));
};

/** Operates one of the platform's own locks from nearby. */
@Service({ autoProvided: false })
export class BluetoothLockChannel {
  private readonly ble = inject(BLEService);
  private readonly lock = inject(ShownLock);
  private readonly id = this.lock.record().wd_id;
  private readonly state = inject(LockOperationState);
  private operation: Operation | undefined;
  private phase: OperationPhase = 'connecting';
  /** What the phone calls the lock, once the present run is connected. */
  private connectedMac = '';

  constructor() {
    onAppEvent('_ble_disconnection', ({ mac_id }) => {
      if (mac_id === this.connectedMac) this.fail(this.ble.failure('E303'), true);
    });
    inject(DestroyRef).onDestroy(this.disconnect);
  }

  isRunning = () => !!this.operation?.isCurrent();

  /** The lock serves one at a time: other phones and its dongle wait for that. */
  readonly disconnect = () => void this.ble.release();

  operate(locked: boolean) {
    const { ble, id, state } = this;
    let battery = 0;
    const openSession = async (link: string) => {
      const session = await ble.establishSession2(link, id, false);
      // The lock has ended it already.
      if (!session) throw ble.failure('EA001');
      battery = toBatteryPercent(session.bt);
    };
    return this.runSteps(
      [
        ['key', openSession],
        ['command', (link) => ble.operateLock(locked, link)],
      ],
      // Once its link is gone, nothing that it was told can come later.
      () => ({ ...state.confirmCommand(state.addCommand(locked)), battery }),
    );
  }

  /** `settings` is the JSON text of what the lock shall do from now on. */
  configure(settings: string) {
    const { ble, id } = this;
    return this.runSteps(
      [
        ['session', (link) => ble.establishSession(link, id)],
        ['key', (link) => ble.exchangeKeys(link, id)],
        ['command', (link) => ble.sendConfig(settings, link)],
      ],
      () => ({ phase: 'configured' }),
    );
  }

  /** Nothing more is sent to the lock once the run has ended, or another one has begun. */
  private async runSteps(steps: Step[], createResult: () => LockView) {
    let operation = this.begin();
    try {
      await this.ble.requireBluetooth();
      if (!operation.isCurrent()) return;
      // Only now the lock's time runs: the user's, who switches Bluetooth on, is his own.
      operation = this.begin();
      for (const { ms, phase, code } of phaseTimeouts)
        operation.after(
          ms,
          () => this.phase === phase && this.fail(this.state.failure(code), true),
        );
      const { mac_id } = await this.ble.establishConnection(this.lock.bluetoothAddress);
      for (const [stage, work] of steps) {
        if (!operation.isCurrent()) return;
        this.connectedMac = mac_id;
        this.phase = stage;
        operation.show({ phase: stage });
        await work(mac_id);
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
    // Of the cloud's failures the user knows already.
    if (failure.api_failed) this.end({ phase: 'ready' });
    else this.end({ phase: 'failed', failure, ...(mayHaveObeyed && mayHaveObeyedNote) });
  }
}
