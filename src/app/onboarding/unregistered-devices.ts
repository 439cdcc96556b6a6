import { inject, Service } from '@angular/core';
import { HomeConnection } from '../core/devices/home-connection';
import { LoaderService } from '../core/dialogs/loader.service';
import { Say } from '../core/dialogs/say.service';
import { EventsService } from '../core/events.service';
import { delay } from '../core/delay';
import { HomesState } from '../core/homes/homes-state';
import { persistentList } from '../core/records/persistent-list';
import { DeviceMessage } from '../core/model/device-message';
import { DeviceMqttService } from '../core/transport/device-mqtt.service';
import { NewDevice } from './new-device';

const timeoutMs = 5000;

/**
 * New devices that have joined the Wi-Fi, but are not registered in a home. Their access point is
 * closed, so an interrupted setup continues with their names.
 */
@Service()
export class UnregisteredDevices {
  private readonly connection = inject(HomeConnection);
  private readonly events = inject(EventsService);
  private readonly homes = inject(HomesState);
  private readonly list = persistentList<{ home: string; device: NewDevice }>(
    'joined_devices',
    ({ device }) => device.device,
  );
  private readonly loader = inject(LoaderService);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly say = inject(Say);

  constructor() {
    // The setup closes when the user leaves the home.
    this.events.subscribe('__entered_home', () => void this.removeOfLeftHomes());
  }

  add = (home: string, device: NewDevice) => void this.list.put({ home, device });
  /** `device` is the device's own id. */
  remove = (device: string) => void this.list.remove(device);

  /** Only devices that are online: others may have been reset. */
  async findReachable(home: string, matches: (device: NewDevice) => boolean): Promise<NewDevice[]> {
    const candidates = (await this.list.all())
      .filter((one) => one.home === home && matches(one.device))
      .map(({ device }) => device);
    if (!candidates.length) return [];
    const areReachable = await this.loader.during(
      Promise.all(candidates.map(({ device }) => this.checkReachable(device))),
    );
    return candidates.filter((_, index) => areReachable[index]);
  }

  /** Devices that joined a home which the user has left cannot be added to any other. */
  private async removeOfLeftHomes() {
    const lost = (await this.list.all()).filter(({ home }) => this.homes.isGone(home));
    for (const { device } of lost) this.remove(device.device);
    if (lost.length) this.say.alert('common.sorry', 'UnregisteredDevices.lost');
  }

  private async checkReachable(id: string): Promise<boolean> {
    const { promise, resolve } = Promise.withResolvers<boolean>();
    const onMessage = ({ device_id, status }: DeviceMessage) => {
      if (device_id === id && Number(status) % 2 === 1) resolve(true);
    };
    this.events.subscribe('_mqt', onMessage);
    this.connection.open();
    this.mqtt.unsafePublish(id);
    const isReachable = await Promise.race([promise, delay(timeoutMs).then(() => false)]);
    this.events.unsubscribe('_mqt', onMessage);
    return isReachable;
  }
}
