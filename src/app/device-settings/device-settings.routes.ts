/*
 * Each page is a dynamic import, so its module is loaded only when its function is called.
 */
import { lazyPages } from '../core/pages/lazy-pages';

export const deviceSettingsPages = lazyPages({
  SwitchBoardDisplayPage: () => import('./switch-board-display.page'),
  ManageDeviceWifiPage: () => import('./manage-device-wifi.page'),
  ManageSmsAccessPage: () => import('./manage-sms-access.page'),
  UpdatesPage: () => import('./updates.page'),
});
