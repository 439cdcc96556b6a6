import { pages } from '../core/pages/pages';

export const tvGuidePages = pages({
  EpgMainPage: () => import('./epg-main.page'),
});
