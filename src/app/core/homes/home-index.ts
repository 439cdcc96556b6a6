import { AppConstants } from '../brand/app-constants';
import { stripCachePrefix } from '../utils/record-ids';
import { RoomsDeviceList, SwitchAppliance, UserDevice } from '../model/device';
import { IrAppliance } from '../model/infrared';
import { SceneRecord } from '../model/scene';
import { sceneRecordId } from './scene-record-id';

/** A room with its devices; those outside rooms stand in one without a name whose id is "others". */
export interface RoomEntry {
  room_id: string;
  room_name?: string;
  devices: UserDevice[];
}

/** Whatever automations of a home can name, by its own id. */
export interface HomeIndex {
  readonly rooms: ReadonlyMap<string, RoomEntry>;
  readonly devices: ReadonlyMap<string, UserDevice>;
  /** Each knows its device by `UDid` and `device_id`. */
  readonly switches: ReadonlyMap<string, SwitchAppliance>;
  /** By the ids of their devices. */
  readonly curtains: ReadonlyMap<string, UserDevice>;
  readonly remotes: ReadonlyMap<string, IrAppliance>;
  readonly scenes: ReadonlyMap<string, SceneRecord>;
  /** The room of a device, by the device's record id. */
  readonly roomOf: ReadonlyMap<string, RoomEntry>;
}

/** Every room of the home, also those in which nothing can be switched. */
export const roomEntries = ({ rooms, other_devices }: RoomsDeviceList): RoomEntry[] => [
  ...rooms,
  ...(other_devices?.length ? [{ room_id: 'others', devices: other_devices }] : []),
];

export const isCurtain = ({ device_type }: Pick<UserDevice, 'device_type'>) =>
  (device_type ?? '') in AppConstants.CURTAINS;

/** A device that is listed twice counts once, in its first room. */
export function buildHomeIndex(
  rooms: readonly RoomEntry[],
  remotes: readonly IrAppliance[] = [],
  scenes: readonly SceneRecord[] = [],
): HomeIndex {
  const devices = new Map<string, UserDevice>();
  const switches = new Map<string, SwitchAppliance>();
  const roomOf = new Map<string, RoomEntry>();
  for (const room of rooms) {
    for (const device of room.devices) {
      if (devices.has(device._id)) continue;
      devices.set(device._id, device);
      roomOf.set(device._id, room);
      for (const output of device.switch_appliances ?? []) {
        output.UDid ||= device._id;
        output.device_id ||= device.wd_id;
        switches.set(stripCachePrefix(output._id), output);
      }
    }
  }
  return {
    rooms: new Map(rooms.map((room) => [room.room_id, room])),
    devices,
    switches,
    curtains: new Map([...devices].filter(([, device]) => isCurtain(device))),
    remotes: new Map(remotes.map((remote) => [remote._id, remote])),
    scenes: new Map(scenes.map((scene) => [sceneRecordId(scene), scene])),
    roomOf,
  };
}
