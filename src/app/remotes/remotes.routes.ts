/*
 * Maps the names of the pages of remotes to functions that import their modules, so that a page's
 * code is loaded on demand. Other code navigates by these names, such as 'SetUpRemotePage', so a
 * key cannot be renamed here alone.
 */
import { lazyPages } from '../core/pages/lazy-pages';

export const remotesPages = lazyPages({
  ConfigureRemotePage: () => import('./setup/configure-remote.page'),
  CreateIrAppPage: () => import('./setup/create-ir-app.page'),
  CustomRemotePage: () => import('./custom/custom-remote.page'),
  DefaultsSettingsPage: () => import('./remote/defaults-settings.page'),
  DisplayIrAppsPage: () => import('./list/display-ir-apps.page'),
  EditIrAppPage: () => import('./list/edit-ir-app.page'),
  ExtraButtonsPage: () => import('./remote/extra-buttons.page'),
  IrAppDetailsPage: () => import('./list/ir-app-details.page'),
  RealRemotePage: () => import('./remote/real-remote.page'),
  RemotePage: () => import('./list/remote.page'),
  RemotesListPage: () => import('./custom/remotes-list.page'),
  SetUpRemotePage: () => import('./setup/set-up-remote.page'),
});
