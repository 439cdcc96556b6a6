/*
 * Maps page names to dynamic imports, so a page's module is requested only when its loader runs.
 */
import { lazyPages } from '../core/pages/lazy-pages';

export const scenesPages = lazyPages({
  ScenesPage: () => import('./scenes.page'),
  CreateScenePage: () => import('./create-scene.page'),
  RoomListPage: () => import('./room-list.page'),
  SceneDetailsPage: () => import('./scene-details.page'),
  EditScenePage: () => import('./edit-scene.page'),
});
