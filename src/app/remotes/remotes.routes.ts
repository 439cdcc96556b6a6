import { pages } from '../core/pages/pages';

export const remotesPages = pages({
  RealRemotePage: () => import('./real-remote.page'),
});
