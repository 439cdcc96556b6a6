import { lazyPages } from '../core/pages/lazy-pages';

export const onboardingPages = lazyPages({
  SboardListPage: () => import('./sboard-list.page'),
});
