import { inject } from '@angular/core';
import { Err, hasResponse } from '../model/http-error';
import { exclusiveRequest } from '../pages/exclusive-request';
import { Request } from '../requests';
import { CloudApi, DataService } from '../rest/data.service';

interface Listed {
  _id: string;
}

/**
 * Makes records, one at a time. Without an answer nobody knows whether the cloud has made one: then, and
 * before the next attempt, its list tells. What stands there, was not known before and says the same is
 * what was asked for. `known` are the records that the phone knows, `list` asks for those of the cloud.
 */
export function createOnce<Item extends Listed>(
  known: () => readonly Item[] | undefined,
  list: (ds: CloudApi, ...answer: Parameters<Request<readonly Item[]>>) => void,
) {
  const ds = inject(DataService);
  const saving = exclusiveRequest();
  /** The ids known before the attempt whose answer was lost. */
  let before: ReadonlySet<string> | undefined;

  return {
    busy: saving.busy,
    /** `create` answers the new record's id, if anybody needs it; `content` is what its record will say. */
    send(
      content: object,
      create: Request<string>,
      done: (id: string) => unknown,
      failed: Err = () => undefined,
    ) {
      const attempt: Request<string> = (ok, err) => {
        const ids = before ?? new Set(known()?.map(({ _id }) => _id));
        const look = (cloud: CloudApi, missing: () => void, unread: Err) =>
          list(
            cloud,
            (all) => {
              const made = all.find((one) => !ids.has(one._id) && matchesContent(one, content));
              if (made) ok(made._id);
              else missing();
            },
            unread,
          );
        const ask = () =>
          create(ok, (failure) => {
            const fail = () => err(failure);
            if (hasResponse(failure)) return fail();
            before = ids;
            look(ds.background, fail, fail);
          });
        if (before) look(ds, ask, err);
        else ask();
      };
      const made = (id: string) => {
        before = undefined;
        return done(id);
      };
      saving.send(attempt, made, failed);
    },
  };
}

/**
 * Whether a record of the cloud says what was sent. It may leave fields out, write numbers as texts, and
 * have a whole record where its id was sent.
 */
export function matchesContent(record: unknown, sent: unknown): boolean {
  if (sent === undefined || sent === null) return true;
  if (Array.isArray(sent)) {
    if (!Array.isArray(record) || record.length !== sent.length) return false;
    return sent.every((one, at) => matchesContent(record[at], one));
  }
  const fields = Object(record) as Record<string, unknown> & Partial<Listed>;
  if (typeof sent === 'object')
    return Object.entries(sent).every(
      ([name, value]) => !(name in fields) || matchesContent(fields[name], value),
    );
  const value = fields._id ?? record;
  return String(value) === String(sent) || Number(value) === Number(sent);
}
