/*
 * Describes the requests for listing, creating, editing, deleting and locking rooms; nothing is
 * sent until a result is handed to something like `RestClient.send`. Calls about an existing room
 * also pick its id out of the body, from `room` or `room_id`.
 */
import { schemas } from './answer-schemas';
import { HomeRoomGroup, Room } from '../model/home';
import { Err, Ok } from '../model/http-error';
import { get, postCall, url, withoutLoader } from './calls';

export const roomCalls = {
  getUserRooms: (ok: Ok<HomeRoomGroup[]>, err: Err, loader = true) =>
    get('rooms/allmyrooms', ok, err, { loader, schema: schemas.roomsByHome }),
  // The answer is an object with the list in `rooms`, unlike the bare list that `getUserRooms`
  // passes on.
  getHomesRooms: (homeId: string, ok: Ok<{ rooms: Room[] }>, err: Err, loader = true) =>
    get(url`rooms/myrooms?home=${homeId}`, ok, err, { loader, schema: schemas.rooms }),
  /** `_id` is the home's id again. */
  postCreateRoom: postCall<
    { name: string; home: string; _id: string; room_type: string },
    { room: Room }
  >('rooms/new', { schema: schemas.createdRoom }),
  postEditRoom: postCall<{ room: string; name: string; room_type: string }>(
    'rooms/myroom',
    {},
    ({ room }) => [room],
  ),
  postDeleteRoom: postCall<{ room: string }>('rooms/myroom/delete', {}, ({ room }) => [room]),
  postLockRoom: postCall<{ room_id: string; is_away: boolean; home_id: string }>(
    'rooms/set_away',
    withoutLoader,
    ({ room_id }) => [room_id],
  ),
};
