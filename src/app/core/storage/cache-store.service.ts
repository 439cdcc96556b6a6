import { inject, Service } from '@angular/core';
import { KEY_VALUE_FILES, KeyRange } from '../../platform/key-value-file';
import {
  importEncryptionKey,
  createEncryptionKey,
  encryptText,
  decryptText,
} from '../../platform/encryption';
import { Secrets } from './secrets';

/** The screens' own caches, each one value. */
export const CACHE_DICT = {
  DASHBOARD: 'DASHBOARD',
  CURRENT_HOME: 'CURRENT_HOME',

  EPG_DATA: 'EPG_DATA',
  APP_LANGUAGE: 'APP_LANGUAGE',
} as const;

/** They belong to the phone, not to its user: sign-out leaves them, and nobody needs to hide them. */
export const phoneCacheKeys = new Set<string>([CACHE_DICT.APP_LANGUAGE, '__osgnl_legacy_fix']);

interface CacheDocument {
  _id?: string;
  room_id?: unknown;
}

/**
 * The last known records of the user's homes, so that screens can show them at once and without
 * the cloud. All of it is encrypted; callers keep their records, the cache stores copies.
 */
@Service()
export class CacheStoreService {
  private readonly secrets = inject(Secrets);
  private readonly file = inject(KEY_VALUE_FILES)('wubo_cache');
  private encryptionKey = this.secrets.whenLoaded.then(() => this.loadOrCreateKey());
  private turn: Promise<unknown> = Promise.resolve();
  /** What was read since the last change: whoever asks for it again has it at once. */
  private readonly recentReads = new Map<string, Promise<string[]>>();

  /** Stores a document under type, owner and its own id; that key becomes the stored `_id`. */
  add(type: string, id: string, doc: object): Promise<void> {
    return this.write([withKeyAsId(documentKey(type, id, doc), doc)]);
  }

  async update(type: string, id: string, doc: CacheDocument | null): Promise<void> {
    if (doc) await this.write([withKeyAsId([type, id, doc._id ?? ''].join('_'), doc)]);
  }

  async check<Doc>(type: string, id: string, doc: CacheDocument): Promise<Doc | undefined> {
    const docId = doc.room_id ?? doc._id ?? '';
    return this.getPlainData([type, id, docId].join('_'));
  }

  /** Exchanges a whole family at once: nobody reads half of it. */
  replaceAll(type: string, id: string, docs: object[]): Promise<void> {
    return this.write(
      docs.map((doc) => withKeyAsId(documentKey(type, id, doc), doc)),
      familyKeys(type, id),
    );
  }

  removeADoc(type: string, id: string, docId: string): Promise<void> {
    return this.write([], [[type, id, docId].join('_')]);
  }

  removeAll(type: string, id: string): Promise<void> {
    return this.write([], familyKeys(type, id));
  }

  /** The family's documents in ascending order of their keys. */
  async getADoc<Doc>(type: string, id: string): Promise<Doc[] | undefined> {
    try {
      return await this.read<Doc>(...familyKeys(type, id));
    } catch (error) {
      console.error(`The cache of ${type} cannot be read`, error);
      return undefined;
    }
  }

  /** Keeps a codeset that is stored already, unless forced. */
  async downloadRemote(codeset: CacheDocument | null, force = false): Promise<void> {
    if (!codeset) return;
    const key = `codeset_${codeset._id}`;
    try {
      const known = force ? undefined : await this.getPlainData<CacheDocument>(key);
      if (!known?._id) await this.write([withKeyAsId(key, codeset)]);
    } catch (error) {
      console.error('The codeset cannot be stored', error);
    }
  }

  setCacheData(key: string, value: unknown, suffix = ''): Promise<void> {
    return this.setPlainData(key + suffix, value);
  }

  getCacheData<Value>(key: string): Promise<Value | undefined> {
    return this.getPlainData(key);
  }

  async setPlainData(key: string, value: unknown): Promise<void> {
    if (phoneCacheKeys.has(key)) localStorage.setItem(key, JSON.stringify(value));
    else await this.write([[key, value]]);
  }

  async getPlainData<Value>(key: string): Promise<Value | undefined> {
    if (!phoneCacheKeys.has(key)) return (await this.read<Value>(key))[0];
    return (JSON.parse(localStorage.getItem(key) ?? 'null') as Value | null) ?? undefined;
  }

  clearCache(keys: string[] = Object.values(CACHE_DICT)): Promise<void> {
    return this.write([], keys);
  }

  /** Ends with a user's session: what is stored until now can never be read again. */
  eraseAll(): Promise<void> {
    this.encryptionKey = this.createKey();
    return this.write([], [{ from: '', below: '\uffff' }]);
  }

  private async write(
    entries: [key: string, value: unknown][],
    remove: KeyRange[] = [],
  ): Promise<void> {
    this.recentReads.clear();
    const texts = entries.map(([, value]) => JSON.stringify(value));
    const key = this.encryptionKey;
    const encrypted = Promise.all(texts.map(async (text) => encryptText(await key, text)));
    await this.inTurn(encrypted, (values) =>
      this.file.write({ drop: remove, put: entries.map(([name], at) => [name, values[at]]) }),
    );
  }

  private async read<Value>(...keys: KeyRange[]): Promise<Value[]> {
    const name = JSON.stringify(keys);
    const texts = this.recentReads.get(name) ?? this.readEncrypted(keys);
    this.recentReads.set(name, texts);
    // What failed may succeed the next time.
    texts.catch(() => this.recentReads.delete(name));
    return (await texts).map((text) => JSON.parse(text) as Value);
  }

  private async readEncrypted(keys: KeyRange[]): Promise<string[]> {
    const key = this.encryptionKey;
    const encrypted = await this.inTurn(key, () => this.file.read(...keys));
    const texts = await Promise.all(
      // What was sealed under a key that is gone, after a restored backup say, is not there.
      encrypted.map(async (each) =>
        decryptText(await key, each as Uint8Array<ArrayBuffer>).catch(() => ''),
      ),
    );
    return texts.filter(Boolean);
  }

  /** Starts reads and writes in the order of the calls, however long a value takes to seal. */
  private async inTurn<Ready, Result>(
    ready: Promise<Ready>,
    start: (ready: Ready) => Promise<Result>,
  ): Promise<Result> {
    const before = this.turn;
    const started = ready.then(async (value) => {
      await before;
      return { result: start(value) };
    });
    // Without its values: each turn would hold those of all turns before.
    this.turn = Promise.allSettled([before, started]).then(() => undefined);
    return (await started).result;
  }

  private loadOrCreateKey(): Promise<CryptoKey> {
    const stored = this.secrets.get('wubo_cacheKey');
    return stored ? importEncryptionKey(stored) : this.createKey();
  }

  private async createKey(): Promise<CryptoKey> {
    const created = await createEncryptionKey(true);
    this.secrets.set('wubo_cacheKey', await crypto.subtle.exportKey('jwk', created));
    return created;
  }
}

function documentKey(type: string, id: string, { room_id, _id }: CacheDocument): string {
  const docId = room_id && typeof room_id !== 'object' ? room_id : _id;
  return [type, id, docId ?? ''].join('_');
}

const withKeyAsId = (key: string, doc: object): [string, object] => [key, { ...doc, _id: key }];

/** Provider 1 is no part of provider 12; without an owner the family is the whole type. */
function familyKeys(type: string, id: string): KeyRange[] {
  const prefix = id ? `${type}_${id}` : type;
  return [prefix, { from: `${prefix}_`, below: `${prefix}\`` }];
}
