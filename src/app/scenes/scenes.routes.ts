import { pages } from '../core/pages/pages';

export const scenesPages = pages({
  ScenesPage: () => import('./scenes.page'),
});
