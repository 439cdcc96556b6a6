import { inject, Service, signal } from '@angular/core';
import { AppConstants } from '../../core/brand/app-constants';
import { Say } from '../../core/dialogs/say.service';
import { HttpErrorObject } from '../../core/model/http-error';
import { LockErrorRecord } from '../../core/model/lock';
import { TimedAttempt, timedAttempts } from '../../core/pages/timed-attempt';
import { LockFault, lockScreenFaults } from './lock-screen-faults';
import { OPENED_LOCK } from '../frame/opened-lock';

/** How far an operation is. */
export type Stage = 'connecting' | 'session' | 'key' | 'command';

export interface LockFailure {
  at: 'failed';
  failure: LockErrorRecord;
  /** A further sentence, by its key. */
  note?: string;
  /** What Bluetooth can do in place of the gateway. */
  nearby?: { locked: boolean };
  /** The lock's settings may say why. */
  offersSettings?: boolean;
}

export type LockView =
  | { at: 'ready' | 'configured' | Stage }
  /** The lock obeyed. Nobody here knows what it did when another phone had told it. */
  | { at: 'operated'; locked: boolean | undefined; battery?: number }
  | LockFailure;

/** What an operation shows counts until it has ended, or another one has begun. */
export interface Operation extends Pick<TimedAttempt, 'after' | 'isCurrent' | 'only'> {
  show(view: LockView): void;
  end(view: LockView): void;
}

const { NONE, TongTong } = AppConstants.THIRD_PARTY_DEVICE_TYPES;
const kinds: Partial<Record<number, 'own' | 'platform'>> = {
  [NONE]: 'own',
  [TongTong]: 'platform',
};

/** How the last operation on the lock stands, by whichever road. */
@Service({ autoProvided: false })
export class LockState {
  private readonly say = inject(Say);
  private readonly start = timedAttempts();
  private readonly thirdParty = inject(OPENED_LOCK).lock_obj.device_info?.third_party_device_type;
  /** Whose lock it is: the platform's own, or the outside platform's; nobody here knows other ones. */
  readonly kind = kinds[this.thirdParty || 0];
  readonly view = signal<LockView>({ at: 'ready' });

  /** Ends the operation before. */
  begin(at: Stage): Operation {
    const attempt = this.start();
    const show = attempt.only((view: LockView) => this.view.set(view));
    show({ at });
    return {
      ...attempt,
      show,
      end(view) {
        show(view);
        attempt.end();
      },
    };
  }

  /** An operation under way goes on, and is seen again with its next step. */
  goBack = () => this.view.set({ at: 'ready' });

  failure(code: LockFault): LockErrorRecord {
    const [head, message] = lockScreenFaults[code];
    return { head: this.say.text(head), message: this.say.text(message), code };
  }
}

/** A command was on its way: nobody knows whether the lock obeyed. */
export const unsure = { note: 'LockLockPage.actionMightBeHappened' };

/** Whether the cloud has turned an order down. One that does not answer, or breaks down, may have passed it on. */
export const isRefused = (failure?: HttpErrorObject) => {
  const status = failure?.status ?? 0;
  return status >= 400 && status < 500;
};
