/*
 * Maps the rooms page, at the empty path, and three switch pages to dynamic imports, so that the
 * code of each is fetched when its path is opened.
 */
import { Routes } from '@angular/router';

export const routes: Routes = [
  { path: '', loadComponent: () => import('./rooms.page').then((file) => file.RoomsPage) },
  {
    path: 'SwitchesInRoomPage',
    loadComponent: () => import('./switches-in-room.page').then((file) => file.SwitchesInRoomPage),
  },
  {
    path: 'SwitchStatsPage',
    loadComponent: () => import('./switch-stats.page').then((file) => file.SwitchStatsPage),
  },
  {
    path: 'SwitchHistoryPage',
    loadComponent: () => import('./switch-history.page').then((file) => file.SwitchHistoryPage),
  },
];
