import { inject, linkedSignal, Service } from '@angular/core';
import { newestOnly } from './attempts';
import { CacheStoreService } from './cache-store.service';
import { DataService } from './data.service';
import { EventsService } from './events.service';
import { LocalService } from './local.service';
import { Home } from './model/home';
import { SessionService } from './session.service';
import { TyService } from './ty.service';

/**
 * The user's homes as last read, for every screen that shows them. The records are shared: whoever
 * changes one in place calls `changed`.
 */
@Service()
export class HomesState {
  private readonly ds = inject(DataService);
  private readonly events = inject(EventsService);
  private readonly local = inject(LocalService);
  private readonly ps = inject(CacheStoreService);
  private readonly session = inject(SessionService);
  private readonly ty = inject(TyService);
  private readonly newest = newestOnly();

  /** Undefined until a first answer came. */
  readonly homes = this.ofSession<Home[]>();
  /** The record of the home in use; the one shown last stays until a newer one is known. */
  readonly current = this.ofSession<Home>();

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
    const take = this.newest((homes: Home[]) => this.take(homes));
    this.ds.getUserHomes(
      (homes) => {
        take(homes);
        ended?.(true);
      },
      () => ended?.(false),
      loader,
    );
  }

  /** Shows again what was changed in one of the records. */
  changed() {
    this.homes.update((homes) => homes);
    const home = this.current();
    if (home) this.keep(home);
  }

  /** The cloud has locked or unlocked a home. An answer under way may still tell otherwise. */
  lock(id: string, away_mode: boolean) {
    const home = this.current();
    if (home?._id === id) this.learn({ ...home, away_mode });
    this.load(false);
  }

  /** Takes what a read of the home in use alone has told. */
  learn(home: Home) {
    if (home._id !== this.local.getCurrentHome()) return;
    const records = [...(this.homes() ?? []), this.current()];
    const known = records.find((record) => record?._id === home._id);
    this.current.set(Object.assign(known ?? {}, home));
    this.changed();
  }

  /** The home becomes the one whose devices, rooms and scenes every screen shows. */
  enter(home: Home) {
    this.local.setCurrentHome(home._id);
    // Its credentials are those of one home.
    void this.ty.logout();
    this.keep(home);
  }

  /** The account names the home as its default one. */
  makeDefault(home: string) {
    this.local.setDefaultHome(home);
    this.local.setUser({ ...this.local.getUser(), default_home: home });
    this.mark(this.homes() ?? []);
    this.changed();
  }

  /** Forgets a home that the user has left or deleted; the default one takes its place in use. */
  remove(gone: Home) {
    const { local } = this;
    // An answer under way may still list the home.
    this.newest(() => undefined);
    const isOther = (id: string) => id !== gone._id;
    const user = local.getUser();
    const ids = this.homes()?.map(({ _id }) => _id) ?? user.homes ?? [];
    if (local.getDefaultHome() === gone._id) local.setDefaultHome(undefined);
    local.setUser({
      ...user,
      homes: ids.filter(isOther),
      default_home: local.getDefaultHome() ?? '',
    });
    this.homes.update((homes) => homes?.filter(({ _id }) => isOther(_id)));
    if (local.getCurrentHome() === gone._id) this.fallBack();
  }

  private take(homes: Home[]) {
    this.mark(homes);
    this.homes.set(homes);
    const inUse = homes.find(({ _id }) => _id === this.local.getCurrentHome());
    if (inUse) return this.keep(inUse);
    // Others have deleted the home in use, or taken the user out of it.
    this.fallBack();
    if (homes.length) this.events.publish('__entered_home');
  }

  /** The default home, or else the first one, comes into use. */
  private fallBack() {
    const homes = this.homes() ?? [];
    const next = homes.find(({ isDefault }) => isDefault) ?? homes[0];
    if (next) return this.enter(next);
    this.local.setCurrentHome(undefined);
    this.current.set(undefined);
  }

  private mark(homes: Home[]) {
    const defaultHome = this.local.getDefaultHome();
    for (const home of homes) home.isDefault = home._id === defaultHome;
  }

  private keep(home: Home) {
    this.current.set(home);
    this.ps
      .setCacheData('CURRENT_HOME', home)
      .catch((error: unknown) => console.error('The home in use was not cached', error));
  }

  /** Nothing of it reaches whoever signs in next. */
  private ofSession<Value>() {
    return linkedSignal<number, Value | undefined>({
      source: this.session.ended,
      computation: () => undefined,
      equal: () => false,
    });
  }
}
