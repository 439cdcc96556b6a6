/*
 * Places the pages of each tab beneath TabsPage. Home, rooms and settings bring their own child
 * routes, while scenes and remotes share ComingPage and differ only in data.title. The empty path
 * redirects to the absolute address /app/home, so these routes have to be mounted at /app.
 */
import { Routes } from '@angular/router';
import { routes as home } from '../dashboard/home.routes';
import { routes as rooms } from '../dashboard/rooms.routes';
import { routes as settings } from './settings.routes';

export const routes: Routes = [
  {
    path: '',
    loadComponent: () => import('./tabs.page').then((file) => file.TabsPage),
    children: [
      { path: 'home', children: home },
      { path: 'rooms', children: rooms },
      {
        path: 'scenes',
        data: { title: 'TabsPage.scenes' },
        loadComponent: () => import('./coming.page').then((file) => file.ComingPage),
      },
      {
        path: 'remotes',
        data: { title: 'TabsPage.remotes' },
        loadComponent: () => import('./coming.page').then((file) => file.ComingPage),
      },
      { path: 'settings', children: settings },
      { path: '', pathMatch: 'full', redirectTo: '/app/home' },
    ],
  },
];
