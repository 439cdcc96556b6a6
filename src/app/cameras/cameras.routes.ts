import { pages } from '../core/pages/pages';

export const camerasPages = pages({
  CameraDetailsPage: () => import('./camera-details.page'),
  TyNotificationsPage: () => import('./ty-notifications.page'),
});
