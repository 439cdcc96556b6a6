import { inject, Service, signal } from '@angular/core';
import { AppConstants } from '../../core/brand/app-constants';
import { Say } from '../../core/dialogs/say.service';
import { LockErrorRecord } from '../../core/model/lock';
import { TimedAttempt, timedAttempts } from '../../core/pages/timed-attempt';
import { onAppEvent } from '../../core/pages/on-app-event';
import { ShownLock } from '../frame/shown-lock';
import { LockCommand, PendingLockCommands } from './pending-lock-commands';
import { LockErrorCode, lockErrorTexts } from './lock-error-texts';

/** How far an operation is. */
export type OperationPhase = 'connecting' | 'session' | 'key' | 'command';

export interface FailedView {
  phase: 'failed';
  failure: LockErrorRecord;
  /** Further sentences, by their keys. */
  notes?: readonly string[];
  /** What Bluetooth can do in place of the gateway. */
  bluetoothRetry?: { locked: boolean };
  /** The lock's settings may say why. */
  offersRemoteUnlock?: boolean;
}

export interface OperatedView {
  phase: 'operated';
  /** Undefined when nobody here knows what the lock did last. */
  locked: boolean | undefined;
  /** It may have been another lock. */
  isUnknownLock?: true;
  battery?: number;
  notes?: readonly string[];
}

export type LockView =
  { phase: 'ready' | 'configured' | OperationPhase } | OperatedView | FailedView;

/** What an operation shows counts until it has ended, or another one has begun. */
export interface Operation extends Pick<TimedAttempt, 'after' | 'isCurrent' | 'ifCurrent'> {
  show(view: LockView): void;
  end(view: LockView): void;
}

const { NONE, TongTong } = AppConstants.THIRD_PARTY_DEVICE_TYPES;
const kinds: Partial<Record<number, 'own' | 'outside'>> = { [NONE]: 'own', [TongTong]: 'outside' };

/** How long what the lock has done passes for what it is: keys, people and other phones turn it, too. */
const outcomeMaxAgeMs = 60_000;

/** How the last operation on the lock stands, by whichever road. */
@Service({ autoProvided: false })
export class LockOperationState {
  private readonly commands = inject(PendingLockCommands);
  private readonly say = inject(Say);
  private readonly startAttempt = timedAttempts();
  private readonly lock = inject(ShownLock).record();
  /** Whose lock it is: the platform's own, or the outside platform's; nobody here knows other ones. */
  readonly kind = kinds[this.lock.device_info?.third_party_device_type || 0];
  readonly view = signal<LockView>({ phase: 'ready' });

  constructor() {
    onAppEvent('__resumed', this.clearOutcome);
  }

  /** Ends the operation before. */
  start(phase: OperationPhase): Operation {
    const attempt = this.startAttempt();
    const show = attempt.ifCurrent((view: LockView) => this.view.set(view));
    show({ phase });
    return {
      ...attempt,
      show,
      end: attempt.ifCurrent((view: LockView) => {
        show(view);
        this.startAttempt().after(outcomeMaxAgeMs, this.clearOutcome);
      }),
    };
  }

  /** An operation under way goes on, and is seen again with its next step. */
  goBack = () => this.view.set({ phase: 'ready' });

  /** The lock is told so from now on, and may do it until it has `obeyed` or the order is withdrawn. */
  addCommand = (locked: boolean) => this.commands.add(this.lock._id, locked);
  removeCommand = (command: LockCommand) => this.commands.remove(this.lock._id, command);

  /** What to show when the lock has done as it was told. */
  confirmCommand(command: LockCommand): OperatedView {
    this.commands.confirm(this.lock._id, command);
    const { locked } = command;
    return this.mayStillChange(locked)
      ? { ...operatedUnknown, notes: [mayFollowNote] }
      : { phase: 'operated', locked };
  }

  /** What to show when the lock itself has said how it is. */
  toReportedView = (locked: boolean | undefined): OperatedView => ({
    phase: 'operated',
    locked,
    ...(locked !== undefined && this.mayStillChange(locked) && { notes: [mayFollowNote] }),
  });

  failure(code: LockErrorCode): LockErrorRecord {
    const [head, message] = lockErrorTexts[code];
    return { head: this.say.translate(head), message: this.say.translate(message), code };
  }

  private mayStillChange = (locked: boolean) => this.commands.mayStillChange(this.lock._id, locked);

  private clearOutcome = () => {
    if (this.view().phase === 'operated') this.goBack();
  };
}

const mayFollowNote = 'LockLockPage.mayFollow';

/** Somebody has operated the lock; which way is not known here. */
export const operatedUnknown: OperatedView = { phase: 'operated', locked: undefined };

/** The same of one of several locks, and nobody knows which. */
export const oneOfSeveralOperated: OperatedView = { ...operatedUnknown, isUnknownLock: true };

/** A command was on its way: nobody knows whether the lock obeyed. */
export const mayHaveObeyedNote = { notes: ['LockLockPage.actionMightBeHappened'] };
