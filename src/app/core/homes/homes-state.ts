import { computed, inject, linkedSignal, Service } from '@angular/core';
import { EventsService } from '../events.service';
import { Home } from '../model/home';
import { User } from '../model/user';
import { latestOnly } from '../pages/attempts';
import { CloudData } from '../pages/cloud-data';
import { whenOnline } from '../pages/refresh';
import { DataService } from '../rest/data.service';
import { SessionService } from '../rest/session.service';
import { isWhole } from '../rest/shape';
import { CacheStoreService } from '../storage/cache-store.service';
import { LocalService } from '../storage/local.service';
import { KeptRecords } from './kept-records';
import { TyService } from '../cameras/ty.service';

/**
 * The user's homes as last read, for every screen that shows them. Records are never changed in place:
 * pages keep an id, look its home up, and tell of changes by `change`.
 */
@Service()
export class HomesState {
  private readonly ds = inject(DataService);
  private readonly events = inject(EventsService);
  private readonly kept = inject(KeptRecords);
  private readonly local = inject(LocalService);
  private readonly ps = inject(CacheStoreService);
  private readonly session = inject(SessionService);
  private readonly ty = inject(TyService);
  private readonly newest = latestOnly();
  private readonly newestAccount = latestOnly();
  private isReading = false;

  /** Undefined until a first answer came. */
  readonly homes = this.ofSession<Home[]>();
  /** The record of the home in use; the one shown last stays until a newer one is known. */
  readonly current = this.ofSession<Home>();
  private readonly failed = this.ofSession<boolean>();
  /** Whether the list is complete: only then is gone what it lacks. */
  private readonly whole = this.ofSession<boolean>();
  /** Ids of homes that the user has left or deleted on this phone. */
  private readonly leftHere = new Set<string>();

  /** The homes as `ui-reading-row` takes them. */
  readonly reading: Pick<CloudData<Home[]>, 'value' | 'state' | 'load'> = {
    value: this.homes,
    status: computed(() => (this.homes() ? 'read' : this.failed() ? 'failed' : 'loading')),
    load: () => this.load(false),
  };

  constructor() {
    let asking: Promise<void> | undefined;
    this.events.subscribe(
      'forbidden',
      () => (asking ??= new Promise<void>(this.refresh).finally(() => (asking = undefined))),
    );
    const isShown = () => this.homes() ?? this.current() ?? this.failed();
    this.events.subscribe('__resumed', () => {
      if (!this.local.getToken()) return;
      if (isShown()) this.refresh();
      this.followAccount();
    });
    this.events.subscribe('aged', () => isShown() && this.refresh());
    whenOnline(() => isShown() && this.refresh());
  }

  find = (id: string | undefined): Home | undefined => this.homes()?.find(({ _id }) => _id === id);

  /** Whether others have deleted the home, or taken the user out of it. */
  isGone = (id: string): boolean => !!this.whole() && !this.find(id) && !this.leftHere.has(id);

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
      this.isReading = false;
      this.failed.set(!homes);
      if (homes) this.take(homes);
    });
    this.isReading = true;
    this.failed.set(false);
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
  followAccount() {
    const take = this.newestAccount((account: User) => {
      const { default_home } = account;
      this.local.setUser({ ...this.local.getUser(), ...account });
      if (!default_home || default_home === this.local.getDefaultHome()) return;
      this.local.setDefaultHome(default_home);
      this.show();
    });
    this.ds.getUser(take, () => undefined, false, true);
  }

  /** The cloud has agreed to these changes of a home. An answer under way may still tell otherwise. */
  change(id: string, changes: Partial<Home>) {
    this.put(id, changes);
    this.outdate();
  }

  /** The cloud has locked or unlocked a home. */
  lock(id: string, away_mode: boolean) {
    this.put(id, { away_mode });
    this.refresh();
  }

  /** Takes what a read of the home in use alone has told. */
  learn(home: Home) {
    if (home._id !== this.local.getCurrentHome()) return;
    if (this.current()?._id !== home._id) this.keep(home);
    this.put(home._id, home);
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
    this.own([...new Set([...homes, home])]);
    this.show();
    this.outdate();
  }

  /** Forgets a home that the user has left or deleted; the default one takes its place in use. */
  remove(gone: Home) {
    const isOther = (id: string) => id !== gone._id;
    const isInUse = this.local.getCurrentHome() === gone._id;
    const ids = this.homes()?.map(({ _id }) => _id) ?? this.local.getUser().homes ?? [];
    this.leftHere.add(gone._id);
    this.own(ids.filter(isOther));
    this.homes.update((homes) => homes?.filter(({ _id }) => isOther(_id)));
    this.show();
    this.outdate();
    if (isInUse) this.fallBack();
  }

  private take(fresh: Home[]) {
    const current = this.local.getCurrentHome();
    // What a part of the list lacks is not gone.
    const whole = isWhole(fresh);
    if (whole) this.own(fresh.map(({ _id }) => _id));
    this.whole.set(whole);
    for (const { _id } of fresh) this.leftHere.delete(_id);
    // A read of a single home has told more of it.
    this.homes.set(fresh.map((home) => ({ ...this.known(home._id), ...home })));
    this.show();
    const inUse = this.find(current);
    if (inUse) return this.keep(inUse);
    if (!whole) return;
    // Others have deleted the home in use, or taken the user out of it.
    this.fallBack();
    if (this.local.getCurrentHome() !== current) this.events.publish('__entered_home');
  }

  /** What is under way tells how things were before the user's last change. */
  private outdate() {
    this.newestAccount(() => undefined);
    if (this.isReading) this.refresh();
  }

  private known(id: string) {
    const home = this.current();
    return home?._id === id ? home : this.find(id);
  }

  private put(id: string, changes: Partial<Home>) {
    this.homes.update((homes) =>
      homes?.map((home) => (home._id === id ? { ...home, ...changes } : home)),
    );
    const home = this.current();
    if (home?._id === id) this.keep({ ...home, ...changes });
  }

  /** These are the user's homes now. */
  private own(homes: string[]) {
    const { local } = this;
    for (const known of local.getUser().homes ?? [])
      if (!homes.includes(known)) this.kept.drop(known);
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

  /** The records say which of them is the default one, and the screens show them anew. */
  private show() {
    const defaultHome = this.local.getDefaultHome();
    this.homes.update((homes) =>
      homes?.map((home) => ({ ...home, isDefault: home._id === defaultHome })),
    );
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
    });
  }
}
