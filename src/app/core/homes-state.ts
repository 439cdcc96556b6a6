import { inject, Service, signal } from '@angular/core';
import { CacheStoreService } from './cache-store.service';
import { DataService } from './data.service';
import { LocalService } from './local.service';
import { Home } from './model/home';

/**
 * The user's homes as last read, for every screen that shows them. The records are shared: whoever
 * changes one in place calls `changed`.
 */
@Service()
export class HomesState {
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly ps = inject(CacheStoreService);

  /** Undefined until a first answer came. */
  readonly homes = signal<Home[] | undefined>(undefined, { equal: () => false });
  /** The record of the home in use; the one shown last stays until a newer one is known. */
  readonly current = signal<Home | undefined>(undefined, { equal: () => false });

  /** The home in use is known from the cache before the cloud answers. */
  loadCached() {
    this.ps
      .getCacheData<Home>('CURRENT_HOME')
      .then((home) => {
        if (home?._id === this.local.getCurrentHome() && !this.current()) this.current.set(home);
      })
      .catch((error: unknown) => console.info('No home in the cache', error));
  }

  load(loader: boolean, ended?: (loaded: boolean) => void) {
    this.ds.getUserHomes(
      (homes) => {
        this.take(homes);
        ended?.(true);
      },
      () => ended?.(false),
      loader,
    );
  }

  /** Shows again what was changed in one of the records. */
  changed() {
    this.homes.update((homes) => homes);
    this.current.update((home) => home);
  }

  /** The home becomes the one whose devices, rooms and scenes every screen shows. */
  enter(home: Home) {
    this.local.setCurrentHome(home._id);
    this.keep(home);
  }

  private take(homes: Home[]) {
    const defaultHome = this.local.getDefaultHome();
    for (const home of homes) home.isDefault = home._id === defaultHome;
    this.homes.set(homes);
    if (homes.length === 1 && !this.local.getCurrentHome()) this.enter(homes[0]!);
    const inUse = homes.find(({ _id }) => _id === this.local.getCurrentHome());
    if (inUse) this.keep(inUse);
  }

  private keep(home: Home) {
    this.current.set(home);
    this.ps
      .setCacheData('CURRENT_HOME', home)
      .catch((error: unknown) => console.error('The home in use was not cached', error));
  }
}
