import { Service } from '@angular/core';
import { SensorKey } from '../core/devices/sensors';
import { notAvailable } from '../core/dialogs/not-available';
import { RoomsDeviceList, UserDevice } from '../core/model/device';

/** Opens the screens of sensors and energy. */
@Service()
export class SensorsModals {
  private readonly notAvailable = notAvailable();

  /** `device_id` is the sensor's own id, `UDid` that of its record. */
  openDoorSensor = (_opened: { lock_obj: { device_id: string; UDid: string } }) =>
    this.notAvailable();

  /** The day history of the first of the devices. */
  openSensorStats = (_opened: {
    name: string;
    sensor_name: SensorKey;
    device_ids: Pick<UserDevice, 'wd_id'>[];
  }) => this.notAvailable();

  /** For a home its device list splits the energy by room. */
  openPowerStats = (_opened: {
    devices: string[];
    scope: 'home' | 'room' | 'device';
    devices_in_rooms?: RoomsDeviceList;
  }) => this.notAvailable();
}
