import { lazyPages } from '../core/pages/pages';

export const lightsPages = lazyPages({
  GroupControlPage: () => import('./group-control.page'),
});
