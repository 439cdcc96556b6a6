import { lazyPages } from '../core/pages/pages';

export const tvGuidePages = lazyPages({
  EpgMainPage: () => import('./tabs/epg-main.page'),
});
