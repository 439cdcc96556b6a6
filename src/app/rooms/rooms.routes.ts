/*
 * Maps page names to imports that load each page's code on demand.
 */
import { lazyPages } from '../core/pages/lazy-pages';

export const roomsPages = lazyPages({
  RoomsPage: () => import('./rooms.page'),
  SwitchesInRoomPage: () => import('./switches-in-room.page'),
});
