import { DestroyRef, inject, signal } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { LockFinder, PlatformLock } from '../../core/locks/lock-finder';
import { HttpErrorObject } from '../../core/model/http-error';
import { LockRecord } from '../../core/model/lock';
import { timedAttempts } from '../../core/pages/timed-attempt';
import { DataService } from '../../core/rest/data.service';
import { LocalService } from '../../core/storage/local.service';
import { answerOf } from '../../core/requests';
import { credentialFields, CredentialKind, ListedCredential } from './credential';
import { credentialReader } from './credential-reader';
import { forgetting } from './forgetting';
import { lateChange } from './late-change';
import { cloudWord, lockFaults, LockMoment } from '../frame/lock-moment';
import { silenceMs } from '../frame/silence';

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
  /** Has the lock take it, and answers its number there; `goesOn` follows each time that the lock waits for the user. */
  enrol(lock: PlatformLock, goesOn: () => void): Promise<string>;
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
  const screen = inject(DestroyRef);
  const tellOthers = lateChange();
  const forget = forgetting();
  const read = credentialReader(lock);
  const fault = lockFaults('ETTFP');
  const newAttempt = timedAttempts();
  const moment = signal<LockMoment>({ at: 'form' });
  let undo: (() => unknown) | undefined;
  screen.onDestroy(() => undo?.());

  const fail = (...how: Parameters<typeof fault>) => moment.set(fault(...how));
  const finish = (text: string) => {
    moment.set({ at: 'done', text });
    tellOthers();
  };

  /** Whether the cloud lists something of this number; undefined when it does not answer. */
  const isListed = async (kind: CredentialKind, number: string) => {
    const { number: field } = credentialFields[kind];
    const all = await answerOf<ListedCredential[]>((ok, err) => read(kind, ok, err, false, true));
    return all?.some((one) => String(one[field]) === number);
  };

  const list = (
    { intent, ...fields }: Listing,
    { saves, done }: Pick<Newcomer, 'saves' | 'done'>,
    takeBack?: () => unknown,
  ) => {
    const home_id = local.getCurrentHome() ?? '';
    const body = { intent, UDid: lock()._id, ...fields, home_id };
    const send = () => {
      undo = undefined;
      moment.set(saves);
      const refused = (failure?: HttpErrorObject) => {
        fail('cloud', { told: cloudWord(failure), retry: send });
        if (screen.destroyed) takeBack?.();
        else undo = takeBack;
      };
      ds.postTongTongApi(body, () => finish(done), refused, false, true);
    };
    send();
  };

  const begin = async (one: Newcomer) => {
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
    let silence = newAttempt();
    const listen = () => {
      silence = newAttempt();
      silence.after(silenceMs, () => fail('refused'));
    };
    const goesOn = () => {
      listen();
      if (one.asks) moment.set(one.asks);
    };
    listen();
    let number: string;
    try {
      number = await one.enrol(found, goesOn);
    } catch (refusal) {
      fail('refused', { told: (refusal as Error).message });
      return;
    } finally {
      silence.end();
    }
    const takeBack = async () => {
      // Only the answer may have been lost.
      if (await isListed(one.kind, number)) return;
      await forget(one.kind, number, found).catch(() =>
        say.alert('common.error', 'LockFrame.stillOpens'),
      );
    };
    list(one.listing(number), one, takeBack);
  };

  return { moment, begin, list, isListed, fail, finish };
}
