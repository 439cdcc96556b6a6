/*
 * Keeps copies of a home's lists in the cache store. Rejected calls do not reach the caller:
 * writes log them, and a failed read gives undefined, like a list that was not found.
 */
import { inject, Service } from '@angular/core';
import { CacheStoreService } from '../storage/cache-store.service';

/**
 * `remove` goes through these names, so a list added here is cleared too.
 */
const listNames = ['devices', 'remotes', 'scenes'] as const;
export type HomeListName = (typeof listNames)[number];

/**
 * For example `home_devices_lake`, which keeps homes apart.
 */
const keyOf = (name: HomeListName, home: string) => `home_${name}_${home}`;

/** The last lists of each home, shown until the cloud responds and while it is unreachable. */
@Service()
export class HomeCache {
  private readonly ps = inject(CacheStoreService);

  save(name: HomeListName, home: string, list: unknown) {
    this.ps
      .setPlainData(keyOf(name, home), list)
      .catch((error: unknown) => console.error(`The list of ${name} could not be cached`, error));
  }

  load = <List>(name: HomeListName, home: string): Promise<List | undefined> =>
    this.ps.getPlainData<List>(keyOf(name, home)).catch(() => undefined);

  remove(home: string) {
    this.ps
      .clearCache(listNames.map((name) => keyOf(name, home)))
      .catch((error: unknown) =>
        console.error('A home could not be removed from the cache', error),
      );
  }
}
