import { pages } from '../core/pages/pages';

export const remotesPages = pages({
  ConfigureRemotePage: () => import('./configure-remote.page'),
  CreateIrAppPage: () => import('./create-ir-app.page'),
  CustomRemotePage: () => import('./custom-remote.page'),
  DefaultsSettingsPage: () => import('./defaults-settings.page'),
  DisplayIrAppsPage: () => import('./display-ir-apps.page'),
  EditIrAppPage: () => import('./edit-ir-app.page'),
  ExtraButtonsPage: () => import('./extra-buttons.page'),
  IrAppDetailsPage: () => import('./ir-app-details.page'),
  RealRemotePage: () => import('./real-remote.page'),
  RemotePage: () => import('./remote.page'),
  RemotesListPage: () => import('./remotes-list.page'),
  SetUpRemotePage: () => import('./set-up-remote.page'),
});
