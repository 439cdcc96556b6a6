import { computed, inject, linkedSignal, Service } from '@angular/core';
import { EventsService } from '../events.service';
import { Home } from '../model/home';
import { HttpErrorObject, isResponseLost, makeErrObj } from '../model/http-error';
import { User } from '../model/user';
import { latestOnly } from '../pages/exclusive-request';
import { CloudData } from '../pages/cloud-data';
import { whenOnline } from '../pages/refresh';
import { Request } from '../requests';
import { DataService } from '../rest/data.service';
import { SessionService } from '../rest/session.service';
import { isIntact } from '../rest/schema';
import { CacheStoreService } from '../storage/cache-store.service';
import { LocalService } from '../storage/local.service';
import { HomeCache } from './home-cache';
import { TyService } from '../cameras/ty.service';

/**
 * The user's homes. The records are immutable: pages keep an id, look up its home, and report changes
 * with `change`.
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
  private readonly ifLatestList = latestOnly();
  private readonly ifLatestAccount = latestOnly();
  private isLoading = false;
  private waiting: ((isLoaded: boolean) => void)[] = [];

  /** Undefined until the first response. */
  readonly homes = this.sessionSignal<Home[]>();
  /**
   * The record of the current home; after switching, the previous one stays until the new one is known.
   */
  readonly current = this.sessionSignal<Home>();
  private readonly hasFailed = this.sessionSignal<boolean>();
  /** Only a complete list proves that a missing home is gone. */
  private readonly isComplete = this.sessionSignal<boolean>();
  /** The homes that the user has left or deleted on this phone. */
  private readonly leftHere = new Set<string>();
  /** The homes that the user is leaving; each function is told whether the newest list lacks the home. */
  private readonly departures = new Map<string, (hasLeft: boolean) => void>();

  /** The homes for `ui-data-status-row`. */
  readonly cloudData: Pick<CloudData<Home[]>, 'value' | 'status' | 'load'> = {
    value: this.homes,
    status: computed(() => (this.homes() ? 'loaded' : this.hasFailed() ? 'failed' : 'loading')),
    load: () => this.load(false),
  };

  constructor() {
    let refreshing: Promise<boolean> | undefined;
    this.events.subscribe(
      'forbidden',
      () =>
        (refreshing ??= new Promise<boolean>(this.refresh).finally(() => (refreshing = undefined))),
    );
    const isInUse = () => this.homes() ?? this.current() ?? this.hasFailed();
    this.events.subscribe('__resumed', () => {
      if (!this.local.getToken()) return;
      if (isInUse()) this.refresh();
      this.refreshAccount();
      this.signInToCameras();
    });
    this.events.subscribe('data-stale', () => isInUse() && this.refresh());
    whenOnline(() => {
      if (isInUse()) this.refresh();
      this.signInToCameras();
    });
  }

  find = (id: string | undefined): Home | undefined => this.homes()?.find(({ _id }) => _id === id);

  /** Whether others have deleted the home or removed the user from it. */
  isGone = (id: string): boolean =>
    !!this.isComplete() && !this.find(id) && !this.leftHere.has(id) && !this.departures.has(id);

  /** Shows the current home from the cache until the cloud responds. */
  loadCached() {
    this.ps
      .getCacheData<Home>('CURRENT_HOME')
      .then((home) => {
        if (home?._id === this.local.getCurrentHome() && !this.current()) this.current.set(home);
      })
      .catch((error: unknown) =>
        console.info('The current home could not be read from the cache', error),
      );
  }

  /** `onEnd` is told whether the newest list was loaded, also when a later call has replaced this one. */
  load(loader: boolean, onEnd?: (isLoaded: boolean) => void, quiet = false) {
    if (onEnd) this.waiting.push(onEnd);
    const finish = this.ifLatestList((homes?: Home[], failure?: HttpErrorObject) => {
      this.isLoading = false;
      this.hasFailed.set(!homes && !failure?.aborted);
      if (homes) this.setHomes(homes);
      const callbacks = this.waiting;
      this.waiting = [];
      for (const callback of callbacks) callback(!!homes);
    });
    this.isLoading = true;
    this.hasFailed.set(false);
    const ds = quiet ? this.ds.background : this.ds;
    ds.getUserHomes(
      (homes) => finish(homes),
      (failure) => finish(undefined, failure),
      loader,
      quiet,
    );
  }

  /** Loads the homes in the background, without loader and error messages. */
  refresh = (onEnd?: (isLoaded: boolean) => void) => this.load(false, onEnd, true);

  /** For errors: calls `action` unless the home turns out to be gone, which its pages explain. */
  unlessGone(id: string, action: () => unknown) {
    const hasSessionEnded = this.session.watchForChange();
    this.refresh(() => hasSessionEnded() || this.isGone(id) || action());
  }

  /**
   * Wraps a request to leave or delete a home. After a lost response the next complete list tells whether
   * it succeeded.
   */
  leaving(id: string, request: Request<unknown>): Request<unknown> {
    return (ok, err) => {
      const hasSessionEnded = this.session.watchForChange();
      this.departures.set(id, () => undefined);
      const settle = (failure?: HttpErrorObject) => {
        this.departures.delete(id);
        if (failure) err(hasSessionEnded() ? { ...failure, aborted: true } : failure);
        else ok(undefined);
      };
      request(
        () => settle(),
        (failure = makeErrObj()) => {
          if (!isResponseLost(failure)) return settle(failure);
          this.departures.set(id, (hasLeft) =>
            settle(hasLeft && !hasSessionEnded() ? undefined : failure),
          );
          this.refresh();
        },
      );
    };
  }

  /** Loads changes that were made on other phones, such as the default home. */
  refreshAccount() {
    const onAccount = this.ifLatestAccount((account: User) => {
      const { default_home } = account;
      this.local.setUser({ ...this.local.getUser(), ...account });
      if (!default_home || default_home === this.local.getDefaultHome()) return;
      this.local.setDefaultHome(default_home);
      this.markDefault();
    });
    this.ds.getUser(onAccount, () => undefined, false, true);
  }

  /** Call when the cloud has accepted the changes. */
  change(id: string, changes: Partial<Home>) {
    this.patchHome(id, changes);
    this.discardPendingAnswers();
  }

  /** Call when the cloud has locked or unlocked the home. */
  setAwayMode(id: string, away_mode: boolean) {
    this.patchHome(id, { away_mode });
    this.refresh();
  }

  /** Adds the fields that only a request for a single home returns. */
  updateCurrent(home: Home) {
    if (home._id !== this.local.getCurrentHome()) return;
    if (this.current()?._id !== home._id) this.setCurrent(home);
    this.patchHome(home._id, home);
  }

  switchTo(home: Home) {
    this.local.setCurrentHome(home._id);
    void this.ty.logout();
    this.setCurrent(home, true);
  }

  /** Call when the cloud has made this the default home. */
  makeDefault(home: string) {
    const { homes = [] } = this.local.getUser();
    this.local.setDefaultHome(home);
    this.setUserHomes([...new Set([...homes, home])]);
    this.markDefault();
    this.discardPendingAnswers();
  }

  /**
   * Call when the user has left or deleted the home. Switches to the default home if it was the current
   * one.
   */
  remove(gone: Home) {
    const isOther = (id: string) => id !== gone._id;
    const isCurrent = this.local.getCurrentHome() === gone._id;
    const ids = this.homes()?.map(({ _id }) => _id) ?? this.local.getUser().homes ?? [];
    this.leftHere.add(gone._id);
    this.setUserHomes(ids.filter(isOther));
    this.homes.update((homes) => homes?.filter(({ _id }) => isOther(_id)));
    this.markDefault();
    this.discardPendingAnswers();
    if (isCurrent) this.switchToDefault();
  }

  private setHomes(homes: Home[]) {
    this.showHomes(homes);
    if (this.isComplete()) for (const [id, settle] of [...this.departures]) settle(!this.find(id));
  }

  private showHomes(homes: Home[]) {
    const currentId = this.local.getCurrentHome();
    const isComplete = isIntact(homes);
    if (isComplete) this.setUserHomes(homes.map(({ _id }) => _id));
    this.isComplete.set(isComplete);
    for (const { _id } of homes) this.leftHere.delete(_id);
    // Keeps fields that only a request for a single home returns.
    this.homes.set(homes.map((home) => ({ ...this.findLatest(home._id), ...home })));
    this.markDefault();
    const current = this.find(currentId);
    if (current) return this.setCurrent(current);
    if (!isComplete) return;
    // Others have deleted the current home or removed the user from it.
    this.switchToDefault();
    if (this.local.getCurrentHome() !== currentId) this.events.publish('__entered_home');
  }

  /** Responses to earlier requests do not contain the latest change. */
  private discardPendingAnswers() {
    this.ifLatestAccount(() => undefined);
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

  private setUserHomes(homes: string[]) {
    const { local } = this;
    for (const id of local.getUser().homes ?? []) if (!homes.includes(id)) this.cache.remove(id);
    // The cloud does the same when the default home is gone.
    if (!homes.includes(local.getDefaultHome() ?? '')) local.setDefaultHome(homes[0]);
    local.setUser({ ...local.getUser(), homes, default_home: local.getDefaultHome() ?? '' });
  }

  /** Or to the first home without a default one. */
  private switchToDefault() {
    const homes = this.homes() ?? [];
    const next = homes.find(({ isDefault }) => isDefault) ?? homes[0];
    if (next) return this.switchTo(next);
    this.local.setCurrentHome(undefined);
    void this.ty.logout();
    this.current.set(undefined);
    this.ps
      .clearCache(['CURRENT_HOME'])
      .catch((error: unknown) => console.error('The last home is still in the cache', error));
  }

  /** Updates `isDefault` in all records. */
  private markDefault() {
    const defaultHome = this.local.getDefaultHome();
    this.homes.update((homes) =>
      homes?.map((home) => ({ ...home, isDefault: home._id === defaultHome })),
    );
  }

  private setCurrent(home: Home, isEntered = home._id !== this.current()?._id) {
    this.current.set(home);
    if (isEntered) this.signInToCameras();
    this.ps
      .setCacheData('CURRENT_HOME', home)
      .catch((error: unknown) => console.error('The current home could not be cached', error));
  }

  /**
   * The camera platform has an account for each home, and reports rings only while signed in. Does
   * nothing if it is.
   */
  private signInToCameras() {
    if (this.current() && this.ty.isTyEnabled()) this.ty.getTyHomeId(true).catch(() => undefined);
  }

  /** A signal that is cleared when the user signs out. */
  private sessionSignal<Value>() {
    return linkedSignal<number, Value | undefined>({
      source: this.session.endedCount,
      computation: () => undefined,
    });
  }
}
