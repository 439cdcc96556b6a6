import { lazyPages } from '../core/pages/pages';

export const onboardingPages = lazyPages({
  SboardListPage: () => import('./sboard-list.page'),
});
