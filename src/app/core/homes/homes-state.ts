import { computed, inject, linkedSignal, Service } from '@angular/core';
import { EventsService } from '../events.service';
import { Home } from '../model/home';
import { User } from '../model/user';
import { latestOnly } from '../pages/exclusive-request';
import { CloudData } from '../pages/cloud-data';
import { whenOnline } from '../pages/refresh';
import { DataService } from '../rest/data.service';
import { SessionService } from '../rest/session.service';
import { isIntact } from '../rest/schema';
import { CacheStoreService } from '../storage/cache-store.service';
import { LocalService } from '../storage/local.service';
import { HomeCache } from './home-cache';
import { TyService } from '../cameras/ty.service';

/**
 * The user's homes as last read, for every screen that shows them. Records are never changed in place:
 * pages keep an id, look its home up, and tell of changes by `change`.
 */
@Service()
export class HomesState {
  private readonly ds = inject(DataService);
  private readonly events = inject(EventsService);
  private readonly cache = inject(HomeCache);
  private readonly local = inject(LocalService);
  private readonly ps = inject(CacheStoreService);
  private readonly session = inject(SessionService);
  private readonly ty = inject(TyService);
  private readonly newest = latestOnly();
  private readonly newestAccount = latestOnly();
  private isLoading = false;

  /** Undefined until a first answer came. */
  readonly homes = this.sessionSignal<Home[]>();
  /** The record of the home in use; the one shown last stays until a newer one is known. */
  readonly current = this.sessionSignal<Home>();
  private readonly hasFailed = this.sessionSignal<boolean>();
  /** Whether the list is complete: only then is gone what it lacks. */
  private readonly isComplete = this.sessionSignal<boolean>();
  /** Ids of homes that the user has left or deleted on this phone. */
  private readonly leftHere = new Set<string>();

  /** The homes as `ui-data-status-row` takes them. */
  readonly cloudData: Pick<CloudData<Home[]>, 'value' | 'status' | 'load'> = {
    value: this.homes,
    status: computed(() => (this.homes() ? 'read' : this.hasFailed() ? 'failed' : 'loading')),
    load: () => this.load(false),
  };

  constructor() {
    let asking: Promise<void> | undefined;
    this.events.subscribe(
      'forbidden',
      () => (asking ??= new Promise<void>(this.refresh).finally(() => (asking = undefined))),
    );
    const isShown = () => this.homes() ?? this.current() ?? this.hasFailed();
    this.events.subscribe('__resumed', () => {
      if (!this.local.getToken()) return;
      if (isShown()) this.refresh();
      this.refreshAccount();
    });
    this.events.subscribe('data-stale', () => isShown() && this.refresh());
    whenOnline(() => isShown() && this.refresh());
  }

  find = (id: string | undefined): Home | undefined => this.homes()?.find(({ _id }) => _id === id);

  /** Whether others have deleted the home, or taken the user out of it. */
  isGone = (id: string): boolean => !!this.isComplete() && !this.find(id) && !this.leftHere.has(id);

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
    const settle = this.newest((homes?: Home[]) => {
      this.isLoading = false;
      this.hasFailed.set(!homes);
      if (homes) this.setHomes(homes);
    });
    this.isLoading = true;
    this.hasFailed.set(false);
    this.ds.getUserHomes(
      (homes) => {
        settle(homes);
        ended?.();
      },
      () => {
        settle();
        ended?.();
      },
      loader,
      quiet,
    );
  }

  /** Reads the homes again without a word: the user has not asked for them. */
  refresh = (ended?: () => void) => this.load(false, ended, true);

  /** Goes on when something about a home has failed, unless that is gone, which its pages say themselves. */
  unlessGone = (id: string, goOn: () => unknown) => this.refresh(() => this.isGone(id) || goOn());

  /** Takes over what was changed in the account on other phones, such as its default home. */
  refreshAccount() {
    const take = this.newestAccount((account: User) => {
      const { default_home } = account;
      this.local.setUser({ ...this.local.getUser(), ...account });
      if (!default_home || default_home === this.local.getDefaultHome()) return;
      this.local.setDefaultHome(default_home);
      this.markDefault();
    });
    this.ds.getUser(take, () => undefined, false, true);
  }

  /** The cloud has agreed to these changes of a home. An answer under way may still tell otherwise. */
  change(id: string, changes: Partial<Home>) {
    this.patchHome(id, changes);
    this.discardPendingAnswers();
  }

  /** The cloud has locked or unlocked a home. */
  setAwayMode(id: string, away_mode: boolean) {
    this.patchHome(id, { away_mode });
    this.refresh();
  }

  /** Takes what a read of the home in use alone has told. */
  updateCurrent(home: Home) {
    if (home._id !== this.local.getCurrentHome()) return;
    if (this.current()?._id !== home._id) this.setCurrent(home);
    this.patchHome(home._id, home);
  }

  /** The home becomes the one whose devices, rooms and scenes every screen shows. */
  switchTo(home: Home) {
    this.local.setCurrentHome(home._id);
    // Its credentials are those of one home.
    void this.ty.logout();
    this.setCurrent(home);
  }

  /** The account names the home as its default one. */
  makeDefault(home: string) {
    const { homes = [] } = this.local.getUser();
    this.local.setDefaultHome(home);
    this.setUserHomes([...new Set([...homes, home])]);
    this.markDefault();
    this.discardPendingAnswers();
  }

  /** Forgets a home that the user has left or deleted; the default one takes its place in use. */
  remove(gone: Home) {
    const isOther = (id: string) => id !== gone._id;
    const isInUse = this.local.getCurrentHome() === gone._id;
    const ids = this.homes()?.map(({ _id }) => _id) ?? this.local.getUser().homes ?? [];
    this.leftHere.add(gone._id);
    this.setUserHomes(ids.filter(isOther));
    this.homes.update((homes) => homes?.filter(({ _id }) => isOther(_id)));
    this.markDefault();
    this.discardPendingAnswers();
    if (isInUse) this.switchToDefault();
  }

  private setHomes(fresh: Home[]) {
    const current = this.local.getCurrentHome();
    // What a part of the list lacks is not gone.
    const whole = isIntact(fresh);
    if (whole) this.setUserHomes(fresh.map(({ _id }) => _id));
    this.isComplete.set(whole);
    for (const { _id } of fresh) this.leftHere.delete(_id);
    // A read of a single home has told more of it.
    this.homes.set(fresh.map((home) => ({ ...this.findLatest(home._id), ...home })));
    this.markDefault();
    const inUse = this.find(current);
    if (inUse) return this.setCurrent(inUse);
    if (!whole) return;
    // Others have deleted the home in use, or taken the user out of it.
    this.switchToDefault();
    if (this.local.getCurrentHome() !== current) this.events.publish('__entered_home');
  }

  /** What is under way tells how things were before the user's last change. */
  private discardPendingAnswers() {
    this.newestAccount(() => undefined);
    if (this.isLoading) this.refresh();
  }

  private findLatest(id: string) {
    const home = this.current();
    return home?._id === id ? home : this.find(id);
  }

  private patchHome(id: string, changes: Partial<Home>) {
    this.homes.update((homes) =>
      homes?.map((home) => (home._id === id ? { ...home, ...changes } : home)),
    );
    const home = this.current();
    if (home?._id === id) this.setCurrent({ ...home, ...changes });
  }

  /** These are the user's homes now. */
  private setUserHomes(homes: string[]) {
    const { local } = this;
    for (const known of local.getUser().homes ?? [])
      if (!homes.includes(known)) this.cache.remove(known);
    // The cloud names another one, too, when the default home is gone.
    if (!homes.includes(local.getDefaultHome() ?? '')) local.setDefaultHome(homes[0]);
    local.setUser({ ...local.getUser(), homes, default_home: local.getDefaultHome() ?? '' });
  }

  /** The default home, or else the first one, comes into use. */
  private switchToDefault() {
    const homes = this.homes() ?? [];
    const next = homes.find(({ isDefault }) => isDefault) ?? homes[0];
    if (next) return this.switchTo(next);
    this.local.setCurrentHome(undefined);
    this.current.set(undefined);
  }

  /** The records say which of them is the default one, and the screens show them anew. */
  private markDefault() {
    const defaultHome = this.local.getDefaultHome();
    this.homes.update((homes) =>
      homes?.map((home) => ({ ...home, isDefault: home._id === defaultHome })),
    );
  }

  private setCurrent(home: Home) {
    this.current.set(home);
    this.ps
      .setCacheData('CURRENT_HOME', home)
      .catch((error: unknown) => console.error('The home in use was not cached', error));
  }

  /** Nothing of it reaches whoever signs in next. */
  private sessionSignal<Value>() {
    return linkedSignal<number, Value | undefined>({
      source: this.session.endedCount,
      computation: () => undefined,
    });
  }
}
