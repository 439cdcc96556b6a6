import { pages } from '../core/pages/pages';

export const roomsPages = pages({
  RoomsPage: () => import('./rooms.page'),
  SwitchesInRoomPage: () => import('./switches-in-room.page'),
});
