import { inject } from '@angular/core';
import { CacheStoreService } from '../storage/cache-store.service';
import { PersistentListKey } from '../storage/unfinished-work';
import { taskQueue } from '../task-queue';

/**
 * A short list of unfinished work that survives a restart. It is encrypted, and kept for its user over a
 * sign-out. A new item replaces the one with the same id.
 */
export function persistentList<Item>(key: PersistentListKey, idOf: (item: Item) => string) {
  const cache = inject(CacheStoreService);
  const runChange = taskQueue();

  const all = async () => (await cache.getPlainData<Item[]>(key).catch(() => undefined)) ?? [];
  const change = (id: string, items: Item[]) =>
    runChange(async () => {
      const others = (await all()).filter((item) => idOf(item) !== id);
      await cache
        .setPlainData(key, [...others, ...items])
        .catch((error: unknown) => console.error(`${key} could not be stored`, error));
    });
  return {
    all,
    /** Resolves when the item is stored. */
    put: (item: Item) => change(idOf(item), [item]),
    remove: (id: string) => change(id, []),
  };
}
