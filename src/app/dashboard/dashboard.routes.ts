import { lazyPages } from '../core/pages/pages';

export const dashboardPages = lazyPages({
  HomePage: () => import('./home.page'),
});
