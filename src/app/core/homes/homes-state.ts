import { inject, linkedSignal, Service } from '@angular/core';
import { EventsService } from '../events.service';
import { Home } from '../model/home';
import { newestOnly } from '../pages/attempts';
import { DataService } from '../rest/data.service';
import { SessionService } from '../rest/session.service';
import { isWhole } from '../rest/shape';
import { CacheStoreService } from '../storage/cache-store.service';
import { LocalService } from '../storage/local.service';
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

  constructor() {
    let asking = false;
    this.events.subscribe('forbidden', () => {
      if (asking) return;
      asking = true;
      this.refresh(() => (asking = false));
    });
  }

  /** The home in use is known from the cache before the cloud answers. */
  loadCached() {
    this.ps
      .getCacheData<Home>('CURRENT_HOME')
      .then((home) => {
        if (home?._id === this.local.getCurrentHome() && !this.current()) this.current.set(home);
      })
      .catch((error: unknown) => console.info('No home in the cache', error));
  }

  load(loader: boolean, ended?: () => void, quiet = false) {
    const take = this.newest((homes: Home[]) => this.take(homes));
    this.ds.getUserHomes(
      (homes) => {
        take(homes);
        ended?.();
      },
      () => ended?.(),
      loader,
      quiet,
    );
  }

  /** Reads the homes again without a word: the user has not asked for them. */
  refresh = (ended?: () => void) => this.load(false, ended, true);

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
    this.refresh();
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
    const { homes = [] } = this.local.getUser();
    this.local.setDefaultHome(home);
    // It may be new, and missing in an answer under way.
    this.newest(() => undefined);
    this.own([...new Set([...homes, home])]);
    this.mark(this.homes() ?? []);
    this.changed();
  }

  /** Forgets a home that the user has left or deleted; the default one takes its place in use. */
  remove(gone: Home) {
    // An answer under way may still list the home.
    this.newest(() => undefined);
    const isOther = (id: string) => id !== gone._id;
    const isInUse = this.local.getCurrentHome() === gone._id;
    const ids = this.homes()?.map(({ _id }) => _id) ?? this.local.getUser().homes ?? [];
    this.own(ids.filter(isOther));
    this.homes.update((homes) => homes?.filter(({ _id }) => isOther(_id)));
    this.mark(this.homes() ?? []);
    if (isInUse) this.fallBack();
  }

  private take(homes: Home[]) {
    const current = this.local.getCurrentHome();
    // What a part of the list lacks is not gone.
    const whole = isWhole(homes);
    if (whole) this.own(homes.map(({ _id }) => _id));
    this.mark(homes);
    this.homes.set(homes);
    const inUse = homes.find(({ _id }) => _id === current);
    if (inUse) return this.keep(inUse);
    if (!whole) return;
    // Others have deleted the home in use, or taken the user out of it.
    this.fallBack();
    if (this.local.getCurrentHome() !== current) this.events.publish('__entered_home');
  }

  /** These are the user's homes now. */
  private own(homes: string[]) {
    const { local } = this;
    // The cloud names another one, too, when the default home is gone.
    if (!homes.includes(local.getDefaultHome() ?? '')) local.setDefaultHome(homes[0]);
    local.setUser({ ...local.getUser(), homes, default_home: local.getDefaultHome() ?? '' });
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
