/*
 * Gives `createOnce` what it needs to create a room: the room ids known so far, a request for the
 * home's current rooms, and the request that creates one.
 */
import { inject } from '@angular/core';
import { Room } from '../model/home';
import { DataService } from '../rest/data.service';
import { createOnce } from '../records/create-once';
import { HomeRecords } from './home-records';

/** As `createOnce`, for a room of this home. */
export function createRoomOnce(home: string) {
  const ds = inject(DataService);
  const records = inject(HomeRecords);
  // Undefined, not an empty list, while another home is current or its devices are not loaded:
  // unknown must not look like "no rooms".
  const knownRooms = () =>
    records.home() === home
      ? records.devices.value()?.rooms.map(({ room_id: _id }) => ({ _id }))
      : undefined;
  const creation = createOnce<Pick<Room, '_id'>>(knownRooms, (cloud, ok, err) =>
    cloud.getHomesRooms(home, ({ rooms }) => ok(rooms), err),
  );
  return {
    busy: creation.busy,
    send(content: Omit<Room, '_id'>, done: (room: Room) => unknown, failed?: () => void) {
      creation.send(
        content,
        (ok, err) =>
          ds.postCreateRoom({ ...content, home, _id: home }, ({ room }) => ok(room._id), err),
        (_id) => {
          // The loaded list lacks the new room, so `isGone` could otherwise report it as deleted.
          records.invalidate('devices');
          return done({ _id, ...content });
        },
        failed,
      );
    },
  };
}
