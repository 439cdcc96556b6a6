import { Routes } from '@angular/router';

export const homesRoutes: Routes = [
  {
    path: 'RegisterHomePage',
    loadComponent: () => import('./register-home.page').then((file) => file.RegisterHomePage),
  },
  {
    path: 'CreateHomePage',
    loadComponent: () => import('./create-home.page').then((file) => file.CreateHomePage),
  },
  {
    path: 'HomeDetailsPage',
    loadComponent: () => import('./home-details.page').then((file) => file.HomeDetailsPage),
  },
  {
    path: 'EditHomePage',
    loadComponent: () => import('./edit-home.page').then((file) => file.EditHomePage),
  },
  {
    path: 'HomeUsersPage',
    loadComponent: () => import('./home-users.page').then((file) => file.HomeUsersPage),
  },
  {
    path: 'PrimeUserDetailsPage',
    loadComponent: () =>
      import('./prime-user-details.page').then((file) => file.PrimeUserDetailsPage),
  },
  {
    path: 'PendingUserDetailsPage',
    loadComponent: () =>
      import('./pending-user-details.page').then((file) => file.PendingUserDetailsPage),
  },
  {
    path: 'OtherUserDetailsPage',
    loadComponent: () =>
      import('./other-user-details.page').then((file) => file.OtherUserDetailsPage),
  },
  {
    path: 'DisplayRoomsPage',
    loadComponent: () => import('./display-rooms.page').then((file) => file.DisplayRoomsPage),
  },
  {
    path: 'CreateRoomPage',
    loadComponent: () => import('./create-room.page').then((file) => file.CreateRoomPage),
  },
  {
    path: 'RoomDetailsPage',
    loadComponent: () => import('./room-details.page').then((file) => file.RoomDetailsPage),
  },
];
