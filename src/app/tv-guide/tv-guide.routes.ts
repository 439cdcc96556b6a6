/*
 * Names the guide's page; its import runs only when called.
 */
import { lazyPages } from '../core/pages/lazy-pages';

export const tvGuidePages = lazyPages({
  EpgMainPage: () => import('./tabs/epg-main.page'),
});
