import { inject, Service } from '@angular/core';
import { Err, isResponseLost } from '../model/http-error';
import { exclusiveRequest } from '../pages/exclusive-request';
import { Request } from '../requests';
import { CloudApi, DataService } from '../rest/data.service';
import { SessionService } from '../rest/session.service';
import { LocalService } from '../storage/local.service';
import { delay } from '../delay';

/** How long a request waits for the same one before it. */
const maxWaitMs = 8000;

interface Identified {
  _id: string;
}

/**
 * The requests that are on their way or whose responses were lost, by session, home and content. They outlive
 * their page, which the user may open and fill in again.
 */
@Service()
class OpenCreations {
  /** The ids of the records that existed before. */
  readonly idsBefore = new Map<string, ReadonlySet<string>>();
  readonly pending = new Map<string, Promise<void>>();
}

/**
 * Creates records without duplicates: waits for the same request sent before, then looks for its record.
 * `known` returns the phone's records, `list` loads the cloud's.
 */
export function createOnce<Item extends Identified>(
  known: () => readonly Item[] | undefined,
  list: (ds: CloudApi, ...callbacks: Parameters<Request<readonly Item[]>>) => void,
) {
  const ds = inject(DataService);
  const local = inject(LocalService);
  const session = inject(SessionService);
  const { idsBefore, pending } = inject(OpenCreations);
  const saving = exclusiveRequest();

  return {
    busy: saving.busy,
    /**
     * `create` responds with the new record's id. `content` are the fields by which it is recognised, and
     * what it belongs to.
     */
    send(
      content: object,
      create: Request<string>,
      done: (id: string) => unknown,
      failed: Err = () => undefined,
    ) {
      const key = JSON.stringify([session.endedCount(), local.getCurrentHome(), content]);
      const request: Request<string> = async (onFound, onFailed) => {
        const isRepeated = idsBefore.has(key);
        const knownIds = idsBefore.get(key) ?? new Set(known()?.map(({ _id }) => _id));
        idsBefore.set(key, knownIds);
        const earlier = pending.get(key);
        const { promise: ended, resolve: end } = Promise.withResolvers<void>();
        pending.set(key, ended);
        const ok = (id: string) => {
          end();
          onFound(id);
        };
        const err: Err = (failure) => {
          end();
          onFailed(failure);
        };
        const findCreated = (cloud: CloudApi, onMissing: () => void, onError: Err) =>
          list(
            cloud,
            (records) => {
              const created = records.find(
                (record) => !knownIds.has(record._id) && matchesContent(record, content),
              );
              if (created) ok(created._id);
              else onMissing();
            },
            onError,
          );
        const sendRequest = () =>
          create(ok, (failure) => {
            const fail = () => err(failure);
            if (isResponseLost(failure)) return findCreated(ds.background, fail, fail);
            idsBefore.delete(key);
            fail();
          });
        await Promise.race([earlier, delay(maxWaitMs)]);
        if (isRepeated) findCreated(ds, sendRequest, err);
        else sendRequest();
      };
      const onCreated = (id: string) => {
        idsBefore.delete(key);
        return done(id);
      };
      saving.send(request, onCreated, failed);
    },
  };
}

/**
 * Whether a record of the cloud has the content that was sent. The cloud may leave out fields, unless
 * `isComplete`, write numbers as texts, and return a whole record where its id was sent.
 */
export function matchesContent(record: unknown, content: unknown, isComplete = false): boolean {
  if (content === undefined || content === null) return true;
  if (Array.isArray(content)) {
    if (!Array.isArray(record) || record.length !== content.length) return false;
    return content.every((item, index) => matchesContent(record[index], item, isComplete));
  }
  const fields = Object(record) as Record<string, unknown> & Partial<Identified>;
  if (typeof content === 'object')
    return Object.entries(content).every(
      ([name, value]) =>
        (!isComplete && !(name in fields)) || matchesContent(fields[name], value, isComplete),
    );
  const value = fields._id ?? record;
  return String(value) === String(content) || Number(value) === Number(content);
}

/** Whether the cloud has saved an edit: a field that was sent and is missing was not saved. */
export const isEditSaved = (record: unknown, content: unknown) =>
  matchesContent(record, content, true);
