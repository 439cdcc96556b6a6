/*
 * Gives the pairing page as a function that imports it when called.
 */
import { lazyPages } from '../core/pages/lazy-pages';

export const locksPages = lazyPages({
  PairLockPage: () => import('./setup/pair-lock.page'),
});
