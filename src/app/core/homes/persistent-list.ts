import { inject } from '@angular/core';
import { CacheStoreService } from '../storage/cache-store.service';

/**
 * What is still to be brought to an end, also after the application was closed: a short list, kept
 * encrypted until its user signs out. A new item takes the place of the one with the same id.
 */
export function persistentList<Item>(key: string, idOf: (item: Item) => string) {
  const cache = inject(CacheStoreService);
  let changing: Promise<unknown> = Promise.resolve();

  const all = async () => (await cache.getPlainData<Item[]>(key).catch(() => undefined)) ?? [];
  const change = (id: string, items: Item[]) => {
    changing = changing.then(async () => {
      const others = (await all()).filter((one) => idOf(one) !== id);
      await cache
        .setPlainData(key, [...others, ...items])
        .catch((error: unknown) => console.error(`${key} was not kept`, error));
    });
    return changing;
  };
  return {
    all,
    /** Resolves when it is written down. */
    put: (item: Item) => change(idOf(item), [item]),
    remove: (id: string) => change(id, []),
  };
}
