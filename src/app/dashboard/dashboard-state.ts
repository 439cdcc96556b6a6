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

/** The devices of the current home with their live state, and whether the cloud is reachable. */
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

  /** Whether the devices have had time to report their state. */
  readonly hasSettled = linkedSignal({
    source: this.records.home,
    computation: () => false,
  });
  /**
   * Undefined until a device is reachable, or until all have had time to report through the broker.
   */
  readonly counts = computed(() =>
    this.hasSettled() || this.screenDevices.devices().some(({ isReachable }) => isReachable())
      ? this.screenDevices.counts()
      : undefined,
  );
  /** Counts of the last visit, shown until the current ones are known. */
  readonly lastCounts = computed(() => this.local.getCounts(this.records.home()));
  readonly hasSwitches = computed(() =>
    this.screenDevices.devices().some(({ listed }) => listed().switches.length),
  );
  readonly reportsPower = computed(() =>
    this.screenDevices.devices().some(({ listed }) => listed().info.reports_power),
  );
  /** A locked home's dashboard stays covered until the home is unlocked. */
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
    // Another phone, or a request whose response was lost, may have locked or renamed the home.
    onPageEnter(() => isListed() && this.homes.refresh());
  }

  /** Resets this data when another home becomes the current one. */
  resetWithHome<Data extends { reset(): void }>(data: Data): Data {
    this.homeData.push(data);
    return data;
  }

  /** Connects to the current home. Call it before loading more data of the home. */
  connectToHome() {
    // After a start without the cloud the home is not connected yet.
    this.connection.open();
    const homeId = this.records.home();
    if (homeId === this.shownHomeId) return;
    this.shownHomeId = homeId;
    for (const data of this.homeData) data.reset();
  }

  /** Shows the devices that the shortcuts name until the home's own list is loaded. */
  showUntilLoaded(devices: ListedDevice[]) {
    if (this.deviceList.value()) return;
    this.screenDevices.set(devices);
    this.connection.subscribeDevices(devices);
  }

  private showDevices(devices: ListedDevice[]) {
    const { devices: asOfMs } = this.records.asOfMs;
    this.screenDevices.set(devices, asOfMs);
    // Also loads what was missing while the cloud was unreachable.
    this.connection.open();
    this.connection.setHomeDevices(devices);
    this.screenDevices.refresh();
    // A cached list may contain deleted devices, for which the cloud would answer with an error
    // alert.
    if (asOfMs && this.reportsPower() && this.isOnline()) this.energy.load();
  }

  deviceIds = () => this.screenDevices.devices().map(({ id }) => id);
}
