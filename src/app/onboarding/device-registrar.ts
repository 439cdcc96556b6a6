import { inject } from '@angular/core';
import { AppConstants } from '../core/brand/app-constants';
import { HomeConnection } from '../core/devices/home-connection';
import { DeviceSecrets } from '../core/homes/device-secrets';
import { TyService } from '../core/cameras/ty.service';
import { DataService } from '../core/rest/data.service';
import { successOf } from '../core/requests';
import { deviceCreator } from './device-creator';
import { UnregisteredDevices } from './unregistered-devices';
import { NewDevice } from './new-device';

/** What the user enters for a new device. */
export interface NameAndRoom {
  name: string;
  room_id: string | null;
}

/** Request body for a new device. Which fields are known depends on the kind of setup. */
function createRegistration(device: NewDevice, home: string, { name, room_id }: NameAndRoom) {
  const { type, cs, device_pin, rn, rT, dn, override_switch_struct, UDid, meta } = device;
  return {
    device: device.device,
    room: room_id,
    home,
    device_type: type.identifier,
    name,
    s_type: 'ir',
    wubo_device_id: device.wubo_device_id ?? '',
    ...(cs !== undefined && { cs }),
    ...(device_pin !== undefined && { device_pin }),
    ...(!!(rn || rT || dn) && { rn, rT, dn }),
    ...(override_switch_struct?.length && { override_switch_struct }),
    ...(UDid && { UDid }),
    ...(meta && { ty_dev_id: meta.ty_dev_id }),
  };
}

/** Registers a new device and subscribes to its messages. Resolves to whether that succeeded. */
export function deviceRegistrar(homeId: string) {
  const ds = inject(DataService);
  const createRecord = deviceCreator();
  const connection = inject(HomeConnection);
  const unregistered = inject(UnregisteredDevices);
  const secrets = inject(DeviceSecrets);
  const ty = inject(TyService);

  const createDevice = async (device: NewDevice, nameAndRoom: NameAndRoom) => {
    const record = createRegistration(device, homeId, nameAndRoom);
    const creation = await createRecord(record);
    if ('failure' in creation) {
      // Someone else has set it up since: it must be reset before this phone can use it.
      if (creation.failure.status === 403) unregistered.remove(device.device);
      return false;
    }
    secrets.remove(device.device);
    unregistered.remove(device.device);
    connection.subscribeDevices([{ id: device.device, info: device.type }]);
    return true;
  };

  /** Cameras are already registered through their vendor, under another name. */
  const renameCamera = async (
    { UDid: id = '', meta }: NewDevice,
    { name, room_id }: NameAndRoom,
  ) => {
    const record = { id, device_name: name, room_id };
    if (!(await successOf((ok, err) => ds.postEditSwitchBoard(record, ok, err)))) return false;
    return ty.renameDevice(meta?.ty_dev_id ?? '', name).then(
      () => true,
      () => false,
    );
  };

  return (device: NewDevice, nameAndRoom: NameAndRoom) => {
    const isCamera =
      device.type.third_party_device_type === AppConstants.THIRD_PARTY_DEVICE_TYPES.Ty;
    return (isCamera ? renameCamera : createDevice)(device, nameAndRoom);
  };
}
