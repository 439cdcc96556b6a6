/*
 * Flattens a device list into pairs of a switch and a group type that it can join, first from
 * rooms, then from devices without a room. The switch's own fields are kept, and the ids of its
 * device are added.
 */
import { filterWithId } from '../utils/record-ids';
import { GroupControl, GroupSwitch, RoomsDeviceList, UserDevice } from '../model/device';

const groups: GroupControl['group_type'][] = ['color', 'regulator', 'toggle'];

/** Dimmers of rooms can also be switched together with plain switches. */
export function groupSwitches({ rooms, other_devices }: Partial<RoomsDeviceList>): GroupSwitch[] {
  // In a room, a `regulator` gives two entries, `regulator` and `toggle`; without `room` it gives
  // just the first.
  const listed = (device: UserDevice, room?: GroupSwitch['room']) =>
    (device.switch_appliances ?? []).flatMap((record) =>
      groups
        .filter(
          (group) =>
            group === record.switch_type ||
            (room && group === 'toggle' && record.switch_type === 'regulator'),
        )
        .map((group_type) => ({
          ...record,
          device_id: device.wd_id,
          ud_id: device._id,
          group_type,
          ...(room && { room }),
        })),
    );
  return [
    ...filterWithId(rooms, 'room_id').flatMap(({ devices, room_id, room_name }) =>
      filterWithId(devices, 'wd_id').flatMap((device) => listed(device, { room_id, room_name })),
    ),
    ...filterWithId(other_devices, 'wd_id').flatMap((device) => listed(device)),
  ];
}
