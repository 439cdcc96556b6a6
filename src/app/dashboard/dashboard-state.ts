import { computed, effect, inject, linkedSignal, Service, untracked } from '@angular/core';
import { commandRoad } from '../core/devices/command-road';
import { deviceFeed } from '../core/devices/device-feed';
import { HomeConnection } from '../core/devices/home-connection';
import { devicesOfHome, KnownDevice } from '../core/devices/known-device';
import { todaysEnergy } from '../core/devices/todays-energy';
import { homeRecords } from '../core/homes/home-records';
import { HomesState } from '../core/homes/homes-state';
import { onEntry } from '../core/pages/on-entry';
import { LocalService } from '../core/storage/local.service';
import { DeviceMqttService } from '../core/transport/device-mqtt.service';

const firstWordMs = 3000;

/** The devices of the home in use, what they tell, and whether the cloud is there. */
@Service({ autoProvided: false })
export class DashboardState {
  private readonly connection = inject(HomeConnection);
  private readonly homes = inject(HomesState);
  private readonly local = inject(LocalService);
  private readonly mqtt = inject(DeviceMqttService);

  readonly feed = deviceFeed('dashboard');
  readonly road = commandRoad(this.feed);
  readonly records = homeRecords(['devices', 'remotes']);
  readonly list = this.records.devices;
  readonly online = computed(() => this.local.getInternetStatus() !== 'offline');
  private readonly readings: { forget(): void }[] = [];
  private shownHome = this.records.home();

  readonly energy = this.ofHome(todaysEnergy(() => this.deviceIds()));

  /** The devices have had the time to tell how they are. */
  readonly waited = linkedSignal({
    source: this.records.home,
    computation: () => false,
  });
  /** Undefined until the first device has spoken, or had the time to while the broker was there. */
  readonly counts = computed(() =>
    this.waited() || this.feed.devices().some(({ reachable }) => reachable())
      ? this.feed.counts()
      : undefined,
  );
  /** What they were when the home was last looked at; it stands there until they are known. */
  readonly lastCounts = computed(() => this.local.getCounts(this.records.home()));
  readonly hasSwitches = computed(() =>
    this.feed.devices().some(({ about }) => about().switches.length),
  );
  readonly reportsPower = computed(() =>
    this.feed.devices().some(({ about }) => about().info.reports_power),
  );
  /** Nobody sees the dashboard of a locked home before it is unlocked. */
  readonly locked = computed(() => this.online() && !!this.homes.current()?.away_mode);
  readonly isEmpty = computed(() => !!this.list.value() && !this.feed.devices().length);

  constructor() {
    const isListed = computed(() => !!this.list.value());
    effect(() => {
      const list = this.list.value();
      untracked(() => (list ? this.take(devicesOfHome(list)) : this.feed.know([])));
    });
    const isDeaf = computed(() => this.mqtt.mqttClosed());
    effect((cleanUp) => {
      if (!isListed()) return;
      const next = isDeaf() ? () => this.feed.askAtHome() : () => this.waited.set(true);
      const timer = setTimeout(next, firstWordMs);
      cleanUp(() => clearTimeout(timer));
    });
    effect(() => {
      const counts = this.counts();
      if (counts) this.local.setCounts(untracked(this.records.home), counts);
    });
    // The home may have been locked or renamed elsewhere, or by a request whose answer was lost.
    onEntry(() => isListed() && this.homes.refresh());
  }

  /** What is read of one home is forgotten when another is entered. */
  ofHome<Known extends { forget(): void }>(known: Known): Known {
    this.readings.push(known);
    return known;
  }

  /** Whoever reads more of the home does so after this. */
  enter() {
    // A start without the cloud has read nothing of the home yet.
    this.connection.open();
    const home = this.records.home();
    if (home === this.shownHome) return;
    this.shownHome = home;
    for (const known of this.readings) known.forget();
  }

  /** What the shortcuts tell of devices serves until the home's own list is there. */
  knowMeanwhile(devices: KnownDevice[]) {
    if (this.list.value()) return;
    this.feed.know(devices);
    this.connection.subscribeDevices(devices);
  }

  private take(devices: KnownDevice[]) {
    const { devices: asOfMs } = this.records.asOfMs;
    this.feed.know(devices, asOfMs);
    // The home itself may not have been read either when this list was not.
    this.connection.open();
    this.connection.setHomeDevices(devices);
    this.feed.ask();
    // A list of the cache may hold devices that are gone, of which the cloud would tell in an alert.
    if (asOfMs && this.reportsPower() && this.online()) this.energy.load();
  }

  deviceIds = () => this.feed.devices().map(({ id }) => id);
}
