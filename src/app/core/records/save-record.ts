import { inject } from '@angular/core';
import { Say } from '../dialogs/say.service';
import { isResponseLost, makeErrObj } from '../model/http-error';
import { CloudData } from '../pages/cloud-data';
import { outcomeOf, Request } from '../requests';
import { CloudConnection } from '../rest/cloud-connection';
import { CloudApi, DataService } from '../rest/data.service';
import { SessionService } from '../rest/session.service';
import { Write } from '../rest/write';
import { WriteQueue } from '../rest/write-queue';

type Loadable = Pick<CloudData<unknown>, 'load'>;

/** An edit of a record that other phones may have changed meanwhile. */
export interface RecordEdit<Item, Content> {
  /**
   * Applies the user's changes to the newest record; undefined when a check fails, which tells the user.
   */
  build: (newest: Item) => Content | undefined | Promise<Content | undefined>;
  send: (cloud: CloudApi, content: Content, ...callbacks: Parameters<Request<unknown>>) => void;
  /** Whether a record has this content, which tells after a lost response that the cloud has saved it. */
  isSaved?: (newest: Item, content: Content) => boolean;
}

/**
 * Returns a function that loads the newest records before a change. It resolves to false when that fails,
 * which it tells the user unless it is quiet.
 */
export function newestLoader(isQuiet = false) {
  const connection = inject(CloudConnection);
  const say = inject(Say);
  const session = inject(SessionService);
  return async (list: Loadable): Promise<boolean> => {
    const hasSessionEnded = session.watchForChange();
    const isLoaded = await new Promise<boolean>((done) => list.load(done));
    if (!isLoaded && !isQuiet && !hasSessionEnded())
      say.longToast(connection.online() ? 'common.newestNotLoaded' : 'CloudRequests.noAnswer');
    return isLoaded && !hasSessionEnded();
  };
}

/**
 * Saves edits of a list's records, those of one record after another: loads the newest record, applies the
 * changes and sends the result. Without the newest record nothing is sent, which it tells the user unless it
 * is quiet.
 */
export function recordSaver(isQuiet = false) {
  const ds = inject(DataService);
  const say = inject(Say);
  const writes = inject(WriteQueue);
  const loadNewest = newestLoader(isQuiet);
  /** `about` is the same as that of the call that `send` makes. */
  return <Item, Content>(
      about: string,
      list: Loadable,
      find: () => Item | undefined,
      { build, send, isSaved }: RecordEdit<Item, Content>,
    ): Request<Content> =>
    async (ok, err) => {
      const write = new Write();
      let content: Content | undefined;
      const outcome = await writes.run([about], write, async () => {
        const newest = (await loadNewest(list)) ? find() : undefined;
        const built = newest && (await build(newest));
        if (built === undefined || write.hasEnded) return undefined;
        content = built;
        const cloud = ds.withOptions({ write });
        return outcomeOf<unknown>((...callbacks) => send(cloud, built, ...callbacks));
      });
      const saved = content;
      if (saved === undefined) {
        if (write.isExpired && !isQuiet) say.longToast('common.newestNotLoaded');
        return err();
      }
      if (outcome && !outcome.failure) return ok(saved);
      const failure = outcome?.failure ?? {
        ...makeErrObj(),
        // The user has signed out.
        ...(write.isReplaced && { aborted: true }),
      };
      if (!isResponseLost(failure)) return err(failure);
      await writes.whenFree(about);
      list.load((isLoaded) => {
        const record = isLoaded ? find() : undefined;
        if (record && isSaved?.(record, saved)) ok(saved);
        else err(failure);
      });
    };
}
