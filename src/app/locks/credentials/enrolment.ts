import { DestroyRef, inject, signal } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { LockAccessData } from '../../core/locks/lock-access';
import { LockFinder } from '../../core/locks/lock-finder';
import { HttpErrorObject } from '../../core/model/http-error';
import { timedAttempts } from '../../core/pages/timed-attempt';
import { DataService } from '../../core/rest/data.service';
import {
  isRefusedByCloud,
  cloudErrorMessage,
  failedStateFactory,
  LockActionState,
} from '../frame/lock-action-state';
import { ShownLock } from '../frame/shown-lock';
import { isLockRefusal, lockTimeoutMs } from '../frame/lock-timeout';
import { CredentialKind } from './credential';
import { credentialsChangeNotifier } from './credentials-change-notifier';
import { PendingCredentials } from './pending-credentials';
import { UnfinishedEnrolments } from './unfinished-enrolments';

type BusyState = Extract<LockActionState, { phase: 'busy' }>;
export const busyState = (text: string, showsDrawing = false): BusyState => ({
  phase: 'busy',
  text,
  showsDrawing,
});

/** What is to open a lock, and what the screen shows on its way there. */
interface NewCredential {
  kind: CredentialKind;
  /** What the lock will know it by, where the user chooses that himself. */
  number?: string;
  /** While the lock is looked for. */
  searching: BusyState;
  /** While it works. */
  processing?: BusyState;
  /** Once it waits for the user. */
  prompting?: BusyState;
  /** While the cloud is told. */
  saves: BusyState;
  done: string;
  /** Has the lock take it, and answers its number there; `goesOn` follows each time that the lock waits for the user. */
  enrol(lock: LockAccessData, onPrompt: () => void): Promise<string>;
  /** Whether the lock has taken it, after its link broke without a word; undefined when it does not tell. */
  checkOnLock?(lock: LockAccessData): Promise<boolean | undefined>;
  /** What the cloud lists under this number. */
  toAddRequest(number: string): AddRequest;
}

interface AddRequest {
  intent: number;
  [field: string]: unknown;
}

type TrackedCredential = Awaited<ReturnType<PendingCredentials['track']>>;

/**
 * Gets fingerprints, cards and passcodes into a lock and then into the cloud's list. What the lock has
 * taken is either listed or deleted from it again, also when the screen has closed meanwhile.
 */
export function enrolment() {
  const ds = inject(DataService);
  const finder = inject(LockFinder);
  const { homeId: home_id, record: lock } = inject(ShownLock);
  const say = inject(Say);
  const destroyRef = inject(DestroyRef);
  const notifyIfClosed = credentialsChangeNotifier();
  const pending = inject(PendingCredentials);
  const unfinished = inject(UnfinishedEnrolments);
  const toFailedState = failedStateFactory('ETTFP');
  const startAttempt = timedAttempts();
  const state = signal<LockActionState>({ phase: 'form' });
  /** What the lock may open to, while only the user can go on with it. */
  let undecided: TrackedCredential | undefined;

  const resolveAndReport = async (tracked: TrackedCredential) => {
    const resolution = await tracked.release();
    if (resolution === 'unknown') say.alert('common.error', 'LockFrame.undecided');
    if (resolution === 'opens') say.alert('common.error', 'LockFrame.stillOpens');
  };
  const keepUndecided = (tracked: TrackedCredential | undefined) => {
    if (tracked && destroyRef.destroyed) void resolveAndReport(tracked);
    else undecided = tracked;
  };
  destroyRef.onDestroy(() => undecided && void resolveAndReport(undecided));

  const fail = (...reason: Parameters<typeof toFailedState>) => state.set(toFailedState(...reason));
  const finish = (text: string) => {
    state.set({ phase: 'done', text });
    notifyIfClosed();
  };

  /**
   * `isOnLock`: the lock has it already; otherwise the cloud is to have a gateway bring it there. Resolves
   * when it is written down.
   */
  const saveToCloud = (
    { intent, ...fields }: AddRequest,
    { kind, saves, done }: Pick<NewCredential, 'kind' | 'saves' | 'done'>,
    number: string,
    isOnLock: boolean,
  ) => {
    const body = { intent, UDid: lock()._id, ...fields, home_id };
    const send = async () => {
      undecided = undefined;
      state.set(saves);
      const tracked = await pending.track(lock(), kind, number);
      const onSaved = () => {
        tracked.settle();
        finish(done);
      };
      const onError = (failure?: HttpErrorObject) => {
        fail('cloud', { told: cloudErrorMessage(failure), retry: send });
        if (isOnLock || !isRefusedByCloud(failure)) keepUndecided(tracked);
        else tracked.settle();
      };
      ds.postTongTongApi(body, onSaved, onError, false, true);
    };
    return send();
  };

  const enrol = async (credential: NewCredential) => {
    // The second of two taps.
    if (state().phase === 'busy') return;
    state.set(credential.searching);
    const access = await finder.find(lock().wd_id);
    if (destroyRef.destroyed) return;
    if (typeof access === 'string') {
      fail(access, access === 'bluetooth' ? { retry: () => enrol(credential) } : {});
      return;
    }
    if (credential.processing) state.set(credential.processing);
    let tracked = credential.number
      ? await pending.track(lock(), credential.kind, credential.number)
      : undefined;
    let mayOpen = !!tracked;
    const failUnconfirmed = () => {
      fail('refused', { told: mayOpen ? 'LockFrame.mayOpen' : '' });
      keepUndecided(tracked);
    };
    let timeout = startAttempt();
    const restartTimeout = () => {
      timeout = startAttempt();
      timeout.after(lockTimeoutMs, failUnconfirmed);
    };
    const onPrompt = () => {
      mayOpen = true;
      restartTimeout();
      if (credential.prompting) state.set(credential.prompting);
    };
    restartTimeout();
    let unfinishedEnrolment: Awaited<ReturnType<UnfinishedEnrolments['start']>> | undefined;
    let number: string;
    try {
      if (credential.kind !== 'passcode')
        unfinishedEnrolment = await unfinished.start(lock(), credential.kind, access);
      if (unfinishedEnrolment && destroyRef.destroyed) return unfinishedEnrolment.settle();
      number = await credential.enrol(access, onPrompt);
    } catch (error) {
      const isRefused = isLockRefusal(error);
      const isOnLock = isRefused ? false : await credential.checkOnLock?.(access);
      if (isOnLock === false) {
        tracked?.settle();
        tracked = undefined;
        mayOpen = false;
      }
      if (isRefused) {
        unfinishedEnrolment?.settle();
        return fail('refused', { told: (error as Error).message });
      }
      unfinishedEnrolment?.release();
      if (!isOnLock) return failUnconfirmed();
      number = credential.number!;
    } finally {
      timeout.end();
    }
    await saveToCloud(credential.toAddRequest(number), credential, number, true);
    unfinishedEnrolment?.settle();
  };

  return { state, enrol, saveToCloud, fail, finish };
}
