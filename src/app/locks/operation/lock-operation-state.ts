import { inject, Service, signal } from '@angular/core';
import { AppConstants } from '../../core/brand/app-constants';
import { Say } from '../../core/dialogs/say.service';
import { LockErrorRecord } from '../../core/model/lock';
import { TimedAttempt, timedAttempts } from '../../core/pages/timed-attempt';
import { onAppEvent } from '../../core/pages/on-app-event';
import { ShownLock } from '../frame/shown-lock';
import { LockCommand, PendingLockCommands } from './pending-lock-commands';
import { LockErrorCode, lockErrorTexts } from './lock-error-texts';

/** Progress of an operation. */
export type OperationPhase = 'connecting' | 'session' | 'key' | 'command';

export interface FailedView {
  phase: 'failed';
  failure: LockErrorRecord;
  /** Translation keys of further notes. */
  notes?: readonly string[];
  /** Offers to repeat the command over Bluetooth. */
  bluetoothRetry?: { locked: boolean } | undefined;
  /** Offers to open the setting for remote unlocking. */
  offersRemoteUnlock?: boolean;
  /** The cloud has not answered: only the lock itself knows whether it has obeyed. */
  isResultUnknown?: true;
}

export interface OperatedView {
  phase: 'operated';
  /** Undefined if the lock's state is unknown. */
  locked: boolean | undefined;
  /** It may have been another lock of the same dongle. */
  isUnknownLock?: true;
  battery?: number;
  notes?: readonly string[];
}

export type LockView =
  { phase: 'ready' | 'configured' | OperationPhase } | OperatedView | FailedView;

/** An operation updates the view until it ends or another one starts. */
export interface Operation extends Pick<TimedAttempt, 'after' | 'isCurrent' | 'ifCurrent'> {
  show(view: LockView): void;
  end(view: LockView): void;
}

const { NONE, TongTong } = AppConstants.THIRD_PARTY_DEVICE_TYPES;
const kinds: Partial<Record<number, 'own' | 'third-party'>> = {
  [NONE]: 'own',
  [TongTong]: 'third-party',
};

/** How long a result is shown: keys and other phones operate the lock, too. */
const outcomeMaxAgeMs = 60_000;

/** State of the last operation on the lock, over any channel. */
@Service({ autoProvided: false })
export class LockOperationState {
  private readonly commands = inject(PendingLockCommands);
  private readonly say = inject(Say);
  private readonly startAttempt = timedAttempts();
  private readonly shownLock = inject(ShownLock);
  private readonly lock = this.shownLock.record();
  /** Undefined for locks of unsupported vendors. */
  readonly kind = kinds[this.lock.device_info?.third_party_device_type || 0];
  readonly view = signal<LockView>({ phase: 'ready' });

  constructor() {
    onAppEvent('__resumed', this.clearOutcome);
  }

  /** Ends the previous operation. */
  start(phase: OperationPhase): Operation {
    const attempt = this.startAttempt();
    const show = attempt.ifCurrent((view: LockView) => this.view.set(view));
    show({ phase });
    return {
      ...attempt,
      show,
      end: attempt.ifCurrent((view: LockView) => {
        show(view);
        this.startAttempt().after(outcomeMaxAgeMs, () => {
          this.clearOutcome();
          this.dropBluetoothRetry();
        });
      }),
    };
  }

  /** A running operation continues, and reappears with its next phase. */
  goBack = () => this.view.set({ phase: 'ready' });

  /** The command is pending until it is confirmed or removed. */
  addCommand = (locked: boolean) => this.commands.add(this.lock._id, locked);
  removeCommand = (command: LockCommand) => this.commands.remove(this.lock._id, command);

  /** What a command does, such as "Unlock Back Door". */
  describeCommand = (locked: boolean) =>
    this.say.translate(locked ? 'LockLockPage.lockDoor' : 'LockLockPage.unlockDoor', {
      name: this.shownLock.name(),
    });

  /** Returns the view for a command that the lock has carried out. */
  confirmCommand(command: LockCommand): OperatedView {
    this.commands.confirm(this.lock._id, command);
    const { locked } = command;
    if (command.hasSlept()) return operatedLongAgo;
    return this.mayStillChange(locked)
      ? { ...operatedUnknown, notes: [mayFollowNote] }
      : { phase: 'operated', locked };
  }

  /** Returns the view for a state reported by the lock itself. */
  toReportedView(locked: boolean | undefined, hasSlept: boolean): OperatedView {
    if (hasSlept) return operatedLongAgo;
    if (locked === undefined) return { ...operatedUnknown, notes: ['LockLockPage.stateUnknown'] };
    const mayFollow = this.mayStillChange(locked);
    return { phase: 'operated', locked, ...(mayFollow && { notes: [mayFollowNote] }) };
  }

  /** Returns the view for a command that the cloud has not answered. */
  unansweredView = (): FailedView => ({
    phase: 'failed',
    failure: this.failure('ETC001'),
    isResultUnknown: true,
  });

  failure(code: LockErrorCode): LockErrorRecord {
    const [head, message] = lockErrorTexts[code];
    return { head: this.say.translate(head), message: this.say.translate(message), code };
  }

  private mayStillChange = (locked: boolean) => this.commands.mayStillChange(this.lock._id, locked);

  /** By then the user may have forgotten whether it would lock or unlock the door. */
  private dropBluetoothRetry = () =>
    this.view.update((view) =>
      view.phase === 'failed' ? { ...view, bluetoothRetry: undefined } : view,
    );

  private clearOutcome = () => {
    if (this.view().phase === 'operated') this.goBack();
  };
}

const mayFollowNote = 'LockLockPage.mayFollow';

/** The lock was operated, but its state is unknown. */
export const operatedUnknown: OperatedView = { phase: 'operated', locked: undefined };

/** The phone has slept since: somebody may have opened or closed the door. */
const operatedLongAgo: OperatedView = { ...operatedUnknown, notes: ['LockLockPage.longAgo'] };

/** It may have been another lock. */
export const oneOfSeveralOperated: OperatedView = { ...operatedUnknown, isUnknownLock: true };

/** The lock may have carried out a command before the connection was lost. */
export const mayHaveObeyedNote = { notes: ['LockLockPage.actionMightBeHappened'] };
