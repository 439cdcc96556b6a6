import { deviceName } from '../utils/devices';
import { filterWithId } from '../utils/record-ids';
import {
  DeviceInfo,
  HomeRoomsReply,
  OtherDevice,
  RoomDevice,
  RoomsDeviceList,
  RoomSwitches,
  SwitchAppliance,
} from '../model/device';

/** A device as one of the cloud's lists describes it. */
export interface ListedDevice {
  /** The device's own id (`wd_id`). */
  id: string;
  /** Id of its record in the cloud (`UDid`). */
  recordId: string;
  name: string;
  room?: { id: string; name: string } | undefined;
  info: Partial<DeviceInfo>;
  switches: SwitchAppliance[];
}

/** Lists contain different parts of a device: keeps what the newer one lacks. */
export function mergeDevices(older: ListedDevice, newer: ListedDevice): ListedDevice {
  const olderSwitches = new Map(older.switches.map((record) => [Number(record.switch_no), record]));
  const switches = newer.switches.map((record) => ({
    ...olderSwitches.get(Number(record.switch_no)),
    ...record,
  }));
  return {
    ...older,
    ...newer,
    recordId: newer.recordId || older.recordId,
    name: newer.name || older.name,
    info: { ...older.info, ...newer.info },
    switches: switches.length ? switches : older.switches,
  };
}

/** The user has hidden it; only the device's settings still list it. */
export const isHiddenSwitch = ({ show_in_app = true }: Partial<SwitchAppliance>) => !show_in_app;

export function toListedDevice(
  device: OtherDevice & { name?: string },
  room?: ListedDevice['room'],
): ListedDevice {
  const { _id, wd_id, device_info } = device;
  const switches = device.switch_appliances ?? [];
  for (const record of switches) {
    record.device_id ||= wd_id;
    record.UDid ||= _id;
  }
  const info = [device_info ?? {}].flat()[0] ?? {};
  return { id: wd_id, recordId: _id, name: deviceName(device), room, info, switches };
}

/** The devices in rooms, then those without a room. Either part may be missing, but not both. */
export function devicesOfHome({ rooms, other_devices }: Partial<RoomsDeviceList>): ListedDevice[] {
  if (!rooms && !other_devices) throw new Error('The response contains no list of devices');
  return [
    ...filterWithId(rooms, 'room_id').flatMap(({ room_id: id, room_name: name, devices }) =>
      filterWithId(devices, 'wd_id').map((device) => toListedDevice(device, { id, name })),
    ),
    ...filterWithId(other_devices, 'wd_id').map((device) => toListedDevice(device)),
  ];
}

/** As `devicesOfHome`, from the response that the rooms tab loads. */
export const devicesOfRoomsTab = ([home]: HomeRoomsReply): ListedDevice[] => [
  ...filterWithId(home?.rooms, 'room_id').flatMap(({ room_id: id, room_name: name, device_info }) =>
    filterWithId(device_info, 'device_id').map((info) => toDeviceInRoom(info, { id, name })),
  ),
  ...filterWithId(home?.other_devices, 'wd_id').map((device) => toListedDevice(device)),
];

/** Fills the rooms tab from the home's other list, until its own response arrives. */
export const toRoomsTabReply = ({ rooms, other_devices }: RoomsDeviceList): HomeRoomsReply => [
  {
    rooms: filterWithId(rooms, 'room_id').map((room) => {
      const devices = devicesOfHome({ rooms: [room] });
      const isOn = ({ current_status }: SwitchAppliance) => !!current_status;
      const allSwitches = devices.flatMap(({ switches }) => switches);
      return {
        room_id: room.room_id,
        room_name: room.room_name,
        activeAppliances: allSwitches.filter(isOn).length,
        totalAppliances: allSwitches.length,
        device_info: devices.map(({ id, recordId, name, info, switches }) => ({
          ...(info as DeviceInfo),
          device_id: id,
          device_name: name,
          UDid: recordId,
          switch_appliances: switches,
          activeAppliances: switches.filter(isOn).length,
        })),
      };
    }),
    other_devices,
  },
];

function toDeviceInRoom(info: RoomDevice, room: ListedDevice['room']): ListedDevice {
  const { device_id: id, device_name: name = '', switch_appliances: switches = [] } = info;
  return { id, recordId: info.UDid ?? switches[0]?.UDid ?? '', name, room, info, switches };
}

export function devicesOfRoom(
  { switchAppliances, devicesInfo = {} }: RoomSwitches,
  room: ListedDevice['room'],
): ListedDevice[] {
  const switches = Map.groupBy(switchAppliances, ({ device_id }) => device_id ?? '');
  const ids = new Set([...Object.keys(devicesInfo), ...switches.keys()]);
  return [...ids].map((id) => {
    const info: Partial<DeviceInfo> = devicesInfo[id] ?? {};
    const ownSwitches = switches.get(id) ?? [];
    const recordId = info.UDid ?? ownSwitches[0]?.UDid ?? '';
    return { id, recordId, name: info.device_name ?? '', room, info, switches: ownSwitches };
  });
}
