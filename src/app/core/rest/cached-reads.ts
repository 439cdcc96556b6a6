import { inject } from '@angular/core';
import { Err, Ok } from '../model/http-error';
import { latestOnly } from '../pages/exclusive-request';
import { CacheStoreService } from '../storage/cache-store.service';
import { withoutOverlay, get, url } from './calls';
import { RestClient } from './rest-client';
import { isIntact, Schema } from './schema';

interface Pair {
  list: string;
  record: string;
  recordType: string;
  /** Added to cached responses, to tell them from the cloud's. */
  mark?: object;
}

/** Responses with a list and a record; the cache stores the record under a type of its own. */
const pairs: Record<string, Pair | undefined> = {
  switches: {
    list: 'switchAppliances',
    record: 'devicesInfo',
    recordType: 'switches_deviceMeta',
    mark: { server: 's2' },
  },
};

interface CacheOptions {
  /** What the response must contain. */
  schema?: Schema;
  /** Separates documents of one type, such as a room's from the whole home's. */
  prefix2?: string | null | undefined;
}

/** Reads that use the cache: for a first response at once, and while offline. */
export class CachedReads extends RestClient {
  protected readonly ps = inject(CacheStoreService);
  private readonly newest: Record<string, ReturnType<typeof latestOnly> | undefined> = {};

  /**
   * `ok` gets the cloud's answer with "server", before it, when asked for, what the cache holds.
   * While offline the cache alone answers. `err` follows when nobody answered.
   */
  getDataFromDb<Answer>(
    prefix: string,
    id: string,
    docType: string,
    ok: Ok<Answer>,
    err: Err,
    _loader?: boolean,
    cacheFirst = false,
    options: CacheOptions = {},
  ) {
    const read = () => this.readCache(id, docType, options);
    const answer = (cached: unknown) => ok(cached as Answer);
    if (this.local.getInternetStatus() === 'offline') {
      void read().then(
        ({ cached }) => answer(cached),
        () => err(),
      );
      return;
    }
    const key = `${typeOf(docType, options.prefix2)} ${id}`;
    const newest = (this.newest[key] ??= latestOnly());
    // A late response to an earlier read is older than the cache.
    const keep = newest((reply: Answer) => {
      this.keep(id, docType, reply, options).catch((error: unknown) =>
        console.error(`The cache of ${docType} cannot be written`, error),
      );
    });
    let served = false;
    const shown = (cacheFirst ? read() : Promise.resolve({ cached: null, count: 0 })).then(
      ({ cached, count }) => {
        if (count && !served) answer(cached);
        return count > 0;
      },
      () => false,
    );
    this.send(
      get<Answer>(
        prefix + url`${id}`,
        (reply) => {
          served = true;
          // Before the caller gets the records, since it may change them.
          if (isIntact(reply as object)) keep(reply);
          ok(reply, 'server');
        },
        (failure) => void shown.then((answered) => answered || err(failure)),
        { ...withoutOverlay, ...(options.schema && { schema: options.schema }) },
      ),
    );
  }

  /** Replaces the documents of a type by copies of these. */
  async postDataToDb(
    id: string,
    docType: string,
    list: unknown,
    { prefix2 }: CacheOptions = {},
  ): Promise<void> {
    if (Array.isArray(list))
      await this.ps.replaceAll(
        typeOf(docType, prefix2),
        id,
        list.map((document: object, place) => ({ ...withoutMoment(document), __place: place })),
      );
  }

  private async keep(id: string, docType: string, reply: unknown, options: CacheOptions) {
    const pair = pairs[docType];
    if (!pair) return this.postDataToDb(id, docType, reply, options);
    const { [pair.list]: list, [pair.record]: record } = reply as Record<string, unknown>;
    await Promise.all([
      this.postDataToDb(id, docType, list),
      this.postDataToDb(id, pair.recordType, record && [record]),
    ]);
  }

  private async readCache(id: string, docType: string, { prefix2 }: CacheOptions) {
    const pair = pairs[docType];
    const [documents, records] = await Promise.all([
      this.ps.getADoc<Placed>(typeOf(docType, prefix2), id),
      pair && this.ps.getADoc<Placed & { _id?: string }>(pair.recordType, id),
    ]);
    if (!documents) throw new Error(`The cache of ${docType} cannot be read`);
    const count = documents.length;
    const list = inPlace(documents);
    if (!pair) return { cached: list, count };
    const [record] = inPlace(records ?? []);
    // The record maps device ids; the cache's own `_id` is not one of them.
    if (record) delete record._id;
    return {
      cached: { [pair.list]: list, [pair.record]: record ?? {}, ...pair.mark },
      count,
    };
  }
}

const typeOf = (docType: string, prefix2?: string | null) =>
  prefix2 ? `${docType}_${prefix2}` : docType;

/** Keeps the order of the list: the cache sorts by key. */
interface Placed {
  __place?: number;
}
function inPlace<Document extends Placed>(documents: Document[]): Document[] {
  const sorted = documents.toSorted((one, other) => (one.__place ?? 0) - (other.__place ?? 0));
  for (const document of sorted) delete document.__place;
  return sorted;
}

/** Without the running time, which would be out of date. */
function withoutMoment(document: { __v?: unknown; runn_hr?: unknown }) {
  if (!('__v' in document)) return document;
  const kept = { ...document };
  delete kept.__v;
  delete kept.runn_hr;
  return kept;
}
