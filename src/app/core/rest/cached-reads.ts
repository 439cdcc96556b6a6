import { inject } from '@angular/core';
import { Err, Ok } from '../model/http-error';
import { latestOnly } from '../pages/exclusive-request';
import { CacheStoreService } from '../storage/cache-store.service';
import { withoutLoader, get, url } from './calls';
import { RestClient } from './rest-client';
import { isIntact, Schema } from './schema';

interface Pair {
  list: string;
  record: string;
  recordType: string;
  /** Distinguishes cached responses from the cloud's. */
  marker?: object;
}

/** Responses with a list and a record; the cache stores the record under a type of its own. */
const pairs: Record<string, Pair | undefined> = {
  switches: {
    list: 'switchAppliances',
    record: 'devicesInfo',
    recordType: 'switches_deviceMeta',
    marker: { server: 's2' },
  },
};

interface CacheOptions {
  /** What the response must contain. */
  schema?: Schema;
  /** Separates documents of one type, such as a room's from the whole home's. */
  prefix2?: string | null | undefined;
}

/** Reads that use the cache: to show data at once, and while offline. */
export class CachedReads extends RestClient {
  protected readonly ps = inject(CacheStoreService);
  private readonly latestReads: Record<string, ReturnType<typeof latestOnly> | undefined> = {};

  /**
   * `ok` gets the cloud's response with "server"; with `cacheFirst`, first the cached data. While offline, only
   * the cache is read. `err` is called when nothing could be read.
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
    const readCache = () => this.readCache(id, docType, options);
    const answerFromCache = (cached: unknown) => ok(cached as Answer);
    if (this.local.getInternetStatus() === 'offline') {
      void readCache().then(
        ({ cached }) => answerFromCache(cached),
        () => err(),
      );
      return;
    }
    const key = `${typeOf(docType, options.prefix2)} ${id}`;
    const ifLatest = (this.latestReads[key] ??= latestOnly());
    // A late response to an earlier read is older than the cache.
    const storeIfLatest = ifLatest((reply: Answer) => {
      this.storeReply(id, docType, reply, options).catch((error: unknown) =>
        console.error(`The cache of ${docType} cannot be written`, error),
      );
    });
    let hasCloudAnswered = false;
    const cacheRead = (cacheFirst ? readCache() : Promise.resolve({ cached: null, count: 0 })).then(
      ({ cached, count }) => {
        if (count && !hasCloudAnswered) answerFromCache(cached);
        return count > 0;
      },
      () => false,
    );
    this.send(
      get<Answer>(
        prefix + url`${id}`,
        (reply) => {
          hasCloudAnswered = true;
          // Before the caller gets the records, since it may change them.
          if (isIntact(reply as object)) storeIfLatest(reply);
          ok(reply, 'server');
        },
        (failure) => void cacheRead.then((hasCached) => hasCached || err(failure)),
        { ...withoutLoader, ...(options.schema && { schema: options.schema }) },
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
        list.map((document: object, index) => ({
          ...withoutRunningTime(document),
          __place: index,
        })),
      );
  }

  private async storeReply(id: string, docType: string, reply: unknown, options: CacheOptions) {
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
      this.ps.getADoc<OrderedDocument>(typeOf(docType, prefix2), id),
      pair && this.ps.getADoc<OrderedDocument & { _id?: string }>(pair.recordType, id),
    ]);
    if (!documents) throw new Error(`The cache of ${docType} cannot be read`);
    const count = documents.length;
    const list = restoreOrder(documents);
    if (!pair) return { cached: list, count };
    const [record] = restoreOrder(records ?? []);
    // The record maps device ids; the cache's own `_id` is not one of them.
    if (record) delete record._id;
    return {
      cached: { [pair.list]: list, [pair.record]: record ?? {}, ...pair.marker },
      count,
    };
  }
}

const typeOf = (docType: string, prefix2?: string | null) =>
  prefix2 ? `${docType}_${prefix2}` : docType;

/** `__place` stores the order of the list, since the cache sorts by key. */
interface OrderedDocument {
  __place?: number;
}
function restoreOrder<Document extends OrderedDocument>(documents: Document[]): Document[] {
  const sorted = documents.toSorted((one, other) => (one.__place ?? 0) - (other.__place ?? 0));
  for (const document of sorted) delete document.__place;
  return sorted;
}

/** Without the running time, which would be out of date. */
function withoutRunningTime(document: { __v?: unknown; runn_hr?: unknown }) {
  if (!('__v' in document)) return document;
  const copy = { ...document };
  delete copy.__v;
  delete copy.runn_hr;
  return copy;
}
