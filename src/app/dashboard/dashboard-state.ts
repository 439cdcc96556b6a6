import { computed, effect, inject, linkedSignal, Service, untracked } from '@angular/core';
import { deviceCommands } from '../core/devices/device-commands';
import { screenDevices } from '../core/devices/screen-devices';
import { HomeConnection } from '../core/devices/home-connection';
import { devicesOfHome, ListedDevice } from '../core/devices/listed-device';
import { todaysEnergy } from '../core/devices/todays-energy';
import { homeRecords } from '../core/homes/home-records';
import { HomesState } from '../core/homes/homes-state';
import { onPageEnter } from '../core/pages/on-page-enter';
import { LocalService } from '../core/storage/local.service';
import { DeviceMqttService } from '../core/transport/device-mqtt.service';

const settleTimeMs = 3000;

/** The devices of the home in use, what they tell, and whether the cloud is there. */
@Service({ autoProvided: false })
export class DashboardState {
  private readonly connection = inject(HomeConnection);
  private readonly homes = inject(HomesState);
  private readonly local = inject(LocalService);
  private readonly mqtt = inject(DeviceMqttService);

  readonly screenDevices = screenDevices('dashboard');
  readonly commands = deviceCommands(this.screenDevices);
  readonly records = homeRecords(['devices', 'remotes']);
  readonly deviceList = this.records.devices;
  readonly isOnline = computed(() => this.local.getInternetStatus() !== 'offline');
  private readonly homeData: { reset(): void }[] = [];
  private shownHomeId = this.records.home();

  readonly energy = this.resetWithHome(todaysEnergy(() => this.deviceIds()));

  /** The devices have had the time to tell how they are. */
  readonly hasSettled = linkedSignal({
    source: this.records.home,
    computation: () => false,
  });
  /** Undefined until the first device has spoken, or had the time to while the broker was there. */
  readonly counts = computed(() =>
    this.hasSettled() || this.screenDevices.devices().some(({ isReachable }) => isReachable())
      ? this.screenDevices.counts()
      : undefined,
  );
  /** What they were when the home was last looked at; it stands there until they are known. */
  readonly lastCounts = computed(() => this.local.getCounts(this.records.home()));
  readonly hasSwitches = computed(() =>
    this.screenDevices.devices().some(({ listed }) => listed().switches.length),
  );
  readonly reportsPower = computed(() =>
    this.screenDevices.devices().some(({ listed }) => listed().info.reports_power),
  );
  /** Nobody sees the dashboard of a locked home before it is unlocked. */
  readonly isLocked = computed(() => this.isOnline() && !!this.homes.current()?.away_mode);
  readonly isEmpty = computed(
    () => !!this.deviceList.value() && !this.screenDevices.devices().length,
  );

  constructor() {
    const isListed = computed(() => !!this.deviceList.value());
    effect(() => {
      const list = this.deviceList.value();
      untracked(() => (list ? this.showDevices(devicesOfHome(list)) : this.screenDevices.set([])));
    });
    const isBrokerClosed = computed(() => this.mqtt.mqttClosed());
    effect((cleanUp) => {
      if (!isListed()) return;
      const onSettled = isBrokerClosed()
        ? () => this.screenDevices.refreshViaLan()
        : () => this.hasSettled.set(true);
      const timer = setTimeout(onSettled, settleTimeMs);
      cleanUp(() => clearTimeout(timer));
    });
    effect(() => {
      const counts = this.counts();
      if (counts) this.local.setCounts(untracked(this.records.home), counts);
    });
    // The home may have been locked or renamed elsewhere, or by a request whose answer was lost.
    onPageEnter(() => isListed() && this.homes.refresh());
  }

  /** What is read of one home is forgotten when another is entered. */
  resetWithHome<Data extends { reset(): void }>(data: Data): Data {
    this.homeData.push(data);
    return data;
  }

  /** Whoever reads more of the home does so after this. */
  connectToHome() {
    // A start without the cloud has read nothing of the home yet.
    this.connection.open();
    const homeId = this.records.home();
    if (homeId === this.shownHomeId) return;
    this.shownHomeId = homeId;
    for (const data of this.homeData) data.reset();
  }

  /** What the shortcuts tell of devices serves until the home's own list is there. */
  showUntilLoaded(devices: ListedDevice[]) {
    if (this.deviceList.value()) return;
    this.screenDevices.set(devices);
    this.connection.subscribeDevices(devices);
  }

  private showDevices(devices: ListedDevice[]) {
    const { devices: asOfMs } = this.records.asOfMs;
    this.screenDevices.set(devices, asOfMs);
    // The home itself may not have been read either when this list was not.
    this.connection.open();
    this.connection.setHomeDevices(devices);
    this.screenDevices.refresh();
    // A list of the cache may hold devices that are gone, of which the cloud would tell in an alert.
    if (asOfMs && this.reportsPower() && this.isOnline()) this.energy.load();
  }

  deviceIds = () => this.screenDevices.devices().map(({ id }) => id);
}
