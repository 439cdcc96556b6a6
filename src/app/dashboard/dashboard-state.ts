import { computed, inject, linkedSignal, Service, signal } from '@angular/core';
import { commandRoad } from '../core/devices/command-road';
import { deviceFeed } from '../core/devices/device-feed';
import { HomeConnection } from '../core/devices/home-connection';
import { HomeDevices } from '../core/devices/home-devices';
import { devicesOfHome, KnownDevice } from '../core/devices/known-device';
import { energyOfToday } from '../core/devices/todays-energy';
import { HomesState } from '../core/homes/homes-state';
import { RoomsDeviceList } from '../core/model/device';
import { reading } from '../core/pages/reading';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { SupportModals } from '../support/support.modals';

const firstWordMs = 3000;

/** The devices of the home in use, what they tell, and whether the cloud is there. */
@Service({ autoProvided: false })
export class DashboardState {
  private readonly connection = inject(HomeConnection);
  private readonly ds = inject(DataService);
  private readonly homes = inject(HomesState);
  private readonly kept = inject(HomeDevices);
  private readonly local = inject(LocalService);
  private readonly support = inject(SupportModals);

  readonly feed = deviceFeed('dashboard');
  readonly road = commandRoad(this.feed);
  readonly online = computed(() => this.local.getInternetStatus() !== 'offline');
  readonly home = signal(this.local.getCurrentHome() ?? '');
  private readonly readings: { forget(): void }[] = [];

  readonly list = this.ofHome(
    reading<RoomsDeviceList>(
      (ok, err) => this.ds.getSboards(this.home(), ok, err, false, 'wubodevice,swappliance,room'),
      (list, _origin, askedMs) => {
        // Fails for anything but a list, before the cache takes it.
        const devices = devicesOfHome(list);
        // Screens write into their records: the cache takes its copy before.
        this.kept.keep(this.home(), list);
        this.take(devices, askedMs);
      },
    ),
  );
  readonly energy = this.ofHome(energyOfToday(() => this.deviceIds()));

  private readonly waited = linkedSignal({ source: this.home, computation: () => false });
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
  readonly isEmpty = computed(() => !!this.list.value() && !this.feed.devices().length);

  /** What is read of one home is forgotten when another is entered. */
  ofHome<Known extends { forget(): void }>(known: Known): Known {
    this.readings.push(known);
    return known;
  }

  /** Reads on every entry: other screens add, move and delete devices. */
  enter() {
    const home = this.local.getCurrentHome() ?? '';
    if (home !== this.home()) {
      this.home.set(home);
      this.feed.know([]);
      for (const known of this.readings) known.forget();
    }
    if (!this.list.value()) void this.recall(home);
    // A start without the cloud has read nothing of the home yet.
    this.connection.open();
    if (!this.online()) return;
    // The home may have been locked or renamed elsewhere, or by a request whose answer was lost.
    if (this.list.value()) this.homes.refresh();
    this.list.load();
    this.support.countUnseen();
  }

  private async recall(home: string) {
    const list = await this.kept.recall(home);
    if (!list || home !== this.home() || this.list.value()) return;
    this.take(devicesOfHome(list));
    this.list.value.set(list);
  }

  private take(devices: KnownDevice[], askedMs = 0) {
    this.feed.know(devices, askedMs);
    // The home itself may not have been read either when this list was not.
    this.connection.open();
    this.connection.know(devices);
    this.feed.ask();
    if (!this.list.value()) setTimeout(() => this.waited.set(true), firstWordMs);
    // A list of the cache may hold devices that are gone, of which the cloud would tell in an alert.
    if (askedMs && this.reportsPower() && this.online()) this.energy.load();
  }

  deviceIds = () => this.feed.devices().map(({ id }) => id);
}
