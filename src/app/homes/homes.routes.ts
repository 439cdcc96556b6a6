/*
 * Maps the names of the pages about homes to functions that import them, and hands the map to
 * lazyPages. An import starts only when its function runs. Names passed to NavService.push must
 * match these keys.
 */
import { lazyPages } from '../core/pages/lazy-pages';

export const homesPages = lazyPages({
  SetupPage: () => import('./setup.page'),
  RegisterHomePage: () => import('./register-home.page'),
  CreateHomePage: () => import('./create-home.page'),
  HomeDetailsPage: () => import('./home-details.page'),
  EditHomePage: () => import('./edit-home.page'),
  HomeUsersPage: () => import('./home-users.page'),
  PrimeUserDetailsPage: () => import('./prime-user-details.page'),
  PendingUserDetailsPage: () => import('./pending-user-details.page'),
  OtherUserDetailsPage: () => import('./other-user-details.page'),
  DisplayRoomsPage: () => import('./display-rooms.page'),
  CreateRoomPage: () => import('./create-room.page'),
  RoomDetailsPage: () => import('./room-details.page'),
});
