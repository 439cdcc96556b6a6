import { DestroyRef, inject, Service } from '@angular/core';
import { BLEService } from '../../core/locks/ble.service';
import { LockErrorRecord } from '../../core/model/lock';
import { onAppEvent } from '../../core/pages/on-app-event';
import { LockView, LockState, Operation, Stage, unsure } from './lock-state';
import { ShownLock } from '../frame/shown-lock';

/** By when a run has to be past a stage, from its start. */
const limits = [
  { ms: 10_000, stage: 'connecting', code: 'ET001' },
  { ms: 20_000, stage: 'session', code: 'ET002' },
  { ms: 30_000, stage: 'key', code: 'ET003' },
  { ms: 40_000, stage: 'command', code: 'ET004' },
] as const;

type Step = [stage: Stage, work: (link: string) => Promise<unknown>];

/** What a lock says of its battery, in per cent; 0 when it says nothing. */
export const batteryOf = (told: unknown) => {
  const level = Number(told) || 0;
  return level && Math.min(100, Math.max(1, level));
};

/** Operates one of the platform's own locks from nearby. */
@Service({ autoProvided: false })
export class BluetoothRoad {
  private readonly ble = inject(BLEService);
  private readonly lock = inject(ShownLock);
  private readonly id = this.lock.record().wd_id;
  private readonly state = inject(LockState);
  private run: Operation | undefined;
  private stage: Stage = 'connecting';
  /** What the phone calls the lock, once the present run is connected. */
  private link = '';

  constructor() {
    onAppEvent('_ble_disconnection', ({ mac_id }) => {
      if (mac_id === this.link) this.fail(this.ble.failure('E303'), true);
    });
    inject(DestroyRef).onDestroy(this.letGo);
  }

  isUnderWay = () => !!this.run?.isCurrent();

  /** The lock serves one at a time: other phones and its dongle wait for that. */
  readonly letGo = () => void this.ble.release();

  operate(locked: boolean) {
    const { ble, id, state } = this;
    let battery = 0;
    const open = async (link: string) => {
      const session = await ble.establishSession2(link, id, false);
      // The lock has ended it already.
      if (!session) throw ble.failure('EA001');
      battery = batteryOf(session.bt);
    };
    return this.go(
      [
        ['key', open],
        ['command', (link) => ble.operateLock(locked, link)],
      ],
      // Once its link is gone, nothing that it was told can come later.
      () => ({ ...state.obeyed(state.order(locked)), battery }),
    );
  }

  /** `settings` is the JSON text of what the lock shall do from now on. */
  configure(settings: string) {
    const { ble, id } = this;
    return this.go(
      [
        ['session', (link) => ble.establishSession(link, id)],
        ['key', (link) => ble.exchangeKeys(link, id)],
        ['command', (link) => ble.sendConfig(settings, link)],
      ],
      () => ({ at: 'configured' }),
    );
  }

  /** Nothing more is sent to the lock once the run has ended, or another one has begun. */
  private async go(steps: Step[], done: () => LockView) {
    let run = this.begin();
    try {
      await this.ble.requireBluetooth();
      if (!run.isCurrent()) return;
      // Only now the lock's time runs: the user's, who switches Bluetooth on, is his own.
      run = this.begin();
      for (const { ms, stage, code } of limits)
        run.after(ms, () => this.stage === stage && this.fail(this.state.failure(code), true));
      const { mac_id } = await this.ble.establishConnection(this.lock.bluetoothAddress);
      for (const [stage, work] of steps) {
        if (!run.isCurrent()) return;
        this.link = mac_id;
        this.stage = stage;
        run.show({ at: stage });
        await work(mac_id);
      }
      if (run.isCurrent()) this.end(done());
    } catch (failure) {
      if (run.isCurrent()) this.fail(failure as LockErrorRecord);
    }
  }

  private begin() {
    this.stage = 'connecting';
    this.link = '';
    return (this.run = this.state.begin('connecting'));
  }

  private end(view: LockView) {
    this.run?.end(view);
    this.letGo();
  }

  private fail(failure: LockErrorRecord, isCutOff = false) {
    const isUnsure = isCutOff && this.stage === 'command';
    // Of the cloud's failures the user knows already.
    if (failure.api_failed) this.end({ at: 'ready' });
    else this.end({ at: 'failed', failure, ...(isUnsure && unsure) });
  }
}
