import { pages } from '../core/pages/pages';

export const dashboardPages = pages({
  HomePage: () => import('./home.page'),
});
