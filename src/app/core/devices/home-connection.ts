/*
 * Keeps the connection to the broker in step with the current home. `open` can be called
 * repeatedly: entering a home, the return of the internet and the retry timer all lead to it, and
 * it does only what is still missing. For a new home it resets the fields, then looks up the
 * stored password and asks the cloud for the current one; both end in `connect`, which skips a
 * password already in use. Late results are dropped by the `isCurrent` check taken when their
 * request began.
 */
import { inject, Service } from '@angular/core';
import { DeviceMqttService } from '../transport/device-mqtt.service';
import { EventsService } from '../events.service';
import { homeTracker } from '../homes/home-tracker';
import { HomesState } from '../homes/homes-state';
import { DeviceInfo, RoomsDeviceList } from '../model/device';
import { Home } from '../model/home';
import { HttpErrorObject, makeErrObj } from '../model/http-error';
import { DataService } from '../rest/data.service';
import { isRetryable, backoffMs } from '../rest/backoff';
import { CacheStoreService } from '../storage/cache-store.service';
import { LocalService } from '../storage/local.service';
import { DeviceAddresses } from './device-addresses';
import { devicesOfHome } from './listed-device';

interface DeviceTopics {
  id: string;
  info: Pick<DeviceInfo, 'subscription_topic' | 'publish_topic'>;
}

/** Connects to the broker of the current home, and loads its devices' addresses on the LAN. */
@Service()
export class HomeConnection {
  private readonly addresses = inject(DeviceAddresses);
  private readonly ds = inject(DataService);
  private readonly events = inject(EventsService);
  private readonly homes = inject(HomesState);
  private readonly local = inject(LocalService);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly ps = inject(CacheStoreService);
  private readonly tracker = homeTracker();

  /**
   * Keeps the handlers for the internet status and for refusals idle before the first `open` and
   * after `close`.
   */
  private isOpen = false;
  /**
   * The password last passed to the broker. It is cleared for a new home, so that `connect` does
   * not skip a password that happens to be the same there.
   */
  private password?: string | undefined;
  /** The home's record contains the broker's password. */
  private record: 'missing' | 'loading' | 'loaded' = 'missing';
  /**
   * Failed loads that were retried since the home was entered; it sets the wait before the next
   * try and is not reset by a success.
   */
  private failures = 0;

  constructor() {
    this.events.subscribe('__entered_home', () => this.open());
    this.events.subscribe('broker-refusal', () => this.refreshAfterRefusal());
    this.events.subscribe('wubo_internet', (status) => {
      // The new status is stored only after all handlers have run.
      if (status === 'online' && this.isOpen) queueMicrotask(() => this.open());
    });
  }

  /** Connects with the stored password, and again if the cloud sends another one. */
  open() {
    const home = this.local.getCurrentHome();
    if (!home) return this.close();
    if (this.tracker.enter(home)) {
      if (this.isOpen) this.mqtt.disconnect();
      this.isOpen = true;
      this.password = undefined;
      this.record = 'missing';
      this.failures = 0;
      this.homes.loadCached();
      this.addresses.loadCached();
      const isCurrent = this.tracker.remember();
      void this.ps.getADoc<{ pass?: string }>('mqtt', home).then((cached) => {
        // The cloud may answer before the storage does. Its password is then already set, and the
        // stored one must not replace it.
        if (isCurrent() && !this.password) this.connect(home, cached?.[0]?.pass);
      });
    }
    // Offline, the record stays 'missing', so the `open` after the next 'online' event gets past
    // this line. 'loading' and 'loaded' prevent a second request.
    if (this.record !== 'missing' || this.local.getInternetStatus() !== 'online') return;
    void this.addresses.refresh();
    this.loadPassword(home);
  }

  private close() {
    this.isOpen = false;
    // Makes the tracker leave the home: pending responses no longer count, and entering the same
    // home again starts afresh.
    this.tracker.enter('');
    this.mqtt.disconnect();
  }

  /** Takes all devices of the home; subscriptions of other devices end. */
  setHomeDevices(devices: DeviceTopics[]) {
    this.mqtt.removeOthers(devices.map(({ id }) => id));
    this.subscribeDevices(devices);
  }

  /**
   * Adds subscriptions without ending others, unlike `setHomeDevices`. A `subscription_topic` of
   * "a,b" stands for two topics, each subscribed separately.
   */
  subscribeDevices(devices: DeviceTopics[]) {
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
   * The broker ends the connection when the password has changed, or after a subscription of a device
   * that was deleted: loads both again.
   */
  private refreshAfterRefusal() {
    const home = this.local.getCurrentHome();
    if (!home || !this.isOpen || this.local.getInternetStatus() !== 'online') return;
    // A request that is already running is enough. `password` is kept, so `connect` acts only if
    // the cloud sends a different one.
    if (this.record !== 'loading') this.loadPassword(home);
    const isCurrent = this.tracker.remember();
    const onDevices = (list: RoomsDeviceList) => {
      const devices = devicesOfHome(list).map(({ id }) => id);
      // The home is checked first, because the list of a home just left would end the
      // subscriptions of the new one. Pages are refreshed only if a subscription was really
      // removed.
      if (isCurrent() && this.mqtt.removeOthers(devices))
        this.events.publish('REFRESH_DEVICES', { deleted: 1 });
    };
    this.ds.getHomeDevices(home, onDevices, () => undefined);
  }

  private loadPassword(home: string) {
    const isCurrent = this.tracker.remember();
    this.record = 'loading';
    const onError = (failure: HttpErrorObject = makeErrObj()) => {
      if (!isCurrent()) return;
      // Has to be reset before the retry, as `open` returns early while the record is 'loading'.
      // It also lets an 'online' event try again before the timer does.
      this.record = 'missing';
      if (!isRetryable(failure)) return;
      setTimeout(() => isCurrent() && this.open(), backoffMs(this.failures++));
    };
    const onHome = (response: Home | null) => {
      if (!isCurrent()) return;
      const { mqttPassword, ...record } = response ?? ({} as Home);
      // A response for another home or without a password is handled like a failed request, with
      // the default error, and not stored.
      if (record._id !== home || !mqttPassword) return onError();
      this.record = 'loaded';
      this.homes.updateCurrent(record);
      this.connect(home, mqttPassword);
      this.ps
        .add('mqtt', home, { pass: mqttPassword })
        .catch((error: unknown) => console.error('The broker password could not be stored', error));
    };
    this.ds.background.getAHomeBasic(home, onHome, onError);
  }

  private connect(home: string, password?: string) {
    if (!password || password === this.password) return;
    this.password = password;
    this.mqtt.connect(home, password);
  }
}
