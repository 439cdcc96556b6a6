import { inject } from '@angular/core';
import { Say } from '../dialogs/say.service';
import { Err, isResponseLost } from '../model/http-error';
import { CloudData } from '../pages/cloud-data';
import { Request } from '../requests';
import { CloudConnection } from '../rest/cloud-connection';
import { CloudApi, DataService } from '../rest/data.service';
import { SessionService } from '../rest/session.service';
import { tapNow } from '../rest/write-order';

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
 * which it tells the user.
 */
export function newestLoader() {
  const connection = inject(CloudConnection);
  const say = inject(Say);
  const session = inject(SessionService);
  return async (list: Loadable): Promise<boolean> => {
    const isOver = session.watchForChange();
    const isLoaded = await new Promise<boolean>((done) => list.load(done));
    if (!isLoaded && !isOver())
      say.longToast(connection.online() ? 'common.newestNotLoaded' : 'CloudRequests.noAnswer');
    return isLoaded && !isOver();
  };
}

/**
 * Saves edits of a list's records: loads the newest record, applies the changes and sends the result. Of
 * two saves the one that was tapped later counts. Without the newest record nothing is sent.
 */
export function recordSaver() {
  const ds = inject(DataService);
  const loadNewest = newestLoader();
  return <Item, Content>(
      list: Loadable,
      find: () => Item | undefined,
      { build, send, isSaved }: RecordEdit<Item, Content>,
    ): Request<Content> =>
    async (ok, err) => {
      const tap = tapNow();
      const newest = (await loadNewest(list)) ? find() : undefined;
      const content = newest && (await build(newest));
      if (content === undefined) return err();
      const checkIfSaved: Err = (failure) => {
        if (!isSaved || !isResponseLost(failure)) return err(failure);
        list.load((isLoaded) => {
          const record = isLoaded ? find() : undefined;
          if (record && isSaved(record, content)) ok(content);
          else err(failure);
        });
      };
      send(ds.withOptions({ tap }), content, () => ok(content), checkIfSaved);
    };
}
