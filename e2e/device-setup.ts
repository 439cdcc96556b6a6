import { expect, modalTitle, shown, tabButton, tapInModal, tile } from './app.ts';
import type { Page } from '@playwright/test';
import type { Platform } from './app.ts';

export async function openDevices(page: Page, platform: Platform, user = 'asha') {
  await platform.signIn(page, user);
  await page.getByRole('tab', { name: 'Settings' }).click();
  await shown(page).locator('ui-row').getByText('Devices', { exact: true }).click();
  await expect(shown(page).locator('ui-row').first()).toBeVisible();
}

/** The device confirms that it has received its configuration. */
export const confirmConfiguration = (platform: Platform, id: string) =>
  platform.post('report', { device: id, payload: { ev: { name: 'CFG_RCVD', val: '1' } } });

/** Opens a room's section in the list of devices. */
export async function openRoomSection(page: Page, room: string) {
  const heading = shown(page).getByRole('button', { name: room, exact: true });
  await expect(heading).toBeVisible();
  if ((await heading.getAttribute('aria-expanded')) !== 'true') await heading.click();
}

/** Selects a device type and continues to the device's id. */
export async function selectDeviceType(page: Page, type: string) {
  await shown(page).getByRole('button', { name: 'Add Device' }).click();
  await expect(modalTitle(page)).toHaveText('1. Select Device Type');
  await tapInModal(page, type);
  await tapInModal(page, 'Next');
  await expect(modalTitle(page)).toHaveText('2. Register Device');
}

/** Switches a new device on in its room; the dashboard shows it after the device has reported. */
export async function switchOn(
  page: Page,
  platform: Platform,
  id: string,
  room: string,
  name: string,
) {
  await tabButton(page, 'Devices').click();
  await tile(page, room)
    .getByRole('button', { name: `${room},` })
    .click();
  await shown(page).getByRole('button', { name, exact: true }).click();
  const relays = async () =>
    (await platform.world()).devices.find(({ wd_id }) => wd_id === id)?.state.switch?.relays[0];
  await expect.poll(relays).toBe(1);
  await tabButton(page, 'Home').click();
  await shown(page)
    .getByRole('button', { name: /Turned On/ })
    .click();
  await expect(shown(page).locator('ion-item', { hasText: 'Switch 1' })).toContainText(room);
}
