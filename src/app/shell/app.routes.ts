import { inject } from '@angular/core';
import { Routes } from '@angular/router';
import { ENVIRONMENT } from '../core/environment';
import { LoggedInGuard, LoggedOutGuard } from './guards';
import { routes as tabs } from './tabs.routes';

const signedOut = { canActivate: [LoggedOutGuard] };

export const routes: Routes = [
  {
    path: '',
    pathMatch: 'full',
    redirectTo: () => (inject(ENVIRONMENT).partner ? 'login' : 'slides'),
  },
  {
    path: 'slides',
    ...signedOut,
    loadComponent: () => import('./slider.page').then((file) => file.SliderPage),
  },
  {
    path: 'login',
    ...signedOut,
    loadComponent: () => import('./login.page').then((file) => file.LoginPage),
  },
  {
    path: 'signup',
    ...signedOut,
    loadComponent: () => import('./signup.page').then((file) => file.SignupPage),
  },
  {
    path: 'forgot-password',
    ...signedOut,
    loadComponent: () => import('./forgot-password.page').then((file) => file.ForgotPasswordPage),
  },
  {
    path: 'forgot-password-details',
    ...signedOut,
    loadComponent: () =>
      import('./forgot-password-details.page').then((file) => file.ForgotPasswordDetailsPage),
  },
  {
    path: 'setup',
    loadComponent: () => import('../homes/setup.page').then((file) => file.SetupPage),
  },
  {
    path: 'CreateHomePage',
    loadComponent: () => import('../homes/create-home.page').then((file) => file.CreateHomePage),
  },
  {
    path: 'app',
    canActivate: [LoggedInGuard],
    children: tabs,
  },
];
