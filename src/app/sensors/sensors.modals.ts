import { Service, Type } from '@angular/core';
import { SensorKey } from '../core/devices/sensors';
import { modalOpener } from '../core/dialogs/modal-opener';
import { UserDevice } from '../core/model/device';

/** Opens the modals of sensors and energy. */
@Service()
export class SensorsModals {
  private readonly open = modalOpener();

  /** `device_id` is the sensor's own id, `UDid` the id of its record. */
  openDoorSensor = (props: { lock_obj: { device_id: string; UDid: string } }) =>
    this.openModal(props, async () => (await import('./door-sensor.modal')).DoorSensorPage);

  /** Opens the history of the first device; others can be chosen there. */
  openSensorStats = (props: {
    name: string;
    sensor_name: SensorKey | 'door';
    device_ids: (Pick<UserDevice, 'wd_id'> & Partial<UserDevice>)[];
  }) => this.openModal(props, async () => (await import('./sensor-stats.modal')).SensorStatsPage);

  openPowerStats = (props: { devices: string[]; scope: 'home' | 'room' | 'device' }) =>
    this.openModal(props, async () => (await import('./power-stats.modal')).PowerStatsPage);

  private openModal(componentProps: object, load: () => Promise<Type<unknown>>) {
    void load().then((component) => this.open({ component, componentProps }));
  }
}
