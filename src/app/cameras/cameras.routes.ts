/*
 * Lists camera pages as dynamic imports, so their code loads on demand.
 */
import { lazyPages } from '../core/pages/lazy-pages';

export const camerasPages = lazyPages({
  CameraDetailsPage: () => import('./camera-details.page'),
  TyNotificationsPage: () => import('./ty-notifications.page'),
});
