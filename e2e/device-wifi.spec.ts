import type { Page } from '@playwright/test';
import { button, dialog, expect, shown, tabButton, test, title } from './app.ts';
import { tapInDialog, confirm, openDevices, press, step, unfold } from './setup.ts';

const board = 'a4cf12000001';
const [dimmer, blaster, kitchenDoor] = ['a4cf12000002', 'a4cf12000009', 'a4cf12000008'];
const [studyLamp, pump, gateway] = ['a4cf1200000b', 'a4cf1200000a', 'a4cf12000015'];

const box = (page: Page, name: string) => step(page).getByRole('checkbox', { name, exact: true });
const retry = (page: Page, name: string) =>
  step(page).getByRole('button', { name: `Retry ${name}`, exact: true });
const row = (page: Page, name: string) => step(page).locator('ui-row', { hasText: name }).first();
const outcome = (page: Page, name: string) => row(page, name).getByRole('img');

async function chooseDevices(page: Page, password = 'new-sesame') {
  await button(page, 'Change Wi-Fi').click();
  await step(page).getByRole('textbox', { name: 'WiFi Name' }).fill(' Lake House 2 ');
  await step(page).getByRole('textbox', { name: 'Password' }).fill(password);
  await press(page, 'Next');
}

test('forty devices move to another Wi-Fi, though some are silent', async ({ page, platform }) => {
  await platform.post('reset', { devices: 49 });
  // One of them never finds the new network.
  await platform.post('power', { devices: { [kitchenDoor]: { setup: 'never' } } });
  await openDevices(page, platform);
  await chooseDevices(page);
  await expect(box(page, 'Living Room Board')).toBeChecked();
  await page.clock.install();
  // The cloud agrees, but the first three devices do not hear of it.
  const unheard = { path: 'deviceevents/config', status: 200, body: {}, times: 3 };
  await platform.post('fault', unheard);
  await press(page, 'Submit');

  const count = step(page).getByRole('status');
  await expect(count).toHaveText(/ 37 \/ 40$/);
  const sent = await platform.sent('cloud', 'deviceevents/config');
  const ids = sent.map(({ body }) => (body as { device_id: string }).device_id);
  expect(new Set(ids).size).toBe(40);
  // A pump without Wi-Fi, a gateway of an outside platform, and one that is away.
  for (const other of [pump, gateway, studyLamp]) expect(ids).not.toContain(other);
  const pass = [...Buffer.from('new-sesame').toString('base64')].reverse().join('');
  const config = { wifi: [{ ssid: 'Lake House 2', pass }] };
  expect(sent[0]!.body).toEqual({ home_id: 'lake-house', device_id: board, config });

  await expect(outcome(page, 'Living Room Board')).toHaveAccessibleName('Waiting for the device');
  await expect(step(page).getByRole('button', { name: 'Done' })).toBeDisabled();
  await page.clock.fastForward(30_500);
  for (const name of ['Living Room Board', 'Living Room Dimmer', 'Living Room Blaster'])
    await expect(outcome(page, name)).toHaveAccessibleName('Failed');
  await confirm(platform, board);
  await expect(outcome(page, 'Living Room Board')).toHaveAccessibleName('Configured');
  await retry(page, 'Living Room Dimmer').click();
  await retry(page, 'Living Room Blaster').click();
  await expect(count).toHaveText(/ 40 \/ 40$/);
  await press(page, 'Done');
  await expect(page.locator('ion-modal')).toHaveCount(0);

  const roads = async () =>
    Promise.all(
      [dimmer, blaster, kitchenDoor].map(async (id) => (await platform.device(id)).broker),
    );
  await platform.post('clock', { advanceMs: 1000 });
  await expect.poll(roads).toEqual([false, false, false]);
  await platform.post('clock', { advanceMs: 20_000 });
  await expect.poll(roads).toEqual([true, true, false]);
  const { device_config } = await platform.device(dimmer);
  expect(device_config.wifi).toEqual([{ ssid: 'Lake House 2' }]);
});

test('only what is there can be chosen, and nothing is sent without a choice', async ({
  page,
  platform,
}) => {
  await openDevices(page, platform);
  await chooseDevices(page, 'ключ-от-дома');
  await expect(dialog(page)).toContainText('Invalid Password');
  await tapInDialog(page, 'Okay');
  // While it lies under the keyboard, Ionic puts a copy beside a field.
  await step(page).getByRole('textbox', { name: 'Password' }).first().fill('');
  await press(page, 'Next');
  await expect(dialog(page)).toContainText('Enter valid wifi ssid/name and password');
  await tapInDialog(page, 'Okay');
  await step(page).getByRole('textbox', { name: 'Password' }).fill('new-sesame');
  // "Submit" comes to lie under the finger.
  await step(page).getByRole('button', { name: 'Next' }).dblclick();

  await expect(box(page, 'Study Lamp')).toBeDisabled();
  await platform.post('power', { devices: { [studyLamp]: { broker: true } } });
  await expect(box(page, 'Study Lamp')).toBeEnabled();
  await expect(box(page, 'Study Lamp')).not.toBeChecked();

  await page.clock.install();
  await retry(page, 'Attic Fan').click();
  await page.clock.fastForward(5500);
  await expect(dialog(page)).toContainText('Device is offline');
  await tapInDialog(page, 'Okay');
  // It speaks again, though the broker still says that it is away.
  await retry(page, 'Attic Fan').click();
  await platform.post('report', { device: 'a4cf1200000d', payload: { relays: [0] } });
  await expect(box(page, 'Attic Fan')).toBeChecked();

  const chosen = step(page).getByRole('checkbox', { checked: true });
  for (let left = await chosen.count(); left > 0; left--) {
    await chosen.first().click();
    await expect(chosen).toHaveCount(left - 1);
  }
  await press(page, 'Submit');
  await expect(dialog(page)).toContainText('Please select checkbox of atleast one device');
  await tapInDialog(page, 'Okay');
  await box(page, 'Study Lamp').click();
  await press(page, 'Back');
  await press(page, 'Next');
  await expect(chosen).toHaveCount(1);
  expect(await platform.sent('cloud', 'deviceevents/config')).toEqual([]);
  // Who answers only after the others were told of their network was not, and nobody waits for it.
  await platform.post('power', { devices: { [dimmer]: { broker: false } } });
  await retry(page, 'Living Room Dimmer').click();
  await press(page, 'Submit');
  await platform.post('power', { devices: { [dimmer]: { broker: true } } });
  await expect(step(page).getByRole('status')).toHaveText(/ 1 \/ 1$/);
  await expect(row(page, 'Living Room Dimmer')).toHaveCount(0);
  await press(page, 'Done');
  await expect(page.locator('ion-modal')).toHaveCount(0);
});

test('a newer firmware is approved once, and the device has it then', async ({
  page,
  platform,
}) => {
  await platform.signIn(page);
  await tabButton(page, 'Settings').click();
  await shown(page).locator('ui-row', { hasText: 'Software Updates' }).click();
  await expect(title(page)).toHaveText('Software Updates');
  const check = shown(page).locator('ui-row', { hasText: 'Firmware Updates' });
  await check.click();
  const item = shown(page).locator('ion-item', { hasText: 'Living Room Board' });
  await expect(item).toContainText('2.5.0');
  const update = button(page, 'Update Devices');
  await expect(update).toBeDisabled();
  await item.getByRole('checkbox').click();

  platform.expectLog(/500/);
  await platform.post('fault', { path: 'userdevices/devicepolicy', status: 500 });
  await update.click();
  await tapInDialog(page, 'Okay');
  await expect(item.getByRole('img')).toHaveCount(0);
  expect((await platform.device(board)).version).toBe('2.4.1');
  await update.dblclick();
  await expect(item.getByRole('img')).toHaveAccessibleName('Update approved');
  await expect(update).toBeDisabled();
  expect((await platform.device(board)).version).toBe('2.5.0');
  const sent = await platform.sent('cloud', 'devicepolicy');
  const active_update = { target: { version: '2.5.0' } };
  expect(sent.map(({ body }) => body)).toEqual(
    Array(2).fill({ active_update, device_id: board, wd_id: board }),
  );
  await check.click();
  await expect(shown(page)).toContainText('All devices are up to date');
});

test('a telephone number is registered with the pump by text message, and deleted again', async ({
  page,
  platform,
}) => {
  await openDevices(page, platform);
  await unfold(page, 'Garden');
  await shown(page).locator('ui-row', { hasText: 'Garden Pump' }).click();
  await shown(page).locator('ui-row', { hasText: 'Manage SMS Access' }).click();
  const users = async () =>
    (await platform.world()).devices.find(({ phone_number }) => phone_number)?.sms_users;
  const number = dialog(page).getByPlaceholder('Phone Number to Add');

  await button(page, 'Add User').click();
  await number.fill('12abc');
  await tapInDialog(page, 'Okay');
  await expect(page.locator('ion-toast')).toHaveText(/Invalid/);
  await number.fill('0987654321');
  await tapInDialog(page, 'Okay');
  await tapInDialog(page, 'Send SMS');
  await tapInDialog(page, 'Okay');
  await expect.poll(users).toEqual(['0987654321']);

  await button(page, 'Delete User').click();
  await number.fill('0987654321');
  await tapInDialog(page, 'Okay');
  await tapInDialog(page, 'Send SMS');
  await tapInDialog(page, 'Okay');
  await expect.poll(users).toEqual([]);
  expect(await platform.sent('phone', 'sms')).toHaveLength(2);
});
