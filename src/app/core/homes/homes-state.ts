import { computed, inject, linkedSignal, Service } from '@angular/core';
import { EventsService } from '../events.service';
import { Home } from '../model/home';
import { User } from '../model/user';
import { newestOnly } from '../pages/attempts';
import { Reading } from '../pages/reading';
import { whenOnline } from '../pages/when-online';
import { DataService } from '../rest/data.service';
import { SessionService } from '../rest/session.service';
import { isWhole } from '../rest/shape';
import { CacheStoreService } from '../storage/cache-store.service';
import { LocalService } from '../storage/local.service';
import { KeptRecords } from './kept-records';
import { TyService } from '../cameras/ty.service';

/**
 * The user's homes as last read, for every screen that shows them. The records are shared, and stay
 * the same ones when they are read again: whoever changes one in place calls `changed`.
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
  private readonly newest = newestOnly();
  private readonly newestAccount = newestOnly();
  private isReading = false;

  /** Undefined until a first answer came. */
  readonly homes = this.ofSession<Home[]>();
  /** The record of the home in use; the one shown last stays until a newer one is known. */
  readonly current = this.ofSession<Home>();
  private readonly failed = this.ofSession<boolean>();

  /** The homes as `ui-reading-row` takes them. */
  readonly reading: Pick<Reading<Home[]>, 'value' | 'state' | 'load'> = {
    value: this.homes,
    state: computed(() => (this.homes() ? 'read' : this.failed() ? 'failed' : 'loading')),
    load: () => this.load(false),
  };

  constructor() {
    let asking = false;
    this.events.subscribe('forbidden', () => {
      if (asking) return;
      asking = true;
      this.refresh(() => (asking = false));
    });
    this.events.subscribe('__resumed', () => {
      if (!this.local.getToken()) return;
      if (this.homes()) this.refresh();
      this.followAccount();
    });
    whenOnline(() => (this.homes() || this.failed()) && this.refresh());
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

  /** The cloud has agreed to a change in one of the records. */
  changed() {
    this.outdate();
    this.show();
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
    this.keep(this.renewed(home));
    this.show();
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
    this.changed();
  }

  /** Forgets a home that the user has left or deleted; the default one takes its place in use. */
  remove(gone: Home) {
    const isOther = (id: string) => id !== gone._id;
    const isInUse = this.local.getCurrentHome() === gone._id;
    const ids = this.homes()?.map(({ _id }) => _id) ?? this.local.getUser().homes ?? [];
    this.own(ids.filter(isOther));
    this.homes.update((homes) => homes?.filter(({ _id }) => isOther(_id)));
    this.show();
    this.outdate();
    if (isInUse) this.fallBack();
  }

  private take(fresh: Home[]) {
    const current = this.local.getCurrentHome();
    const homes = fresh.map((home) => this.renewed(home));
    // What a part of the list lacks is not gone.
    const whole = isWhole(fresh);
    if (whole) this.own(homes.map(({ _id }) => _id));
    this.homes.set(homes);
    this.show();
    const inUse = homes.find(({ _id }) => _id === current);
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

  /** Open pages hold the known record and its list of members: both take over what is new. */
  private renewed(fresh: Home): Home {
    const records = [...(this.homes() ?? []), this.current()];
    const known = records.find((record) => record?._id === fresh._id);
    if (!known || known === fresh) return fresh;
    const { other_users: members } = known;
    Object.assign(known, fresh);
    if (!members || !fresh.other_users) return known;
    members.splice(0, members.length, ...fresh.other_users);
    return Object.assign(known, { other_users: members });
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
    for (const home of this.homes() ?? []) home.isDefault = home._id === defaultHome;
    this.homes.update((homes) => homes);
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
