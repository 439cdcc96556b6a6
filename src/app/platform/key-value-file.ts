import { InjectionToken } from '@angular/core';

/** A single key, or all keys from `from` up to `below`, which is excluded. */
export type KeyRange = string | { from: string; below: string };

/** A key-value store in the web view. Operations take effect in the order of the calls. */
export interface KeyValueFile {
  /**
   * Returns the existing values, in the order of the ranges and sorted by key, from one
   * transaction.
   */
  read(...keys: KeyRange[]): Promise<unknown[]>;
  /** Deletes, then stores, in one transaction. */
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
      transaction.onabort = () =>
        reject(transaction.error ?? new Error('The transaction was aborted'));
    });
  }

  private async open(): Promise<IDBDatabase> {
    const request = indexedDB.open(this.name);
    request.onupgradeneeded = () => request.result.createObjectStore('values');
    const database = await resultOf(request);
    // iOS closes the database when the application was in the background for long.
    database.onclose = () => (this.database = this.open());
    return database;
  }
}

const toIdbRange = (keys: KeyRange) =>
  typeof keys === 'string' ? keys : IDBKeyRange.bound(keys.from, keys.below, false, true);

const resultOf = <Result>(request: IDBRequest<Result>) =>
  new Promise<Result>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error ?? new Error('The request failed'));
  });

export const KEY_VALUE_FILES = new InjectionToken<(name: string) => KeyValueFile>('files', {
  factory: () => (name) => new IndexedDbFile(name),
});
