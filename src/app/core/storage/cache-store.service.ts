import { inject, Service } from '@angular/core';
import { KEY_VALUE_FILES, KeyRange } from '../../platform/key-value-file';
import {
  importEncryptionKey,
  createEncryptionKey,
  encryptText,
  decryptText,
} from '../../platform/encryption';
import { Secrets } from './secrets';

/** Keys under which screens cache a single value. */
export const CACHE_DICT = {
  DASHBOARD: 'DASHBOARD',
  CURRENT_HOME: 'CURRENT_HOME',

  EPG_DATA: 'EPG_DATA',
  APP_LANGUAGE: 'APP_LANGUAGE',
} as const;

/** Values of the phone, not of the user: stored unencrypted and kept at sign-out. */
export const phoneCacheKeys = new Set<string>([CACHE_DICT.APP_LANGUAGE, '__osgnl_legacy_fix']);

interface CacheDocument {
  _id?: string;
  room_id?: unknown;
}

/**
 * Encrypted cache of the user's homes, so that screens can show them at once and without the cloud.
 * Documents are copied when stored.
 */
@Service()
export class CacheStoreService {
  private readonly secrets = inject(Secrets);
  private readonly file = inject(KEY_VALUE_FILES)('wubo_cache');
  private encryptionKey = this.secrets.whenLoaded.then(() => this.loadOrCreateKey());
  private lastStarted: Promise<void> = Promise.resolve();
  /** Results of reads since the last write. */
  private readonly recentReads = new Map<string, Promise<string[]>>();

  /**
   * Stores a document under its type, owner and own id. The joined key becomes the stored `_id`.
   */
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

  /** Replaces all documents of a type and owner in one transaction. */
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

  /** Returns the documents of a type and owner, sorted by key. */
  async getADoc<Doc>(type: string, id: string): Promise<Doc[] | undefined> {
    try {
      return await this.read<Doc>(...familyKeys(type, id));
    } catch (error) {
      console.error(`Reading cached ${type} failed`, error);
      return undefined;
    }
  }

  /** Stores a codeset unless it is stored already. `force` overwrites it. */
  async downloadRemote(codeset: CacheDocument | null, force = false): Promise<void> {
    if (!codeset) return;
    const key = `codeset_${codeset._id}`;
    try {
      const stored = force ? undefined : await this.getPlainData<CacheDocument>(key);
      if (!stored?._id) await this.write([withKeyAsId(key, codeset)]);
    } catch (error) {
      console.error('Storing the codeset failed', error);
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

  /** Call after the encryption key could be read at last. */
  reloadKey() {
    this.recentReads.clear();
    this.encryptionKey = this.loadOrCreateKey();
  }

  /**
   * Deletes everything at sign-out and replaces the encryption key, so that copies of the file are
   * unreadable.
   */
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
    const encrypted = this.encryptionKey.then((key) =>
      Promise.all(texts.map((text) => encryptText(key, text))),
    );
    await this.startInOrder(encrypted, async (values) => {
      // The stored values will be readable again.
      if (this.secrets.isUnread('wubo_cacheKey')) return;
      await this.file.write({
        drop: remove,
        put: entries.map(([name], at) => [name, values[at]]),
      });
    });
  }

  private async read<Value>(...keys: KeyRange[]): Promise<Value[]> {
    const name = JSON.stringify(keys);
    const texts = this.recentReads.get(name) ?? this.readEncrypted(keys);
    this.recentReads.set(name, texts);
    // Retry a failed read on the next call.
    texts.catch(() => this.recentReads.delete(name));
    return (await texts).map((text) => JSON.parse(text) as Value);
  }

  private async readEncrypted(keys: KeyRange[]): Promise<string[]> {
    const key = this.encryptionKey;
    const encrypted = await this.startInOrder(key, () => this.file.read(...keys));
    const texts = await Promise.all(
      // Skip values of a lost key, for example after a backup was restored.
      encrypted.map(async (value) =>
        decryptText(await key, value as Uint8Array<ArrayBuffer>).catch(() => ''),
      ),
    );
    return texts.filter(Boolean);
  }

  /** Starts reads and writes in the order of the calls, however long a value takes to encrypt. */
  private async startInOrder<Input, Result>(
    input: Promise<Input>,
    operation: (input: Input) => Promise<Result>,
  ): Promise<Result> {
    const previousStarted = this.lastStarted;
    const started = Promise.withResolvers<void>();
    this.lastStarted = started.promise;
    try {
      const [value] = await Promise.all([input, previousStarted]);
      return operation(value);
    } finally {
      void previousStarted.then(started.resolve);
    }
  }

  private loadOrCreateKey(): Promise<CryptoKey> {
    const stored = this.secrets.get('wubo_cacheKey');
    if (stored) return importEncryptionKey(stored);
    return this.secrets.isUnread('wubo_cacheKey') ? createEncryptionKey(false) : this.createKey();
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

/**
 * The "_" keeps provider 1 apart from provider 12. Without an owner, all documents of the type
 * match.
 */
function familyKeys(type: string, id: string): KeyRange[] {
  const prefix = id ? `${type}_${id}` : type;
  return [prefix, { from: `${prefix}_`, below: `${prefix}\`` }];
}
