import { computed, inject, Service, signal } from '@angular/core';
import { BLEService } from '../../core/locks/ble.service';
import { LockFinder, LockAccessProblem } from '../../core/locks/lock-finder';
import { TT_API_INTENTS } from '../../core/locks/lock-intents';
import { HttpErrorObject } from '../../core/model/http-error';
import { DataService } from '../../core/rest/data.service';
import { LockPlatform } from '../../platform/lock-platform/lock-platform';
import { PendingCredentials } from '../credentials/pending-credentials';
import { AccessArgs } from '../frame/lock-contact';
import { isRefusedByCloud } from '../frame/lock-moment';
import { ShownLock } from '../frame/shown-lock';
import { withTimeout, isLockRefusal } from '../frame/lock-answers';
import { wasLocked } from '../settings/lock-log';
import { LockFailure, LockState, unsure } from './lock-state';
import { OutsideBattery } from './outside-battery';

/** The outside platform's code for a lock that does not open for gateways. */
const REMOTE_UNLOCK_ERROR = -4043;
/** How long the lock may take to obey the phone. */
const timeoutMs = 30_000;

const noAccess = {
  phone: 'ETTO105',
  bluetooth: 'ETTO102',
  internet: 'ETTO101',
  none: 'ETTO104',
  missing: 'ETTO104',
} as const satisfies Record<LockAccessProblem, string>;

/** Operates a lock of the outside platform: through a gateway of the home, or from nearby. */
@Service({ autoProvided: false })
export class OutsideRoad {
  private readonly battery = inject(OutsideBattery);
  private readonly ble = inject(BLEService);
  private readonly ds = inject(DataService);
  private readonly finder = inject(LockFinder);
  private readonly lock = inject(ShownLock);
  private readonly state = inject(LockState);
  private readonly pending = inject(PendingCredentials);

  readonly hasGateway = this.lock.hasGateway;
  /** Whether the phone itself can reach such locks. */
  readonly hasBluetooth = inject(LockPlatform).isAvailable;
  /** The user's choice, although there is a gateway. */
  readonly prefersBluetooth = signal(false);
  readonly usesGateway = computed(() => this.hasGateway() && !this.prefersBluetooth());

  /** A lock does one thing at a time: until it is free, it is told nothing. */
  private isFree: Promise<unknown> = Promise.resolve();

  open() {
    this.isFree = this.battery.open().then(() => this.pending.resolvePending());
  }

  throughGateway(locked: boolean) {
    const { state } = this;
    const order = state.order(locked);
    const request = state.begin('command');
    const { GATEWAY_LOCK, GATEWAY_UNLOCK } = TT_API_INTENTS;
    this.ds.postTongGatewayApi(
      this.about(locked ? GATEWAY_LOCK : GATEWAY_UNLOCK),
      () => request.end(state.obeyed(order)),
      (failure) => {
        if (isRefusedByCloud(failure)) state.withdraw(order);
        request.end(this.refusal(locked, failure));
      },
      false,
      true,
    );
  }

  async fromNearby(locked: boolean) {
    const { state } = this;
    const access = await this.reach();
    if (!access) return;
    const order = state.order(locked);
    const run = state.begin('command');
    // What the lock says later is shown all the same.
    const late: LockFailure = { at: 'failed', failure: state.failure('ET004'), ...unsure };
    run.after(timeoutMs, () => run.show(late));
    try {
      await this.ble.tongTongOperateLock(locked, ...access);
    } catch (error) {
      // Whether or not it has obeyed, it will not do so later.
      state.withdraw(order);
      return run.end(this.failed(error));
    }
    run.end(state.obeyed(order));
    const action = `${locked ? 'locked' : 'unlocked'} using bluetooth`;
    const ignore = () => undefined;
    this.ds.postTongGatewayApi(
      { ...this.about(TT_API_INTENTS.GATEWAY_BLE), action },
      ignore,
      ignore,
    );
  }

  /** Has the lock itself say what it did last. */
  async askLock() {
    const access = await this.reach();
    if (!access) return;
    const question = this.state.begin('command');
    try {
      const logs = await withTimeout(this.ble.tongTongLockOperations(...access));
      question.end(this.state.seen(wasLocked(logs)));
    } catch (error) {
      question.end({ ...this.failed(error), notes: [] });
    }
  }

  /** What the lock is reached with from nearby; nothing when it is not, as the screen shows then. */
  private async reach(): Promise<AccessArgs | undefined> {
    const { ble, finder, state } = this;
    const question = state.begin('connecting');
    const isOn = await ble.checkBluetoothAvailability().then(
      () => true,
      () => false,
    );
    if (!question.isCurrent()) return undefined;
    const search = state.begin('connecting');
    const fail = (why: LockAccessProblem) =>
      search.end({ at: 'failed', failure: state.failure(noAccess[why]) });
    // Whoever has waited that long in vain does not expect that the door still opens.
    search.after(timeoutMs, () => fail('internet'));
    const manner = { quiet: false, needsBluetooth: false };
    const access = isOn ? await finder.find(this.lock.record().wd_id, manner) : 'bluetooth';
    await Promise.all([this.battery.wasRead, this.isFree]);
    if (!search.isCurrent()) return undefined;
    if (typeof access !== 'string') return [access.lockData, access.lockMac];
    fail(access);
    return undefined;
  }

  private failed(error: unknown): LockFailure {
    const { message: word } = error as Error;
    const { code, ...texts } = this.state.failure('ETTO103');
    const failure = { ...texts, code: word ? `${code} - ${word}` : code };
    return { at: 'failed', failure, ...(!isLockRefusal(error) && unsure) };
  }

  private about = (intent: number) => ({
    intent,
    home_id: this.lock.homeId,
    UDid: this.lock.record()._id,
  });

  private refusal(locked: boolean, refused?: HttpErrorObject): LockFailure {
    const { code } = Object(refused?.error) as { code?: unknown };
    const isOff = Number(code) === REMOTE_UNLOCK_ERROR;
    const failure = this.state.failure(isOff ? 'ETGO102' : 'ETGO101');
    if (locked) failure.code = 'ETGO101';
    const notes = [
      ...(locked || isOff ? [] : ['LockLockPage.noteRemoteUnlock']),
      ...(isRefusedByCloud(refused) ? [] : unsure.notes),
    ];
    return this.hasBluetooth
      ? { at: 'failed', failure, nearby: { locked }, offersSettings: !locked, notes }
      : { at: 'failed', failure, notes: [...notes, 'NoPlugin.locks'] };
  }
}
