import { DestroyRef, inject, signal } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { OutsideLock } from '../../core/locks/lock-access';
import { LockFinder } from '../../core/locks/lock-finder';
import { HttpErrorObject } from '../../core/model/http-error';
import { timedAttempts } from '../../core/pages/timed-attempt';
import { DataService } from '../../core/rest/data.service';
import { cloudRefused, cloudWord, lockFaults, LockMoment } from '../frame/lock-moment';
import { ShownLock } from '../frame/shown-lock';
import { lockRefused, timeoutMs } from '../frame/lock-answers';
import { CredentialKind } from './credential';
import { lateChange } from './late-change';
import { PendingCredentials } from './pending-credentials';
import { UnfinishedEnrolments } from './unfinished-enrolments';

type Busy = Extract<LockMoment, { at: 'busy' }>;
export const busy = (text: string, drawn = false): Busy => ({ at: 'busy', text, drawn });

/** What is to open a lock, and what the screen shows on its way there. */
interface NewCredential {
  kind: CredentialKind;
  /** What the lock will know it by, where the user chooses that himself. */
  number?: string;
  /** While the lock is looked for. */
  finds: Busy;
  /** While it works. */
  works?: Busy;
  /** Once it waits for the user. */
  asks?: Busy;
  /** While the cloud is told. */
  saves: Busy;
  done: string;
  /** Has the lock take it, and answers its number there; `goesOn` follows each time that the lock waits for the user. */
  enrol(lock: OutsideLock, goesOn: () => void): Promise<string>;
  /** Whether the lock has taken it, after its link broke without a word; undefined when it does not tell. */
  wasTaken?(lock: OutsideLock): Promise<boolean | undefined>;
  /** What the cloud lists under this number. */
  listing(number: string): Listing;
}

interface Listing {
  intent: number;
  [field: string]: unknown;
}

type Held = Awaited<ReturnType<PendingCredentials['hold']>>;

/**
 * Gets fingerprints, cards and passcodes into a lock and then into the cloud's list. What the lock has
 * taken is either listed or deleted from it again, also when the screen has closed meanwhile.
 */
export function enrolment() {
  const ds = inject(DataService);
  const finder = inject(LockFinder);
  const { home: home_id, record: lock } = inject(ShownLock);
  const say = inject(Say);
  const screen = inject(DestroyRef);
  const tellOthers = lateChange();
  const pending = inject(PendingCredentials);
  const unfinished = inject(UnfinishedEnrolments);
  const fault = lockFaults('ETTFP');
  const newAttempt = timedAttempts();
  const moment = signal<LockMoment>({ at: 'form' });
  /** What the lock may open to, while only the user can go on with it. */
  let waiting: Held | undefined;

  const giveUp = async (held: Held) => {
    const decision = await held.letGo();
    if (decision === 'unknown') say.alert('common.error', 'LockFrame.undecided');
    if (decision === 'opens') say.alert('common.error', 'LockFrame.stillOpens');
  };
  const waitFor = (held: Held | undefined) => {
    if (held && screen.destroyed) void giveUp(held);
    else waiting = held;
  };
  screen.onDestroy(() => waiting && void giveUp(waiting));

  const fail = (...how: Parameters<typeof fault>) => moment.set(fault(...how));
  const finish = (text: string) => {
    moment.set({ at: 'done', text });
    tellOthers();
  };

  /**
   * `isOnLock`: the lock has it already; otherwise the cloud is to have a gateway bring it there. Resolves
   * when it is written down.
   */
  const list = (
    { intent, ...fields }: Listing,
    { kind, saves, done }: Pick<NewCredential, 'kind' | 'saves' | 'done'>,
    number: string,
    isOnLock: boolean,
  ) => {
    const body = { intent, UDid: lock()._id, ...fields, home_id };
    const send = async () => {
      waiting = undefined;
      moment.set(saves);
      const held = await pending.hold(lock(), kind, number);
      const listed = () => {
        held.decided();
        finish(done);
      };
      const refused = (failure?: HttpErrorObject) => {
        fail('cloud', { told: cloudWord(failure), retry: send });
        if (isOnLock || !cloudRefused(failure)) waitFor(held);
        else held.decided();
      };
      ds.postTongTongApi(body, listed, refused, false, true);
    };
    return send();
  };

  const begin = async (one: NewCredential) => {
    // The second of two taps.
    if (moment().at === 'busy') return;
    moment.set(one.finds);
    const found = await finder.find(lock().wd_id);
    if (screen.destroyed) return;
    if (typeof found === 'string') {
      fail(found, found === 'bluetooth' ? { retry: () => begin(one) } : {});
      return;
    }
    if (one.works) moment.set(one.works);
    let held = one.number ? await pending.hold(lock(), one.kind, one.number) : undefined;
    let mayHaveTaken = !!held;
    const failWithoutWord = () => {
      fail('refused', { told: mayHaveTaken ? 'LockFrame.mayOpen' : '' });
      waitFor(held);
    };
    let silence = newAttempt();
    const listen = () => {
      silence = newAttempt();
      silence.after(timeoutMs, failWithoutWord);
    };
    const goesOn = () => {
      mayHaveTaken = true;
      listen();
      if (one.asks) moment.set(one.asks);
    };
    listen();
    let learnt: Awaited<ReturnType<UnfinishedEnrolments['begin']>> | undefined;
    let number: string;
    try {
      if (one.kind !== 'passcode') learnt = await unfinished.begin(lock(), one.kind, found);
      if (learnt && screen.destroyed) return learnt.decided();
      number = await one.enrol(found, goesOn);
    } catch (refusal) {
      const hasWord = lockRefused(refusal);
      const wasTaken = hasWord ? false : await one.wasTaken?.(found);
      if (wasTaken === false) {
        held?.decided();
        held = undefined;
        mayHaveTaken = false;
      }
      if (hasWord) {
        learnt?.decided();
        return fail('refused', { told: (refusal as Error).message });
      }
      learnt?.letGo();
      if (!wasTaken) return failWithoutWord();
      number = one.number!;
    } finally {
      silence.end();
    }
    await list(one.listing(number), one, number, true);
    learnt?.decided();
  };

  return { moment, begin, list, fail, finish };
}
