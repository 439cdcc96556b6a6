/*
 * Checks that `buildHomeIndex` finds records by id, picks out curtains, and keeps the first room
 * of a repeated device.
 */
import { RoomsDeviceList, UserDevice } from '../model/device';
import { buildHomeIndex, roomEntries } from './home-index';

const device = (_id: string, device_type: string, switchIds: string[] = []) =>
  ({
    _id,
    wd_id: `wd-${_id}`,
    device_name: 'Blind',
    device_type,
    switch_appliances: switchIds.map((id) => ({ _id: id })),
  }) as UserDevice;

it('indexes records by id, and a device that is listed twice once', () => {
  // Its switch id has a prefix, which the index strips: the key is S3.
  const withoutRoom = device('3', 'SW_1_REL', ['switches_others_S3']);
  const list: RoomsDeviceList = {
    rooms: [
      {
        room_id: 'hall',
        room_name: 'Hall',
        devices: [device('1', 'TOUCH_CURT', ['S1']), device('2', 'CURTAIN_DRIVER')],
      },
    ],
    other_devices: [withoutRoom],
  };
  const remote = { _id: 'tv', name: 'TV', type: 'TV' };
  // `roomEntries` already puts device 3 under `others`; this extra entry repeats it and must not
  // replace that room.
  const rooms = [...roomEntries(list), { room_id: '', devices: [withoutRoom] }];
  const index = buildHomeIndex(rooms, [remote]);

  expect([...index.curtains.keys()]).toEqual(['1', '2']);
  expect([...index.switches.keys()]).toEqual(['S1', 'S3']);
  // The record had neither id before; indexing filled them in from device 3.
  expect(index.switches.get('S3')).toMatchObject({ UDid: '3', device_id: 'wd-3' });
  expect([...index.remotes.keys()]).toEqual(['tv']);
  expect(['2', '3'].map((id) => index.roomOf.get(id)?.room_id)).toEqual(['hall', 'others']);
});
