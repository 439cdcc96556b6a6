/*
 * Turns a device list into candidates for groups. A candidate is a switch record extended with its
 * device's ids, one group type and, if there is one, its room, so a switch appears once for each
 * type that it fits.
 */
import { filterWithId } from '../utils/record-ids';
import { GroupControl, GroupSwitch, RoomsDeviceList, UserDevice } from '../model/device';

/**
 * This order is also that of a switch's entries: `regulator` comes before `toggle`.
 */
const groupTypes: GroupControl['group_type'][] = ['color', 'regulator', 'toggle'];

/** The switches that can be in a group. Dimmers in rooms can also join groups of plain switches. */
export function findGroupableSwitches({
  rooms,
  other_devices,
}: Partial<RoomsDeviceList>): GroupSwitch[] {
  // Without `room` only an equal type matches, and the entry gets no `room` key.
  const switchesOf = (device: UserDevice, room?: GroupSwitch['room']) =>
    (device.switch_appliances ?? []).flatMap((record) =>
      groupTypes
        .filter(
          (type) =>
            type === record.switch_type ||
            (room && type === 'toggle' && record.switch_type === 'regulator'),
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
      filterWithId(devices, 'wd_id').flatMap((device) =>
        switchesOf(device, { room_id, room_name }),
      ),
    ),
    ...filterWithId(other_devices, 'wd_id').flatMap((device) => switchesOf(device)),
  ];
}
