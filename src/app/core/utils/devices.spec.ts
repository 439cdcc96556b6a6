/*
 * Checks how rooms are filtered for switchable devices, which source a device's name comes from,
 * and how text messages and hardware addresses are written. `device` supplies the required fields,
 * so each case states only what matters to it.
 */
import { UserDevice } from '../model/device';
import {
  deviceIDToMacID,
  deviceName,
  getSmsMessage,
  getSwitchesListFromRoomFormat,
  macIDToDeviceId,
} from './devices';

const device = (fields: Partial<UserDevice>) => ({
  _id: '1',
  wd_id: '1',
  device_name: 'D',
  ...fields,
});

it('lists the rooms with something to switch, then the devices without a room', () => {
  // An empty list of appliances and no curtain type leave nothing to switch, so this room is
  // dropped.
  const bare = { room_id: 'a', room_name: 'A', devices: [device({ switch_appliances: [] })] };
  // This device has no appliances either; its type alone keeps the room.
  const curtain = {
    room_id: 'b',
    room_name: 'B',
    devices: [device({ device_type: 'TOUCH_CURT' })],
  };
  const other_devices = [
    device({ switch_appliances: [{ _id: 's', switch_no: 1, switch_type: 'toggle', UDid: '1' }] }),
  ];
  expect(getSwitchesListFromRoomFormat({ rooms: [bare, curtain], other_devices })).toEqual([
    curtain,
    { room_id: 'others', devices: other_devices },
  ]);
});

it('uses the device type as name of an unnamed device', () => {
  const device_info = { device_id: '1', device_Type: { identifier: 'L', alias_name: 'Door Lock' } };
  // A name of blanks is trimmed to an empty text and counts as missing, so the type's alias comes
  // next and the plain type last.
  const nameless = device({ device_name: ' ', device_type: 'L' });
  expect(deviceName({ ...nameless, device_name: 'Attic ', device_info })).toBe('Attic');
  expect(deviceName({ ...nameless, device_info: [device_info] })).toBe('Door Lock');
  expect(deviceName(nameless)).toBe('L');
});

it('formats text messages and hardware addresses', () => {
  expect([1, 0, 2, undefined].map(getSmsMessage)).toEqual(['R 1', 'R 0', '', '']);
  // Only an id of twelve characters is split into pairs; a shorter or missing one gives an empty
  // text.
  expect(['a1b2c3d4e5f6', 'A1B2C3', undefined].map(deviceIDToMacID)).toEqual([
    'A1:B2:C3:D4:E5:F6',
    '',
    '',
  ]);
  expect(macIDToDeviceId('A1:B2:C3:D4:E5:F6')).toBe('a1b2c3d4e5f6');
});
