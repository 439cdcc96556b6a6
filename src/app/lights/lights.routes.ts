/*
 * Lists the group control page as an import that runs when called.
 */
import { lazyPages } from '../core/pages/lazy-pages';

export const lightsPages = lazyPages({
  GroupControlPage: () => import('./group-control.page'),
});
