/*
 * Runs the installed app through a real page while a simulated platform plays the cloud, the phone
 * and the devices. Each test navigates to a settings screen, acts as a user would, then compares
 * what the page shows with the requests and device state the platform recorded. Faults and power
 * changes are posted before the step that has to meet them. Time runs on two separate clocks: the
 * page's own, replaced partway through a test, and the platform's, moved by posting to it.
 */
import type { Page } from '@playwright/test';
import {
  answerDialog,
  button,
  dialog,
  expect,
  modal,
  shown,
  tabButton,
  tapInModal,
  test,
  title,
} from './app.ts';
import { confirmConfiguration, openDevices, openRoomSection } from './device-setup.ts';

const board = 'a4cf12000001';
const [dimmer, blaster, kitchenDoor] = ['a4cf12000002', 'a4cf12000009', 'a4cf12000008'];
const [studyLamp, pump, gateway] = ['a4cf1200000b', 'a4cf1200000a', 'a4cf12000015'];

const box = (page: Page, name: string) => modal(page).getByRole('checkbox', { name, exact: true });
const retry = (page: Page, name: string) =>
  modal(page).getByRole('button', { name: `Retry ${name}`, exact: true });
/**
 * Text matching accepts substrings, so several rows can qualify; taking the first keeps later
 * actions from failing on an ambiguous match.
 */
const row = (page: Page, name: string) => modal(page).locator('ui-row', { hasText: name }).first();
const statusIcon = (page: Page, name: string) => row(page, name).getByRole('img');

/**
 * Starts from the device list and stops right after "Next", so the caller must answer whichever
 * dialog the password brings up. The spaces around the network name are deliberate: the request is
 * later expected to carry it without them.
 */
async function chooseDevices(page: Page, password: string) {
  await button(page, 'Change Wi-Fi').click();
  await modal(page).getByRole('textbox', { name: 'WiFi Name' }).fill(' Lake House 2 ');
  await modal(page).getByRole('textbox', { name: 'Password' }).fill(password);
  await tapInModal(page, 'Next');
}

test('forty devices change to another Wi-Fi although some do not answer', async ({
  page,
  platform,
}) => {
  await platform.post('reset', { devices: 49 });
  // One device never finds the new network.
  await platform.post('power', { devices: { [kitchenDoor]: { setup: 'never' } } });
  await openDevices(page, platform);
  await chooseDevices(page, ' new-sesame ');
  await expect(dialog(page)).toContainText('If the given password is wrong');
  await answerDialog(page, 'Confirm Password');
  await expect(box(page, 'Living Room Board')).toBeChecked();
  // Must come before "Submit": only timers started after the installation can be skipped forward
  // later.
  await page.clock.install();
  // The cloud accepts the requests, but the first three devices do not receive them.
  const lostCommands = { path: 'deviceevents/config', status: 200, body: {}, times: 3 };
  // The fault is used up by the first three requests, so later retries reach the devices.
  await platform.post('fault', lostCommands);
  await tapInModal(page, 'Submit');

  const count = modal(page).getByRole('status');
  // Of 40 requests, 3 are lost, leaving 37 confirmed. The leading space in the pattern stops a
  // number such as 137 from matching.
  await expect(count).toHaveText(/ 37 \/ 40$/);
  const sent = await platform.sent('cloud', 'deviceevents/config');
  const ids = sent.map(({ body }) => (body as { device_id: string }).device_id);
  // Counts distinct devices, not requests, so a repeated id would not raise the number.
  expect(new Set(ids).size).toBe(40);
  // A pump without Wi-Fi, a third-party gateway and an unreachable device.
  for (const excluded of [pump, gateway, studyLamp]) expect(ids).not.toContain(excluded);
  // The password travels as base64 with its characters in reverse order, after its outer spaces
  // are dropped. Ten bytes encode to 16 characters ending in "==", so the expected value begins
  // with "==".
  const encodedPassword = [...Buffer.from('new-sesame').toString('base64')].reverse().join('');
  const config = { wifi: [{ ssid: 'Lake House 2', pass: encodedPassword }] };
  expect(sent[0]!.body).toEqual({ home_id: 'lake-house', device_id: board, config });

  await expect(statusIcon(page, 'Living Room Board')).toHaveAccessibleName(
    'Waiting for the device',
  );
  await expect(modal(page).getByRole('button', { name: 'Done' })).toBeDisabled();
  // Skips the wait for an answer without spending real time; the three silent devices then turn
  // from waiting to failed.
  await page.clock.fastForward(30_500);
  for (const name of ['Living Room Board', 'Living Room Dimmer', 'Living Room Blaster'])
    await expect(statusIcon(page, name)).toHaveAccessibleName('Failed');
  // A confirmation that arrives after the failure still counts, so this device needs no retry. The
  // total becomes 37 + 1 here, and the two retries below bring it to 40.
  await confirmConfiguration(platform, board);
  await expect(statusIcon(page, 'Living Room Board')).toHaveAccessibleName('Configured');
  await retry(page, 'Living Room Dimmer').click();
  await retry(page, 'Living Room Blaster').click();
  await expect(count).toHaveText(/ 40 \/ 40$/);
  await tapInModal(page, 'Done');
  await expect(page.locator('ion-modal')).toHaveCount(0);

  const connections = async () =>
    Promise.all(
      [dimmer, blaster, kitchenDoor].map(async (id) => (await platform.device(id)).broker),
    );
  // This moves the devices' time, not the page's. After one second all three have left the broker;
  // 20 seconds later two are back, while the kitchen door stays away although it had confirmed its
  // configuration.
  await platform.post('clock', { advanceMs: 1000 });
  await expect.poll(connections).toEqual([false, false, false]);
  await platform.post('clock', { advanceMs: 20_000 });
  await expect.poll(connections).toEqual([true, true, false]);
  const { device_config } = await platform.device(dimmer);
  expect(device_config.wifi).toEqual([{ ssid: 'Lake House 2' }]);
});

test('only reachable devices can be selected, and nothing is sent without a selection', async ({
  page,
  platform,
}) => {
  await openDevices(page, platform);
  // A password in Cyrillic letters is refused before the device list appears.
  await chooseDevices(page, 'ключ-от-дома');
  await expect(dialog(page)).toContainText('Invalid Password');
  await answerDialog(page, 'Okay');
  // Ionic puts a copy beside a field that it moves out of the keyboard's way.
  await modal(page).getByRole('textbox', { name: 'Password' }).first().fill('');
  await tapInModal(page, 'Next');
  await expect(dialog(page)).toContainText('Enter valid wifi ssid/name and password');
  await answerDialog(page, 'Okay');
  await modal(page).getByRole('textbox', { name: 'Password' }).fill('new-sesame');
  // After a single click, a second one would meet "Submit" at the same position.
  await modal(page).getByRole('button', { name: 'Next' }).dblclick();
  await answerDialog(page, 'Confirm Password');

  await expect(box(page, 'Study Lamp')).toBeDisabled();
  // Coming online makes the box selectable without reopening the list, but does not tick it.
  await platform.post('power', { devices: { [studyLamp]: { broker: true } } });
  await expect(box(page, 'Study Lamp')).toBeEnabled();
  await expect(box(page, 'Study Lamp')).not.toBeChecked();

  await page.clock.install();
  await retry(page, 'Attic Fan').click();
  await page.clock.fastForward(5500);
  await expect(dialog(page)).toContainText('Device is offline');
  await answerDialog(page, 'Okay');
  // It reports again although the broker still lists it as offline.
  await retry(page, 'Attic Fan').click();
  await platform.post('report', { device: 'a4cf1200000d', payload: { relays: [0] } });
  // Unlike the lamp above, this device was being retried, so its answer also ticks its box.
  await expect(box(page, 'Attic Fan')).toBeChecked();

  const checkedBoxes = modal(page).getByRole('checkbox', { checked: true });
  // The locator is evaluated anew for each click. Waiting for the lower count matters: otherwise
  // the first match could still be the box just cleared, and a click would tick it again. With 3
  // boxes the expected counts are 2, 1 and 0.
  for (let left = await checkedBoxes.count(); left > 0; left--) {
    await checkedBoxes.first().click();
    await expect(checkedBoxes).toHaveCount(left - 1);
  }
  await tapInModal(page, 'Submit');
  await expect(dialog(page)).toContainText('Please select checkbox of atleast one device');
  await answerDialog(page, 'Okay');
  await box(page, 'Study Lamp').click();
  await tapInModal(page, 'Back');
  await tapInModal(page, 'Next');
  await answerDialog(page, 'Confirm Password');
  // The lamp's selection survives going back and forward, and the cleared boxes stay cleared.
  await expect(checkedBoxes).toHaveCount(1);
  expect(await platform.sent('cloud', 'deviceevents/config')).toEqual([]);
  // A device that answers after "Submit" is not part of the change.
  await platform.post('power', { devices: { [dimmer]: { broker: false } } });
  // Leaves a retry pending while the device is offline, so that its answer can arrive after
  // "Submit".
  await retry(page, 'Living Room Dimmer').click();
  await tapInModal(page, 'Submit');
  await platform.post('power', { devices: { [dimmer]: { broker: true } } });
  // The array form also requires that there is exactly one status element; the single device
  // counted is the lamp.
  await expect(modal(page).getByRole('status')).toHaveText([/ 1 \/ 1$/]);
  await expect(row(page, 'Living Room Dimmer')).toHaveCount(0);
  await tapInModal(page, 'Done');
  await expect(page.locator('ion-modal')).toHaveCount(0);
});

test('a firmware update is approved once and installed', async ({ page, platform }) => {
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

  // Browsers log failed requests with their status, so the message is announced before the fault
  // is set.
  platform.expectLog(/500/);
  await platform.post('fault', { path: 'userdevices/devicepolicy', status: 500 });
  await update.click();
  await answerDialog(page, 'Okay');
  await expect(item.getByRole('img')).toHaveCount(0);
  expect((await platform.device(board)).version).toBe('2.4.1');
  // The double click must yield a single request. Together with the failed attempt that makes the
  // two identical bodies expected below.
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

test('a phone number is registered with a pump by text message, and removed again', async ({
  page,
  platform,
}) => {
  await openDevices(page, platform);
  await openRoomSection(page, 'Garden');
  await shown(page).locator('ui-row', { hasText: 'Garden Pump' }).click();
  await shown(page).locator('ui-row', { hasText: 'Manage SMS Access' }).click();
  // Finds the first device that has a phone number and reads its list of users. It is polled
  // because the change arrives by message, after the dialogs are answered.
  const users = async () =>
    (await platform.world()).devices.find(({ phone_number }) => phone_number)?.sms_users;
  const number = dialog(page).getByPlaceholder('Phone Number to Add');

  await button(page, 'Add User').click();
  await number.fill('12abc');
  // Invalid input leaves the dialog open, so the next fill corrects the same field without "Add
  // User" being pressed again.
  await dialog(page).getByRole('button', { name: 'Okay' }).click();
  await expect(page.locator('ion-toast')).toHaveText(/Invalid/);
  await number.fill('0987654321');
  await answerDialog(page, 'Okay');
  await answerDialog(page, 'Send SMS');
  await answerDialog(page, 'Okay');
  await expect.poll(users).toEqual(['0987654321']);

  await button(page, 'Delete User').click();
  await number.fill('0987654321');
  await answerDialog(page, 'Okay');
  await answerDialog(page, 'Send SMS');
  await answerDialog(page, 'Okay');
  await expect.poll(users).toEqual([]);
  // One message for adding and one for deleting; the rejected number sent none.
  expect(await platform.sent('phone', 'sms')).toHaveLength(2);
});
