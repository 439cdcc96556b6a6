/*
 * Loads the dashboard's code only when its route is opened.
 */
import { Routes } from '@angular/router';

export const routes: Routes = [
  { path: '', loadComponent: () => import('./home.page').then((file) => file.HomePage) },
];
