import { inject, Service } from '@angular/core';
import { DeviceMqttService } from '../channels/device-mqtt.service';
import { EventsService } from '../events.service';
import { HomesState } from '../homes/homes-state';
import { DeviceInfo } from '../model/device';
import { Home } from '../model/home';
import { DataService } from '../rest/data.service';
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

  constructor() {
    inject(EventsService).subscribe('__entered_home', () => this.open());
  }

  /** Connects with the password that the phone knows, and again when the cloud names another one. */
  open() {
    const home = this.local.getCurrentHome();
    if (!home) return this.close();
    const place = `${this.session.ended()} ${home}`;
    if (place !== this.place) {
      if (this.place) this.mqtt.disconnect();
      Object.assign(this, { place, password: undefined, record: 'missing' });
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
    const take = ({ mqttPassword, ...record }: Home) => {
      if (place !== this.place) return;
      this.record = 'known';
      this.homes.learn(record);
      if (!mqttPassword) return;
      this.connect(home, mqttPassword);
      this.ps
        .add('mqtt', home, { pass: mqttPassword })
        .catch((error: unknown) => console.error('The password was not cached', error));
    };
    const failed = () => {
      if (place === this.place) this.record = 'missing';
    };
    this.ds.getAHomeBasic(home, take, failed, false);
  }

  private connect(home: string, password?: string) {
    if (!password || password === this.password) return;
    this.password = password;
    this.mqtt.connect(home, password);
  }
}
