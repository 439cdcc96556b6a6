import { expect, holdAnswer, shown, test, toast, dismissLoader } from './app.ts';
import { tapInDialog, choose, dialog, openDevices, press, step, switchOn, title } from './setup.ts';
import type { Page } from '@playwright/test';

async function type(page: Page, id: string, pin: string) {
  await press(page, 'Enter Device ID and PIN');
  await dialog(page).getByPlaceholder('Device ID').fill(id);
  await dialog(page).getByPlaceholder('Device PIN').fill(pin);
  await tapInDialog(page, 'Ok');
}

test('a device is added by its typed id, stands in its room and on the dashboard, and can be switched', async ({
  page,
  platform,
}) => {
  await openDevices(page, platform);
  await choose(page, 'Pump Controller');
  await type(page, 'a4cf12000106', '2468');
  await expect(title(page)).toHaveText('3. Name Your Device');

  const create = step(page).getByRole('button', { name: 'Create Device' });
  await step(page).getByRole('textbox').fill('Well Pump');
  await expect(create).toBeDisabled();
  await step(page).getByText('Assign to Room', { exact: true }).click();
  await page.locator('ion-action-sheet').getByText('Add a new room').click();
  await dialog(page).getByPlaceholder('Room name').fill('Pump House 1');
  await tapInDialog(page, 'Add');
  await expect(toast(page, 'Room Name CAN NOT contain numbers')).toBeVisible();
  await dialog(page).getByPlaceholder('Room name').fill('Pump House');
  await tapInDialog(page, 'Add');
  await expect(step(page).locator('ui-row')).toContainText('Pump House');
  await create.dblclick();

  await expect(dialog(page)).toContainText('Your device is added the home');
  await tapInDialog(page, 'Okay');
  await expect(page.locator('ion-modal')).toHaveCount(0);
  await expect(shown(page).locator('ui-row', { hasText: 'Well Pump' })).toContainText('Pump House');
  const sent = await platform.sent('cloud', 'userdevices/new$');
  const { rooms } = await platform.world();
  expect(sent.map(({ body }) => body)).toEqual([
    {
      device: 'a4cf12000106',
      room: rooms.find(({ name }) => name === 'Pump House')!._id,
      home: 'lake-house',
      device_type: 'WUBO_MOTOR',
      name: 'Well Pump',
      s_type: 'ir',
      wubo_device_id: '',
      device_pin: '2468',
    },
  ]);

  await switchOn(page, platform, 'a4cf12000106', 'Pump House', 'ON');
});

test('what the cloud refuses goes no further, and can be corrected', async ({ page, platform }) => {
  await openDevices(page, platform);
  await choose(page, 'Motor Controller');
  await type(page, 'a4cf12000104', '1111');
  await expect(toast(page, 'Wrong PIN')).toBeVisible();
  await press(page, 'Scan QR Code');
  await platform.post('phone', { scan: 'nobody__8765' });
  await expect(toast(page, 'This device is not registered with us')).toBeVisible();
  await expect(step(page).getByRole('button', { name: 'Next' })).toBeDisabled();

  await press(page, 'Scan QR Code');
  await platform.post('phone', { scan: 'a4cf12000104__8765__2024' });
  await expect(step(page)).toContainText('a4cf12000104');
  await press(page, 'Next');
  await step(page).getByText('Assign to Room (optional)').click();
  await page.locator('ion-action-sheet').getByText('Garden').click();
  await step(page).getByRole('textbox').fill('Well Pump');
  platform.expectLog(/500/);
  await platform.post('fault', { path: 'userdevices/new', status: 500 });
  await press(page, 'Create Device');
  await tapInDialog(page, 'Okay');
  await press(page, 'Create Device');
  await expect(dialog(page)).toContainText('Your device is added the home');
});

test('a room that somebody has deleted meanwhile gives way to another', async ({
  page,
  platform,
}) => {
  await openDevices(page, platform);
  await choose(page, 'Pump Controller');
  await type(page, 'a4cf12000106', '2468');
  await step(page).getByRole('textbox').fill('Well Pump');
  const room = step(page).locator('ui-row');
  const rooms = page.locator('ion-action-sheet');
  await room.click();
  await rooms.getByText('Garden', { exact: true }).click();
  await platform.ask('asha', 'rooms/myroom/delete', { room: 'garden' });
  platform.expectLog(/40\d/);
  await press(page, 'Create Device');
  await tapInDialog(page, 'Okay');
  await expect(room).not.toContainText('Garden');
  await room.click();
  await expect(rooms.getByText('Study', { exact: true })).toBeVisible();
  await expect(rooms.getByText('Garden', { exact: true })).toHaveCount(0);
});

test('a device of another home, or of this one, is taken only when the user agrees', async ({
  page,
  platform,
}) => {
  const pump = async () =>
    (await platform.world()).devices.find(({ wd_id }) => wd_id === 'a4cf1200000a')!;
  // Ravi also belongs to the home in which the pump stands.
  await openDevices(page, platform, 'ravi');
  await choose(page, 'Motor Controller');
  await type(page, 'a4cf1200000a', '4321');
  await step(page).getByRole('textbox').fill('My Pump');
  await press(page, 'Create Device');
  await expect(dialog(page)).toContainText('will be deleted in its previous home');
  await tapInDialog(page, 'Cancel');
  expect((await pump()).home).toBe('lake-house');
  await press(page, 'Create Device');
  await tapInDialog(page, 'Replace');
  await expect(dialog(page)).toContainText('Your device is added the home');
  await tapInDialog(page, 'Okay');
  expect((await pump()).home).toBe('hill-cottage');

  await choose(page, 'Motor Controller');
  await type(page, 'a4cf1200000a', '4321');
  await step(page).getByRole('textbox').fill('Another Pump');
  await press(page, 'Create Device');
  await expect(dialog(page)).toContainText('in this home with the name My Pump');
  await tapInDialog(page, 'Cancel');
  expect((await pump()).device_name).toBe('My Pump');
  expect(await platform.sent('cloud', 'updatecs')).toEqual([]);
  await expect(title(page)).toHaveText('3. Name Your Device');
});

test('a Bluetooth device goes no further without the word that makes it tell its secret', async ({
  page,
  platform,
}) => {
  await openDevices(page, platform);
  await choose(page, 'Door Lock 2');
  // It has no Wi-Fi of its own by which it could be found.
  await expect(step(page).getByRole('button', { name: 'Skip' })).toHaveCount(0);
  platform.expectLog(/500/);
  await platform.post('fault', { path: 'userdevices/exists', status: 500 });
  await press(page, 'Enter Device ID Manually');
  await dialog(page).getByPlaceholder('Device ID').fill('a4cf12000103');
  await tapInDialog(page, 'Ok');
  await expect(toast(page, 'Some error occured please try again - E104')).toBeVisible();
  await tapInDialog(page, 'Okay');
  await expect(step(page).getByRole('button', { name: 'Next' })).toBeDisabled();
});

test('a setup is left in the middle, with the phone as well, and begun anew', async ({
  page,
  platform,
}) => {
  await openDevices(page, platform);
  await shown(page).getByRole('button', { name: 'Add Device' }).click();
  await press(page, 'Curtain');
  await press(page, 'Next');
  await expect(title(page)).toHaveText('2. Configuration Mode');
  // It shows nothing when it has been reset, and can be added all the same.
  await press(page, 'Next');
  await expect(step(page).getByRole('button', { name: 'Yes' })).toBeVisible();
  await press(page, 'Back');
  await press(page, 'Two Lamps');
  // Ionic shows a frame later what a tap has done: too late for "uncheck".
  const dimmer = step(page).getByRole('checkbox').first();
  await dimmer.click();
  await expect(dimmer).not.toBeChecked();
  await press(page, 'Next');
  await expect(step(page)).toContainText('OFF -> ON x 5 times');
  await press(page, 'Goto Standard Mode');
  await expect(title(page)).toHaveText('3. Register Device');
  // The phone's back key.
  await page.keyboard.press('Escape');
  await expect(title(page)).toHaveText('2. Configuration Mode');

  await press(page, 'Cancel');
  await expect(dialog(page)).toContainText('Do you want to exit new device setup?');
  await tapInDialog(page, 'Continue');
  await expect(page.locator('ion-alert')).toHaveCount(0);
  await expect(title(page)).toHaveText('2. Configuration Mode');
  await press(page, 'Cancel');
  await tapInDialog(page, 'Exit');
  await expect(page.locator('ion-modal')).toHaveCount(0);

  // What the cloud still had to say leads nobody back into it.
  await choose(page, 'Motor Controller');
  const release = await holdAnswer(page, /userdevices\/exists/);
  await type(page, 'a4cf12000104', '8765');
  await dismissLoader(page);
  await expect(page.locator('ion-loading')).toHaveCount(0);
  await press(page, 'Cancel');
  await tapInDialog(page, 'Exit');
  await expect(page.locator('ion-modal')).toHaveCount(0);
  await release();
  await choose(page, 'Motor Controller');
});

test('the catalogue is searched and filtered, and read again when it could not be', async ({
  page,
  platform,
}) => {
  const tiles = () => step(page).locator('.types > button');
  await openDevices(page, platform);
  platform.expectLog(/500/);
  await platform.post('fault', { path: 'wubodevicetype', status: 500 });
  await shown(page).getByRole('button', { name: 'Add Device' }).click();
  await tapInDialog(page, 'Okay');
  await step(page).getByText('This could not be loaded').click();
  await expect(tiles().first()).toHaveText('Infrared Blaster');
  // With a SIM and without.
  await press(page, "MCB'S");
  await expect(tiles()).toHaveText(['Breaker with SIM', 'Breaker']);
  const search = step(page).getByRole('textbox', { disabled: false });
  await search.fill('CAM');
  await expect(tiles()).toHaveText(['Camera', 'CCTV Camera']);
  await search.fill('');
  await expect(tiles()).toHaveCount(58);
});
