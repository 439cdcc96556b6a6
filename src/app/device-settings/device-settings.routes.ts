import { pages } from '../core/pages/pages';

export const deviceSettingsPages = pages({
  SwitchBoardDisplayPage: () => import('./switch-board-display.page'),
  ManageDeviceWifiPage: () => import('./manage-device-wifi.page'),
  ManageSmsAccessPage: () => import('./manage-sms-access.page'),
  UpdatesPage: () => import('./updates.page'),
});
