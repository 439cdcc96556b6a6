import { DestroyRef, inject, signal } from '@angular/core';
import { Say } from '../core/dialogs/say.service';
import { LockFinder, PlatformLock } from '../core/locks/lock-finder';
import { LockRecord } from '../core/model/lock';
import { timedAttempts } from '../core/pages/timed-attempt';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { CredentialKind } from './credential';
import { forgetting, silenceMs } from './forgetting';
import { LockMoment, lockFaults } from './lock-moment';

type Busy = Extract<LockMoment, { at: 'busy' }>;
export const busy = (text: string, drawn = false): Busy => ({ at: 'busy', text, drawn });

/** What is to open a lock, and what the screen shows on its way there. */
interface Newcomer {
  kind: CredentialKind;
  /** While the lock is looked for. */
  finds: Busy;
  /** While it works. */
  works?: Busy;
  /** Once it waits for the user. */
  asks?: Busy;
  /** While the cloud is told. */
  saves: Busy;
  done: string;
  /** Has the lock take it, and answers its number there; `asks` follows when the lock waits for the user. */
  enrol(lock: PlatformLock, asks: () => void): Promise<string>;
  /** What the cloud lists under this number. */
  listing(number: string): Listing;
}

interface Listing {
  intent: number;
  [field: string]: unknown;
}

/**
 * Gets fingerprints, cards and passcodes into a lock and then into the cloud's list. What the lock has
 * taken is either listed or deleted from it again, also when the screen has closed meanwhile: nobody
 * would know what else opens the door.
 */
export function enrolment(lock: () => LockRecord) {
  const ds = inject(DataService);
  const finder = inject(LockFinder);
  const local = inject(LocalService);
  const say = inject(Say);
  const forget = forgetting();
  const fail = lockFaults('ETTFP');
  const newAttempt = timedAttempts();
  const moment = signal<LockMoment>({ at: 'form' });
  let isClosed = false;
  let undo: (() => void) | undefined;
  inject(DestroyRef).onDestroy(() => {
    isClosed = true;
    undo?.();
  });

  const list = (
    { intent, ...fields }: Listing,
    { saves, done }: Pick<Newcomer, 'saves' | 'done'>,
    takeBack?: () => void,
  ) => {
    const home_id = local.getCurrentHome() ?? '';
    const body = { intent, UDid: lock()._id, ...fields, home_id };
    const send = () => {
      undo = undefined;
      moment.set(saves);
      const refused = () => {
        if (isClosed) return takeBack?.();
        undo = takeBack;
        moment.set(fail('cloud', { retry: send }));
      };
      ds.postTongTongApi(body, () => moment.set({ at: 'done', text: done }), refused, false, true);
    };
    send();
  };

  const begin = async (one: Newcomer) => {
    // The second of two taps.
    if (moment().at === 'busy') return;
    moment.set(one.finds);
    const found = await finder.find(lock().wd_id);
    if (isClosed) return;
    if (typeof found === 'string') {
      const again = { retry: () => begin(one) };
      moment.set(fail(found, found === 'bluetooth' ? again : {}));
      return;
    }
    if (one.works) moment.set(one.works);
    const silence = newAttempt();
    silence.after(silenceMs, () => moment.set(fail('refused')));
    const asks = () => {
      silence.end();
      if (one.asks) moment.set(one.asks);
    };
    let number: string;
    try {
      number = await one.enrol(found, asks);
    } catch (refusal) {
      moment.set(fail('refused', { told: (refusal as Error).message }));
      return;
    } finally {
      silence.end();
    }
    const takeBack = () =>
      void forget(one.kind, number, found).catch(() =>
        say.alert('common.error', 'LockFrame.stillOpens'),
      );
    list(one.listing(number), one, takeBack);
  };

  return { moment, begin, list };
}
