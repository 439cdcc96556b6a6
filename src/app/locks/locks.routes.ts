import { pages } from '../core/pages/pages';

export const locksPages = pages({
  PairLockPage: () => import('./setup/pair-lock.page'),
});
