import { inject, Service } from '@angular/core';
import { DeviceMqttService } from '../transport/device-mqtt.service';
import { EventsService } from '../events.service';
import { HomesState } from '../homes/homes-state';
import { DeviceInfo, RoomsDeviceList } from '../model/device';
import { Home } from '../model/home';
import { HttpErrorObject, makeErrObj } from '../model/http-error';
import { DataService } from '../rest/data.service';
import { isRetryable, backoffMs } from '../rest/backoff';
import { SessionService } from '../rest/session.service';
import { CacheStoreService } from '../storage/cache-store.service';
import { LocalService } from '../storage/local.service';
import { DeviceAddresses } from './device-addresses';
import { devicesOfHome } from './listed-device';

type Topics = Pick<DeviceInfo, 'subscription_topic' | 'publish_topic'>;

/** Opens the roads to the devices of the home in use, whichever screen needs them first. */
@Service()
export class HomeConnection {
  private readonly addresses = inject(DeviceAddresses);
  private readonly ds = inject(DataService);
  private readonly events = inject(EventsService);
  private readonly homes = inject(HomesState);
  private readonly local = inject(LocalService);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly ps = inject(CacheStoreService);
  private readonly session = inject(SessionService);

  /** Session and home of the connection. */
  private place = '';
  private password?: string | undefined;
  private record: 'missing' | 'asked' | 'known' = 'missing';
  private failures = 0;

  constructor() {
    this.events.subscribe('__entered_home', () => this.open());
    this.events.subscribe('broker-refusal', () => this.refreshAfterRefusal());
    this.events.subscribe('wubo_internet', (status) => {
      // The status is stored when everyone has heard of it.
      if (status === 'online' && this.place) queueMicrotask(() => this.open());
    });
  }

  /** Connects with the password that the phone knows, and again when the cloud names another one. */
  open() {
    const home = this.local.getCurrentHome();
    if (!home) return this.close();
    const place = `${this.session.endedCount()} ${home}`;
    if (place !== this.place) {
      if (this.place) this.mqtt.disconnect();
      Object.assign(this, { place, password: undefined, record: 'missing', failures: 0 });
      this.homes.loadCached();
      this.addresses.loadCached();
      void this.ps.getADoc<{ pass?: string }>('mqtt', home).then((kept) => {
        if (place === this.place && !this.password) this.connect(home, kept?.[0]?.pass);
      });
    }
    if (this.record !== 'missing' || this.local.getInternetStatus() !== 'online') return;
    void this.addresses.refresh();
    this.loadPassword(home, place);
  }

  private close() {
    this.place = '';
    this.mqtt.disconnect();
  }

  /** These are all devices of the home: no others are asked for any more. */
  setHomeDevices(devices: { id: string; info: Topics }[]) {
    this.mqtt.removeOthers(devices.map(({ id }) => id));
    this.subscribeDevices(devices);
  }

  /** Has the broker tell what these devices say by themselves. */
  subscribeDevices(devices: { id: string; info: Topics }[]) {
    const home_id = this.local.getCurrentHome() ?? '';
    const user_id = this.local.getUser()._id ?? '';
    for (const { id: wd_id, info } of devices) {
      const names = { wd_id, home_id, user_id };
      this.mqtt.subscribeDevicesForStatus(wd_id);
      for (const topic of info.subscription_topic?.split(',') ?? [])
        this.mqtt.subscribeMqttExtra(names, topic);
      if (info.publish_topic) this.mqtt.savePubTopics(names, info.publish_topic);
    }
  }

  /**
   * The broker refuses a password that others have changed, and ends the connection of a home that asks
   * for a device it no longer has: the cloud knows.
   */
  private refreshAfterRefusal() {
    const home = this.local.getCurrentHome();
    const { place } = this;
    if (!home || !place || this.local.getInternetStatus() !== 'online') return;
    if (this.record !== 'asked') this.loadPassword(home, place);
    const take = (list: RoomsDeviceList) => {
      const devices = devicesOfHome(list).map(({ id }) => id);
      if (place === this.place && this.mqtt.removeOthers(devices))
        this.events.publish('REFRESH_DEVICES', { deleted: 1 });
    };
    this.ds.getHomeDevices(home, take, () => undefined);
  }

  private loadPassword(home: string, place: string) {
    this.record = 'asked';
    /** Without it no device is heard or reached through the broker. */
    const failed = (failure: HttpErrorObject = makeErrObj()) => {
      if (place !== this.place) return;
      this.record = 'missing';
      if (!isRetryable(failure)) return;
      setTimeout(() => place === this.place && this.open(), backoffMs(this.failures++));
    };
    const take = (answer: Home | null) => {
      if (place !== this.place) return;
      const { mqttPassword, ...record } = answer ?? ({} as Home);
      if (record._id !== home || !mqttPassword) return failed();
      this.record = 'known';
      this.homes.updateCurrent(record);
      this.connect(home, mqttPassword);
      this.ps
        .add('mqtt', home, { pass: mqttPassword })
        .catch((error: unknown) => console.error('The password was not cached', error));
    };
    this.ds.background.getAHomeBasic(home, take, failed);
  }

  private connect(home: string, password?: string) {
    if (!password || password === this.password) return;
    this.password = password;
    this.mqtt.connect(home, password);
  }
}
