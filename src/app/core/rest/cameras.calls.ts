/*
 * Builds the requests that list, create, edit and delete cameras and change who may access them.
 * Entries only return a `Call`; sending it is up to the caller. Writes to an existing camera name
 * its id in `about`, so that they are sent one after another.
 */
import { Camera } from '../model/camera';
import { Err, Ok } from '../model/http-error';
import { schemas } from './answer-schemas';
import { get, postCall, url } from './calls';

export const cameraCalls = {
  getHomesCameras: (homeId: string, ok: Ok<Camera[]>, err: Err) =>
    get(url`camera?home_id=${homeId}`, ok, err, { schema: schemas.records }),
  postCreateCamera: postCall<{
    name: string;
    home_id: string;
    room_id: string | null;
    accessable_users: unknown;
    [connection: string]: unknown;
  }>('camera/new'),
  postEditCamera: postCall<{ camera_id: string; [field: string]: unknown }>(
    'camera/edit',
    {},
    ({ camera_id }) => [camera_id],
  ),
  postDeleteCamera: postCall<{ camera_id: string; home_id: string }>(
    'camera/delete',
    {},
    ({ camera_id }) => [camera_id],
  ),
  postEditCameraAccess: postCall<{ users: unknown; camera_id: string; home_id: string }>(
    'camera/toggle_access',
    {},
    ({ camera_id }) => [camera_id],
  ),
};
