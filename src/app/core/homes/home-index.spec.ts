import { RoomsDeviceList, UserDevice } from '../model/device';
import { buildHomeIndex, roomEntries } from './home-index';

const device = (_id: string, device_type: string, outputs: string[] = []) =>
  ({
    _id,
    wd_id: `wd-${_id}`,
    device_name: 'Blind',
    device_type,
    switch_appliances: outputs.map((output) => ({ _id: output })),
  }) as UserDevice;

it('finds what has the same name, and what is listed twice once', () => {
  const lonely = device('3', 'SW_1_REL', ['switches_others_S3']);
  const reply: RoomsDeviceList = {
    rooms: [
      {
        room_id: 'hall',
        room_name: 'Hall',
        devices: [device('1', 'TOUCH_CURT', ['S1']), device('2', 'CURTAIN_DRIVER')],
      },
    ],
    other_devices: [lonely],
  };
  const remote = { _id: 'tv', name: 'TV', type: 'TV' };
  const rooms = [...roomEntries(reply), { room_id: '', devices: [lonely] }];
  const index = buildHomeIndex(rooms, [remote]);

  expect([...index.curtains.keys()]).toEqual(['1', '2']);
  expect([...index.switches.keys()]).toEqual(['S1', 'S3']);
  expect(index.switches.get('S3')).toMatchObject({ UDid: '3', device_id: 'wd-3' });
  expect([...index.remotes.keys()]).toEqual(['tv']);
  expect(['2', '3'].map((id) => index.roomOf.get(id)?.room_id)).toEqual(['hall', 'others']);
});
