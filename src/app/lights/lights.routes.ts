import { pages } from '../core/pages/pages';

export const lightsPages = pages({
  GroupControlPage: () => import('./group-control.page'),
});
