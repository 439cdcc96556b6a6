/*
 * Maps the paths inside the settings tab to their pages. Each import() sits in a function, so the
 * code of a page is fetched when its route is first needed. The router tries the entries from top
 * to bottom, which gives the pages named here precedence over those of the homes feature at the
 * end.
 */
import { Routes } from '@angular/router';

/** The settings tab and every page that opens inside it. */
export const routes: Routes = [
  {
    path: '',
    pathMatch: 'full',
    loadComponent: () => import('./profile.page').then((file) => file.ProfilePage),
  },
  {
    path: 'ProfileSettingsPage',
    loadComponent: () => import('./profile-settings.page').then((file) => file.ProfileSettingsPage),
  },
  {
    path: 'DisplayProfilePage',
    loadComponent: () => import('./display-profile.page').then((file) => file.DisplayProfilePage),
  },
  {
    path: 'EditProfilePage',
    loadComponent: () => import('./edit-profile.page').then((file) => file.EditProfilePage),
  },
  {
    path: 'ChangePasswordPage',
    loadComponent: () => import('./change-password.page').then((file) => file.ChangePasswordPage),
  },
  {
    path: 'NotificationSettingsPage',
    loadComponent: () =>
      import('./notification-settings.page').then((file) => file.NotificationSettingsPage),
  },
  {
    path: 'LanguagesPage',
    loadComponent: () => import('./languages.page').then((file) => file.LanguagesPage),
  },
  // One line a feature whose pages open here.
  {
    path: '',
    // The empty path uses up no part of the address, so these pages sit beside the ones above.
    loadChildren: () => import('../homes/homes.routes').then((file) => file.homesRoutes),
  },
];
