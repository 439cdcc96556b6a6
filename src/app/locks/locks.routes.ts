import { pages } from '../core/pages/pages';

export const locksPages = pages({
  PairLockPage: () => import('./pair-lock.page'),
});
