import { posting } from './calls';

export const cameraCalls = {
  postCreateCamera: posting<{
    name: string;
    home_id: string;
    room_id: string | null;
    accessable_users: unknown;
    [connection: string]: unknown;
  }>('camera/new'),
  postEditCamera: posting<{ camera_id: string; [field: string]: unknown }>('camera/edit'),
  postDeleteCamera: posting<{ camera_id: string; home_id: string }>('camera/delete'),
  postEditCameraAccess: posting<{ users: unknown; camera_id: string; home_id: string }>(
    'camera/toggle_access',
  ),
};
