import { InjectionToken } from '@angular/core';

/** One key, or all keys from one up to, but without, another. */
export type KeyRange = string | { from: string; below: string };

/** A key-value file of the web view. Calls take effect in their order. */
export interface KeyValueFile {
  /** The values that are there, in the order asked for and by key, all out of one transaction. */
  read(...keys: KeyRange[]): Promise<unknown[]>;
  /** Drops first, then puts, all of it or nothing. */
  write(change: { drop?: KeyRange[]; put?: [key: string, value: unknown][] }): Promise<void>;
}

class IndexedDbFile implements KeyValueFile {
  private database: Promise<IDBDatabase>;

  constructor(private readonly name: string) {
    this.database = this.open();
  }

  async read(...keys: KeyRange[]): Promise<unknown[]> {
    const values = (await this.database).transaction('values').objectStore('values');
    const found = await Promise.all(
      keys.map((each) => resultOf<unknown[]>(values.getAll(toIdbRange(each)))),
    );
    return found.flat();
  }

  async write({ drop = [], put = [] }: Parameters<KeyValueFile['write']>[0]) {
    const transaction = (await this.database).transaction('values', 'readwrite');
    const values = transaction.objectStore('values');
    for (const keys of drop) values.delete(toIdbRange(keys));
    for (const [key, value] of put) values.put(value, key);
    return new Promise<void>((resolve, reject) => {
      transaction.oncomplete = () => resolve();
      transaction.onabort = () => reject(transaction.error ?? new Error('Not written'));
    });
  }

  private async open(): Promise<IDBDatabase> {
    const request = indexedDB.open(this.name);
    request.onupgradeneeded = () => request.result.createObjectStore('values');
    const database = await resultOf(request);
    // iOS closes it under an application that was in the background for long.
    database.onclose = () => (this.database = this.open());
    return database;
  }
}

const toIdbRange = (keys: KeyRange) =>
  typeof keys === 'string' ? keys : IDBKeyRange.bound(keys.from, keys.below, false, true);

const resultOf = <Result>(request: IDBRequest<Result>) =>
  new Promise<Result>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error ?? new Error('Not read'));
  });

export const KEY_VALUE_FILES = new InjectionToken<(name: string) => KeyValueFile>('files', {
  factory: () => (name) => new IndexedDbFile(name),
});
