/*
 * Maps the name HomePage to a dynamic import of its module.
 */
import { lazyPages } from '../core/pages/lazy-pages';

export const dashboardPages = lazyPages({
  HomePage: () => import('./home.page'),
});
