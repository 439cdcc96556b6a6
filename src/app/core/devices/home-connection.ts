import { inject, Service } from '@angular/core';
import { DeviceMqttService } from '../channels/device-mqtt.service';
import { EventsService } from '../events.service';
import { HomesState } from '../homes/homes-state';
import { DeviceInfo } from '../model/device';
import { Home } from '../model/home';
import { HttpErrorObject, makeErrObj } from '../model/http-error';
import { DataService } from '../rest/data.service';
import { mayPass, pauseMs } from '../rest/next-attempt';
import { SessionService } from '../rest/session.service';
import { CacheStoreService } from '../storage/cache-store.service';
import { LocalService } from '../storage/local.service';

type Topics = Pick<DeviceInfo, 'subscription_topic' | 'publish_topic'>;

/** Keeps the message broker connected as the home in use, whichever screen needs it first. */
@Service()
export class HomeConnection {
  private readonly ds = inject(DataService);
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
    inject(EventsService).subscribe('__entered_home', () => this.open());
    inject(EventsService).subscribe('wubo_internet', (status) => {
      // The status is stored when everyone has heard of it.
      if (status === 'online' && this.place) queueMicrotask(() => this.open());
    });
  }

  /** Connects with the password that the phone knows, and again when the cloud names another one. */
  open() {
    const home = this.local.getCurrentHome();
    if (!home) return this.close();
    const place = `${this.session.ended()} ${home}`;
    if (place !== this.place) {
      if (this.place) this.mqtt.disconnect();
      Object.assign(this, { place, password: undefined, record: 'missing', failures: 0 });
      this.homes.loadCached();
      void this.ps.getADoc<{ pass?: string }>('mqtt', home).then((kept) => {
        if (place === this.place && !this.password) this.connect(home, kept?.[0]?.pass);
      });
    }
    if (this.record === 'missing' && this.local.getInternetStatus() === 'online')
      this.ask(home, place);
  }

  private close() {
    this.place = '';
    this.mqtt.disconnect();
  }

  /** Has the broker tell what these devices say by themselves. */
  listen(devices: { id: string; info: Topics }[]) {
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

  private ask(home: string, place: string) {
    this.record = 'asked';
    /** Without it no device is heard or reached through the broker. */
    const failed = (failure: HttpErrorObject = makeErrObj()) => {
      if (place !== this.place) return;
      this.record = 'missing';
      if (!mayPass(failure)) return;
      setTimeout(() => place === this.place && this.open(), pauseMs(this.failures++));
    };
    const take = (answer: Home | null) => {
      if (place !== this.place) return;
      const { mqttPassword, ...record } = answer ?? ({} as Home);
      if (record._id !== home || !mqttPassword) return failed();
      this.record = 'known';
      this.homes.learn(record);
      this.connect(home, mqttPassword);
      this.ps
        .add('mqtt', home, { pass: mqttPassword })
        .catch((error: unknown) => console.error('The password was not cached', error));
    };
    // The user has read of the first failure.
    this.ds.getAHomeBasic(home, take, failed, false, this.failures > 0);
  }

  private connect(home: string, password?: string) {
    if (!password || password === this.password) return;
    this.password = password;
    this.mqtt.connect(home, password);
  }
}
