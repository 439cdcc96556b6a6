import { lazyPages } from '../core/pages/pages';

export const locksPages = lazyPages({
  PairLockPage: () => import('./setup/pair-lock.page'),
});
