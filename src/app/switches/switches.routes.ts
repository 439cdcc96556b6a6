import { pages } from '../core/pages/pages';

export const switchesPages = pages({
  SwitchStatsPage: () => import('./switch-stats.page'),
  SwitchHistoryPage: () => import('./switch-history.page'),
});
