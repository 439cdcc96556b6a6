import { DestroyRef, inject, signal } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { LockAccessData } from '../../core/locks/lock-access';
import { LockFinder } from '../../core/locks/lock-finder';
import { HttpErrorObject } from '../../core/model/http-error';
import { LockErrorRecord } from '../../core/model/lock';
import { timedAttempts } from '../../core/pages/timed-attempt';
import { DataService } from '../../core/rest/data.service';
import { SessionService } from '../../core/rest/session.service';
import { accessCheck } from '../frame/access-check';
import {
  cloudErrorMessage,
  failedStateFactory,
  isRefusedByCloud,
  LockActionState,
} from '../frame/lock-action-state';
import { ShownLock } from '../frame/shown-lock';
import { isLockRefusal, lockTimeoutMs } from '../frame/lock-timeout';
import { CredentialKind } from './credential';
import { credentialsChangeNotifier } from './credentials-change-notifier';
import {
  EnrolledCredential,
  PendingCredentials,
  StartedEnrolment,
  TrackedCredential,
} from './pending-credentials';

type BusyState = Extract<LockActionState, { phase: 'busy' }>;
export const busyState = (text: string, showsDrawing = false): BusyState => ({
  phase: 'busy',
  text,
  showsDrawing,
});

/** How to add a credential to a lock, and the states that the screen shows meanwhile. */
interface EnrolmentSteps {
  /** While searching for the lock. */
  searching: BusyState;
  /** While the lock is processing. */
  processing?: BusyState;
  /** While the lock waits for the user. */
  prompting?: BusyState;
  /** While saving to the cloud. */
  saving: BusyState;
  doneText: string;
  /**
   * Adds it to the lock and resolves to its number. Calls `onPrompt` each time the lock waits for
   * the user.
   */
  enrol(lock: LockAccessData, onPrompt: () => void): Promise<string>;
  /** Whether the lock has it, asked after a lost connection; undefined if unknown. */
  checkOnLock?(lock: LockAccessData): Promise<boolean | undefined>;
  /** The cloud request that adds it to the list. */
  toAddRequest(number: string): AddRequest;
}

interface AddRequest {
  intent: number;
  [field: string]: unknown;
}

/**
 * Adds credentials to a lock, then to the cloud's list. If the cloud refuses, they are deleted from
 * the lock again, even after the screen has closed.
 */
export function enrolment() {
  const ds = inject(DataService);
  const finder = inject(LockFinder);
  const { homeId: home_id, record: lock } = inject(ShownLock);
  const say = inject(Say);
  const destroyRef = inject(DestroyRef);
  const notifyIfClosed = credentialsChangeNotifier();
  const pending = inject(PendingCredentials);
  const checkAccess = accessCheck();
  const toFailedState = failedStateFactory('ETTFP');
  const startAttempt = timedAttempts();
  const state = signal<LockActionState>({ phase: 'form' });
  /** A credential that may be on the lock, while the user can still retry. */
  let undecided: TrackedCredential | undefined;

  const hasSessionEnded = inject(SessionService).watchForChange();
  /** For users who have left the screen, but not for the next user of this phone. */
  const tell = (head: string, text: string) => void (hasSessionEnded() || say.alert(head, text));

  /** A `failure` that the user has not seen is told if the credential turns out to be neither listed nor valid. */
  const resolveAndReport = async (tracked: TrackedCredential, failure?: LockErrorRecord) => {
    const resolution = await tracked.release();
    if (resolution === 'unknown') tell('common.error', 'LockFrame.undecided');
    else if (resolution === 'opens') tell('common.error', 'LockFrame.stillOpens');
    else if (failure && resolution === 'listed') notifyIfClosed();
    else if (failure) tell(failure.head, failure.message);
  };
  destroyRef.onDestroy(() => undecided && void resolveAndReport(undecided));

  /** `tracked` is set if the credential may be on the lock. */
  const fail = (
    reason: Parameters<typeof toFailedState>[0],
    options?: Parameters<typeof toFailedState>[1],
    tracked?: TrackedCredential,
  ) => {
    const failedState = toFailedState(reason, options);
    state.set(failedState);
    const { failure } = failedState;
    if (!destroyRef.destroyed) undecided = tracked;
    else if (tracked) void resolveAndReport(tracked, failure);
    else tell(failure.head, failure.message);
  };
  const finish = (text: string) => {
    state.set({ phase: 'done', text });
    notifyIfClosed();
  };

  /** `isOnLock` is false if the cloud sends it to the lock through a gateway. */
  const saveToCloud = (
    { intent, ...fields }: AddRequest,
    kind: CredentialKind,
    number: string,
    { saving, doneText }: Pick<EnrolmentSteps, 'saving' | 'doneText'>,
    isOnLock: boolean,
  ) => {
    const body = { intent, UDid: lock()._id, ...fields, home_id };
    const send = async () => {
      undecided = undefined;
      state.set(saving);
      const tracked = await pending.track(lock(), kind, number);
      const onSaved = () => {
        tracked.settle();
        finish(doneText);
      };
      const onError = (failure?: HttpErrorObject) => {
        const mayBeOnLock = isOnLock || !isRefusedByCloud(failure);
        if (!mayBeOnLock) tracked.settle();
        const options = { detail: cloudErrorMessage(failure), retry: send };
        fail('cloud', options, mayBeOnLock ? tracked : undefined);
      };
      ds.postTongTongApi(body, onSaved, onError, false, true);
    };
    return send();
  };

  const enrol = async (credential: EnrolledCredential, steps: EnrolmentSteps) => {
    // Ignore a double tap.
    if (state().phase === 'busy') return;
    state.set(steps.searching);
    const access = await finder.find(lock().wd_id);
    if (destroyRef.destroyed) return;
    if (typeof access === 'string') {
      fail(access, access === 'bluetooth' ? { retry: () => enrol(credential, steps) } : {});
      return;
    }
    if (steps.processing) state.set(steps.processing);
    let started: StartedEnrolment | undefined;
    let mayOpen = credential.kind === 'passcode';
    /** The lock did not answer in time, which the user has read on the screen. */
    let hasTimedOut = false;
    const failUnlessCancelled = (detail: string, tracked?: TrackedCredential) => {
      // Fingerprints and cards need the user: closing the screen cancels them.
      const isCancelled = destroyRef.destroyed && (credential.kind !== 'passcode' || hasTimedOut);
      if (!isCancelled) fail('refused', { detail }, tracked);
    };
    const failUnconfirmed = () => {
      // After the screen has closed, a passcode is first deleted from the lock again.
      const detail = mayOpen && !destroyRef.destroyed ? 'LockFrame.mayOpen' : '';
      failUnlessCancelled(detail, started?.tracked);
    };
    let timeout = startAttempt();
    const restartTimeout = () => {
      hasTimedOut = false;
      timeout = startAttempt();
      timeout.after(lockTimeoutMs, () => {
        failUnconfirmed();
        hasTimedOut = true;
      });
    };
    const onPrompt = () => {
      mayOpen = true;
      restartTimeout();
      if (steps.prompting) state.set(steps.prompting);
    };
    restartTimeout();
    let number: string;
    try {
      started = await pending.startEnrolment(lock(), credential, access);
      if (destroyRef.destroyed) return started.cancel();
      number = await checkAccess(steps.enrol(access, onPrompt));
      // A passcode was deleted from the lock when the user left, perhaps before the lock had added it.
      if (hasTimedOut && destroyRef.destroyed && started.tracked)
        return void started.tracked.release();
    } catch (error) {
      const isRefused = isLockRefusal(error);
      const isOnLock = isRefused ? false : await steps.checkOnLock?.(access);
      if (isOnLock === false) {
        started?.cancel();
        started = undefined;
        mayOpen = false;
      }
      if (isRefused) return failUnlessCancelled((error as Error).message);
      started?.interrupt();
      if (!isOnLock || credential.kind !== 'passcode') return failUnconfirmed();
      number = credential.number;
    } finally {
      timeout.end();
    }
    await saveToCloud(steps.toAddRequest(number), credential.kind, number, steps, true);
    started?.complete();
  };

  return { state, enrol, saveToCloud, fail, finish };
}
