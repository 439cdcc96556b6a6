import { Routes } from '@angular/router';

export const routes: Routes = [
  {
    path: '',
    loadComponent: () => import('./tabs.page').then((file) => file.TabsPage),
    children: [
      {
        path: 'home',
        loadChildren: () => import('../dashboard/home.routes').then((file) => file.routes),
      },
      {
        path: 'rooms',
        loadChildren: () => import('../dashboard/rooms.routes').then((file) => file.routes),
      },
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
      {
        path: 'settings',
        loadChildren: () => import('./settings.routes').then((file) => file.routes),
      },
      { path: '', pathMatch: 'full', redirectTo: '/app/home' },
    ],
  },
];
