import { computed, inject, linkedSignal, Service, signal } from '@angular/core';
import { commandRoad } from '../core/devices/command-road';
import { deviceFeed } from '../core/devices/device-feed';
import { noEnergy, todayOf, todaysEnergy } from '../core/devices/energy';
import { HomeConnection } from '../core/devices/home-connection';
import { devicesOfHome } from '../core/devices/known-device';
import { HomesState } from '../core/homes/homes-state';
import { EnergyPoint, RoomsDeviceList } from '../core/model/device';
import { newestOnly } from '../core/pages/attempts';
import { DataService } from '../core/rest/data.service';
import { isWhole } from '../core/rest/shape';
import { CacheStoreService } from '../core/storage/cache-store.service';
import { LocalService } from '../core/storage/local.service';

const firstWordMs = 3000;
const cacheKey = (home: string) => `devices2_${home}`;

/** The devices of the home in use, what they tell, and whether the cloud is there. */
@Service({ autoProvided: false })
export class DashboardState {
  private readonly connection = inject(HomeConnection);
  private readonly ds = inject(DataService);
  private readonly homes = inject(HomesState);
  private readonly local = inject(LocalService);
  private readonly ps = inject(CacheStoreService);
  private readonly newest = newestOnly();

  readonly feed = deviceFeed('dashboard');
  readonly road = commandRoad(this.feed);
  readonly online = signal(this.local.getInternetStatus() !== 'offline');
  readonly home = signal(this.local.getCurrentHome() ?? '');

  readonly list = this.ofHome<RoomsDeviceList | undefined>(() => undefined);
  readonly failed = this.ofHome(() => false);
  readonly energy = this.ofHome(() => noEnergy);
  readonly unseen = signal(0);

  private readonly waited = this.ofHome(() => false);
  /** Undefined until the first device has spoken, or had the time to. */
  readonly counts = computed(() =>
    this.waited() || this.feed.devices().some(({ heard }) => heard())
      ? this.feed.counts()
      : undefined,
  );
  readonly hasSwitches = computed(() =>
    this.feed.devices().some(({ about }) => about().switches.length),
  );
  readonly reportsPower = computed(() =>
    this.feed.devices().some(({ about }) => about().info.reports_power),
  );
  /** Nobody sees the dashboard of a locked home before it is unlocked. */
  readonly locked = computed(() => this.online() && !!this.homes.current()?.away_mode);
  readonly isEmpty = computed(() => !!this.list() && !this.feed.devices().length);

  /** What is known of one home is forgotten when another is entered. */
  ofHome<Value>(first: () => Value) {
    return linkedSignal<string, Value>({
      source: this.home,
      computation: first,
      equal: () => false,
    });
  }

  /** Reads on every entry: other screens add, move and delete devices. */
  enter() {
    const home = this.local.getCurrentHome() ?? '';
    if (home !== this.home()) this.feed.know([]);
    this.home.set(home);
    this.follow(this.local.getInternetStatus());
    if (!this.list()) void this.recall(home);
    // A start without the cloud has read nothing of the home yet.
    this.connection.open();
    if (!this.online()) return;
    // The home may have been locked or renamed elsewhere, or by a request whose answer was lost.
    if (this.list()) this.homes.refresh();
    this.getSboards();
    this.ds.getUnseenNotifications(
      (count) => this.unseen.set(count),
      () => this.follow(this.local.getInternetStatus()),
    );
  }

  follow = (status: string | null) => this.online.set(status === 'online');

  getSboards() {
    const home = this.home();
    this.failed.set(false);
    const take = this.newest((list: RoomsDeviceList) => {
      // Fails for anything but a list, before the cache takes it.
      const devices = devicesOfHome(list);
      // Screens write into their records: the cache takes its copy before.
      if (isWhole(list)) {
        this.ps
          .setCacheData('DASHBOARD', { [cacheKey(home)]: list })
          .catch((error: unknown) => console.error('The devices were not cached', error));
      }
      if (home === this.home()) this.take(list, devices);
    });
    const failed = () => {
      if (home === this.home()) this.failed.set(true);
      this.follow(this.local.getInternetStatus());
    };
    this.ds.getSboards(home, take, failed, false, 'wubodevice,swappliance,room');
  }

  private async recall(home: string) {
    const kept = await this.ps
      .getCacheData<Record<string, RoomsDeviceList>>('DASHBOARD')
      .catch(() => undefined);
    const list = kept?.[cacheKey(home)];
    if (list && home === this.home() && !this.list()) this.take(list);
  }

  private take(list: RoomsDeviceList, devices = devicesOfHome(list)) {
    this.feed.know(devices);
    this.connection.listen(devices);
    this.feed.ask();
    if (!this.list()) setTimeout(() => this.waited.set(true), firstWordMs);
    this.list.set(list);
    if (this.reportsPower()) this.startChart();
  }

  private startChart() {
    const home = this.home();
    const asked = todayOf(this.deviceIds(), home);
    const show = (points: EnergyPoint[]) => {
      if (home !== this.home()) return;
      const energy = todaysEnergy(points, asked.timefrom, this.energy());
      this.energy.set({ ...energy, total: energy.total ?? 0 });
    };
    this.ds.postGetEnergyData(asked, show, () => show([]));
  }

  deviceIds = () => this.feed.devices().map(({ id }) => id);
}
