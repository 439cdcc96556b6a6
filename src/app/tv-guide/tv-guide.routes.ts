import { pages } from '../core/pages/pages';

export const tvGuidePages = pages({
  EpgMainPage: () => import('./tabs/epg-main.page'),
});
