/*
 * Ties page names to dynamic imports, which load a page's code when called.
 */
import { lazyPages } from '../core/pages/lazy-pages';

export const switchesPages = lazyPages({
  SwitchStatsPage: () => import('./switch-stats.page'),
  SwitchHistoryPage: () => import('./switch-history.page'),
});
