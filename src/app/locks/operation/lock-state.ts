import { inject, Service, signal } from '@angular/core';
import { AppConstants } from '../../core/brand/app-constants';
import { Say } from '../../core/dialogs/say.service';
import { LockErrorRecord } from '../../core/model/lock';
import { TimedAttempt, timedAttempts } from '../../core/pages/timed-attempt';
import { onAppEvent } from '../../core/pages/on-app-event';
import { ShownLock } from '../frame/shown-lock';
import { LockOrder, LockOrders } from './lock-orders';
import { LockFault, lockScreenFaults } from './lock-screen-faults';

/** How far an operation is. */
export type Stage = 'connecting' | 'session' | 'key' | 'command';

export interface LockFailure {
  at: 'failed';
  failure: LockErrorRecord;
  /** Further sentences, by their keys. */
  notes?: readonly string[];
  /** What Bluetooth can do in place of the gateway. */
  nearby?: { locked: boolean };
  /** The lock's settings may say why. */
  offersSettings?: boolean;
}

export interface Operated {
  at: 'operated';
  /** Undefined when nobody here knows what the lock did last. */
  locked: boolean | undefined;
  /** It may have been another lock. */
  isAnyLock?: true;
  battery?: number;
  notes?: readonly string[];
}

export type LockView = { at: 'ready' | 'configured' | Stage } | Operated | LockFailure;

/** What an operation shows counts until it has ended, or another one has begun. */
export interface Operation extends Pick<TimedAttempt, 'after' | 'isCurrent' | 'only'> {
  show(view: LockView): void;
  end(view: LockView): void;
}

const { NONE, TongTong } = AppConstants.THIRD_PARTY_DEVICE_TYPES;
const kinds: Partial<Record<number, 'own' | 'outside'>> = { [NONE]: 'own', [TongTong]: 'outside' };

/** How long what the lock has done passes for what it is: keys, people and other phones turn it, too. */
const freshMs = 60_000;

/** How the last operation on the lock stands, by whichever road. */
@Service({ autoProvided: false })
export class LockState {
  private readonly orders = inject(LockOrders);
  private readonly say = inject(Say);
  private readonly start = timedAttempts();
  private readonly lock = inject(ShownLock).record();
  /** Whose lock it is: the platform's own, or the outside platform's; nobody here knows other ones. */
  readonly kind = kinds[this.lock.device_info?.third_party_device_type || 0];
  readonly view = signal<LockView>({ at: 'ready' });

  constructor() {
    onAppEvent('__resumed', this.forgetOutcome);
  }

  /** Ends the operation before. */
  begin(at: Stage): Operation {
    const attempt = this.start();
    const show = attempt.ifCurrent((view: LockView) => this.view.set(view));
    show({ at });
    return {
      ...attempt,
      show,
      end: attempt.ifCurrent((view: LockView) => {
        show(view);
        this.start().after(freshMs, this.forgetOutcome);
      }),
    };
  }

  /** An operation under way goes on, and is seen again with its next step. */
  goBack = () => this.view.set({ at: 'ready' });

  /** The lock is told so from now on, and may do it until it has `obeyed` or the order is withdrawn. */
  order = (locked: boolean) => this.orders.send(this.lock._id, locked);
  withdraw = (order: LockOrder) => this.orders.withdraw(this.lock._id, order);

  /** What to show when the lock has done as it was told. */
  obeyed(order: LockOrder): Operated {
    this.orders.settle(this.lock._id, order);
    const { locked } = order;
    return this.isInDoubt(locked)
      ? { ...operated, notes: [mayFollow] }
      : { at: 'operated', locked };
  }

  /** What to show when the lock itself has said how it is. */
  seen = (locked: boolean | undefined): Operated => ({
    at: 'operated',
    locked,
    ...(locked !== undefined && this.isInDoubt(locked) && { notes: [mayFollow] }),
  });

  failure(code: LockFault): LockErrorRecord {
    const [head, message] = lockScreenFaults[code];
    return { head: this.say.text(head), message: this.say.text(message), code };
  }

  private isInDoubt = (locked: boolean) => this.orders.isInDoubt(this.lock._id, locked);

  private forgetOutcome = () => {
    if (this.view().at === 'operated') this.goBack();
  };
}

const mayFollow = 'LockLockPage.mayFollow';

/** Somebody has operated the lock; which way is not known here. */
export const operated: Operated = { at: 'operated', locked: undefined };

/** The same of one of several locks, and nobody knows which. */
export const oneOperated: Operated = { ...operated, isAnyLock: true };

/** A command was on its way: nobody knows whether the lock obeyed. */
export const unsure = { notes: ['LockLockPage.actionMightBeHappened'] };
