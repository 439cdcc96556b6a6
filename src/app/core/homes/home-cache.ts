import { inject, Service } from '@angular/core';
import { CacheStoreService } from '../storage/cache-store.service';

const listNames = ['devices', 'remotes', 'scenes'] as const;
/** What a home holds, as the cloud lists it. */
export type HomeListName = (typeof listNames)[number];

const keyOf = (kind: HomeListName, home: string) => `home_${kind}_${home}`;

/** What each of the user's homes held last, for starts without the cloud and for screens that cannot wait. */
@Service()
export class HomeCache {
  private readonly ps = inject(CacheStoreService);

  save(kind: HomeListName, home: string, list: unknown) {
    this.ps
      .setPlainData(keyOf(kind, home), list)
      .catch((error: unknown) => console.error(`The ${kind} were not cached`, error));
  }

  load = <List>(kind: HomeListName, home: string): Promise<List | undefined> =>
    this.ps.getPlainData<List>(keyOf(kind, home)).catch(() => undefined);

  /** The home is none of the user's any more. */
  remove(home: string) {
    this.ps
      .clearCache(listNames.map((kind) => keyOf(kind, home)))
      .catch((error: unknown) => console.error('A home stays in the cache', error));
  }
}
