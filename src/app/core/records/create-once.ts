import { inject, Service } from '@angular/core';
import { Err, isResponseLost } from '../model/http-error';
import { exclusiveRequest } from '../pages/exclusive-request';
import { Request } from '../requests';
import { CloudApi, DataService } from '../rest/data.service';
import { SessionService } from '../rest/session.service';
import { LocalService } from '../storage/local.service';

interface Identified {
  _id: string;
}

/**
 * The requests whose responses were lost, with the ids of the records that existed before. They outlive
 * their page, which the user may open and fill in again.
 */
@Service()
class LostCreations {
  /** By session, home and content. */
  readonly idsBefore = new Map<string, ReadonlySet<string>>();
}

/**
 * Creates records without duplicates: after a lost response it first looks for the new record in the
 * cloud's list. `known` returns the records that the phone knows, `list` loads those of the cloud.
 */
export function createOnce<Item extends Identified>(
  known: () => readonly Item[] | undefined,
  list: (ds: CloudApi, ...callbacks: Parameters<Request<readonly Item[]>>) => void,
) {
  const ds = inject(DataService);
  const local = inject(LocalService);
  const session = inject(SessionService);
  const { idsBefore } = inject(LostCreations);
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
      const request: Request<string> = (ok, err) => {
        const knownIds = idsBefore.get(key) ?? new Set(known()?.map(({ _id }) => _id));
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
            if (!isResponseLost(failure)) return fail();
            idsBefore.set(key, knownIds);
            findCreated(ds.background, fail, fail);
          });
        if (idsBefore.has(key)) findCreated(ds, sendRequest, err);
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
 * Whether a record of the cloud has the content that was sent. The cloud may leave out fields, write
 * numbers as texts, and return a whole record where its id was sent.
 */
export function matchesContent(record: unknown, content: unknown): boolean {
  if (content === undefined || content === null) return true;
  if (Array.isArray(content)) {
    if (!Array.isArray(record) || record.length !== content.length) return false;
    return content.every((item, index) => matchesContent(record[index], item));
  }
  const fields = Object(record) as Record<string, unknown> & Partial<Identified>;
  if (typeof content === 'object')
    return Object.entries(content).every(
      ([name, value]) => !(name in fields) || matchesContent(fields[name], value),
    );
  const value = fields._id ?? record;
  return String(value) === String(content) || Number(value) === Number(content);
}
