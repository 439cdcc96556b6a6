import { AppConstants } from '../brand/app-constants';
import { stripCachePrefix } from '../utils/record-ids';
import { RoomsDeviceList, SwitchAppliance, UserDevice } from '../model/device';
import { IrAppliance } from '../model/infrared';
import { SceneRecord } from '../model/scene';
import { sceneRecordId } from './scene-record-id';

/** A room with its devices. Those without a room are in an entry with the id "others" and no name. */
export interface RoomEntry {
  room_id: string;
  room_name?: string;
  devices: UserDevice[];
}

/** A home's records by their ids. */
export interface HomeIndex {
  readonly rooms: ReadonlyMap<string, RoomEntry>;
  readonly devices: ReadonlyMap<string, UserDevice>;
  /** Each has its device's ids in `UDid` and `device_id`. */
  readonly switches: ReadonlyMap<string, SwitchAppliance>;
  /** By the record ids of their devices. */
  readonly curtains: ReadonlyMap<string, UserDevice>;
  readonly remotes: ReadonlyMap<string, IrAppliance>;
  readonly scenes: ReadonlyMap<string, SceneRecord>;
  /** The room of a device, by the device's record id. */
  readonly roomOf: ReadonlyMap<string, RoomEntry>;
}

export const roomEntries = ({ rooms, other_devices }: RoomsDeviceList): RoomEntry[] => [
  ...rooms,
  ...(other_devices?.length ? [{ room_id: 'others', devices: other_devices }] : []),
];

export const isCurtain = ({ device_type }: Pick<UserDevice, 'device_type'>) =>
  (device_type ?? '') in AppConstants.CURTAINS;

/** A device that is listed twice belongs to the first room. */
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
      for (const record of device.switch_appliances ?? []) {
        record.UDid ||= device._id;
        record.device_id ||= device.wd_id;
        switches.set(stripCachePrefix(record._id), record);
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
