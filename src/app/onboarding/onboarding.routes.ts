import { pages } from '../core/pages/pages';

export const onboardingPages = pages({
  SboardListPage: () => import('./sboard-list.page'),
});
