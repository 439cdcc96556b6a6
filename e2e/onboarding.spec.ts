/*
 * Drives the setup of new devices in its modal: choose a type, identify the device by typed or
 * scanned id and PIN, name it, and create it. `openDevices` comes first because it prepares the
 * signed-in page, then `selectDeviceType` opens the modal, and each test leaves the plain path at
 * another step. The refusals come from the platform's own data, from injected faults or from
 * changes made by another user meanwhile. The outcome is compared with the platform's requests and
 * world.
 */
import {
  answerDialog,
  dialog,
  dismissLoader,
  expect,
  holdAnswer,
  modal,
  modalTitle,
  shown,
  tapInModal,
  test,
  toast,
} from './app.ts';
import { selectDeviceType, openDevices, switchOn } from './device-setup.ts';
import type { Page } from '@playwright/test';

/**
 * Expects the modal at the step that identifies the device. It does not wait for the cloud's
 * verdict, so the caller must check either the next step or the error.
 */
async function enterIdAndPin(page: Page, id: string, pin: string) {
  await tapInModal(page, 'Enter Device ID and PIN');
  await dialog(page).getByPlaceholder('Device ID').fill(id);
  await dialog(page).getByPlaceholder('Device PIN').fill(pin);
  await answerDialog(page, 'Ok');
}

test('a device is added by its id, and appears in its room and on the dashboard', async ({
  page,
  platform,
}) => {
  await openDevices(page, platform);
  await selectDeviceType(page, 'Pump Controller');
  await enterIdAndPin(page, 'a4cf12000106', '2468');
  await expect(modalTitle(page)).toHaveText('3. Name Your Device');

  const create = modal(page).getByRole('button', { name: 'Create Device' });
  await modal(page).getByRole('textbox').fill('Well Pump');
  // The name alone is not enough: a pump controller needs a room. For the motor controller in the
  // next test the room is optional.
  await expect(create).toBeDisabled();
  await modal(page).getByText('Assign to Room', { exact: true }).click();
  await page.locator('ion-action-sheet').getByText('Add a new room').click();
  await dialog(page).getByPlaceholder('Room name').fill('Pump House 1');
  await dialog(page).getByRole('button', { name: 'Add' }).click();
  // The prompt stays open after the refusal, so the name can be corrected in place.
  await expect(toast(page, 'Room Name CAN NOT contain numbers')).toBeVisible();
  await dialog(page).getByPlaceholder('Room name').fill('Pump House');
  await answerDialog(page, 'Add');
  await expect(modal(page).locator('ui-row')).toContainText(['Pump House']);
  // The double tap must create one device; the comparison of all the bodies below would show a
  // second request.
  await create.dblclick();

  await expect(dialog(page)).toContainText('Your device is added the home');
  await answerDialog(page, 'Okay');
  await expect(page.locator('ion-modal')).toHaveCount(0);
  await expect(shown(page).locator('ui-row', { hasText: 'Well Pump' })).toContainText('Pump House');
  const sent = await platform.sent('cloud', 'userdevices/new$');
  const { rooms } = await platform.world();
  // The cloud chose the id of the new room, so it is looked up by name. The id and PIN are the
  // typed ones.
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

  // Proves that the new device can be operated at once, not just listed.
  await switchOn(page, platform, 'a4cf12000106', 'Pump House', 'ON');
});

test('a device that the cloud refuses can be corrected', async ({ page, platform }) => {
  await openDevices(page, platform);
  await selectDeviceType(page, 'Motor Controller');
  await enterIdAndPin(page, 'a4cf12000104', '1111');
  await expect(toast(page, 'Wrong PIN')).toBeVisible();
  await tapInModal(page, 'Scan QR Code');
  // The tap before opens the scanner and this supplies what it reads, so the order matters.
  await platform.post('phone', { scan: 'nobody__8765' });
  await expect(toast(page, 'This device is not registered with us')).toBeVisible();
  // Neither the wrong PIN nor the unknown code may leave a device selected.
  await expect(modal(page).getByRole('button', { name: 'Next' })).toBeDisabled();

  await tapInModal(page, 'Scan QR Code');
  // The parts are separated by two underscores: `a4cf12000104` is the id and `8765` the PIN. A
  // third part must not disturb the reading.
  await platform.post('phone', { scan: 'a4cf12000104__8765__2024' });
  await expect(modal(page)).toContainText('a4cf12000104');
  await tapInModal(page, 'Next');
  await modal(page).getByText('Assign to Room (optional)').click();
  await page.locator('ion-action-sheet').getByText('Garden').click();
  await modal(page).getByRole('textbox').fill('Well Pump');
  platform.expectLog(/500/);
  // One request fails. The second tap on "Create Device" works without filling in anything again,
  // so the form has to keep its input.
  await platform.post('fault', { path: 'userdevices/new', status: 500 });
  await tapInModal(page, 'Create Device');
  await answerDialog(page, 'Okay');
  await tapInModal(page, 'Create Device');
  await expect(dialog(page)).toContainText('Your device is added the home');
});

test('a room that was deleted meanwhile has to be replaced', async ({ page, platform }) => {
  await openDevices(page, platform);
  await selectDeviceType(page, 'Pump Controller');
  await enterIdAndPin(page, 'a4cf12000106', '2468');
  await modal(page).getByRole('textbox').fill('Well Pump');
  const room = modal(page).locator('ui-row');
  const rooms = page.locator('ion-action-sheet');
  await room.click();
  await rooms.getByText('Garden', { exact: true }).click();
  // The deletion goes past the page, which still offers and has selected the garden.
  await platform.ask('asha', 'rooms/myroom/delete', { room: 'garden' });
  // Any status from 400 to 409 will do.
  platform.expectLog(/40\d/);
  await tapInModal(page, 'Create Device');
  await answerDialog(page, 'Okay');
  // The refusal has to clear the choice and load the rooms again. Waiting for "Study" first makes
  // sure that the list is open before the absence of "Garden" is checked.
  await expect(room).not.toContainText('Garden');
  await room.click();
  await expect(rooms.getByText('Study', { exact: true })).toBeVisible();
  await expect(rooms.getByText('Garden', { exact: true })).toHaveCount(0);
});

test('a device that already belongs to a home is moved only after confirmation', async ({
  page,
  platform,
}) => {
  // Reads the world anew on each call, so the same expression shows the state before and after a
  // step.
  const pump = async () =>
    (await platform.world()).devices.find(({ wd_id }) => wd_id === 'a4cf1200000a')!;
  // Ravi is also a member of the home that has the pump.
  await openDevices(page, platform, 'ravi');
  await selectDeviceType(page, 'Motor Controller');
  await enterIdAndPin(page, 'a4cf1200000a', '4321');
  await modal(page).getByRole('textbox').fill('My Pump');
  await tapInModal(page, 'Create Device');
  await expect(dialog(page)).toContainText('will be deleted in its previous home');
  await answerDialog(page, 'Cancel');
  // Asking alone must not move anything: after "Cancel" the pump is still in its old home, and the
  // setup stays open for another try.
  expect((await pump()).home).toBe('lake-house');
  await tapInModal(page, 'Create Device');
  await answerDialog(page, 'Replace');
  await expect(dialog(page)).toContainText('Your device is added the home');
  await answerDialog(page, 'Okay');
  expect((await pump()).home).toBe('hill-cottage');

  await selectDeviceType(page, 'Motor Controller');
  await enterIdAndPin(page, 'a4cf1200000a', '4321');
  await modal(page).getByRole('textbox').fill('Another Pump');
  await tapInModal(page, 'Create Device');
  // The device is now in the current home already, so the question is about its name and not about
  // a move.
  await expect(dialog(page)).toContainText('in this home with the name My Pump');
  await expect(dialog(page)).toContainText("With 'Cancel' the device keeps its names");
  await answerDialog(page, 'Cancel');
  expect((await pump()).device_name).toBe('My Pump');
  // Cancelling must also keep the names of its switches, so no request to change them may have
  // been sent.
  expect(await platform.sent('cloud', 'updatecs')).toEqual([]);
  await expect(modalTitle(page)).toHaveText('3. Name Your Device');
});

test('a Bluetooth device cannot be set up without the cloud’s answer', async ({
  page,
  platform,
}) => {
  await openDevices(page, platform);
  await selectDeviceType(page, 'Door Lock 2');
  // It has no Wi-Fi of its own to search for.
  await expect(modal(page).getByRole('button', { name: 'Skip' })).toHaveCount(0);
  platform.expectLog(/500/);
  // Without this answer the application cannot tell whether the device is known, so the setup must
  // not go on.
  await platform.post('fault', { path: 'userdevices/exists', status: 500 });
  await tapInModal(page, 'Enter Device ID Manually');
  await dialog(page).getByPlaceholder('Device ID').fill('a4cf12000103');
  await answerDialog(page, 'Ok');
  // The failure is reported twice, by this toast and by a dialog that has to be closed.
  await expect(toast(page, 'Some error occured please try again - E104')).toBeVisible();
  await answerDialog(page, 'Okay');
  await expect(modal(page).getByRole('button', { name: 'Next' })).toBeDisabled();
});

test('a setup can be left at any step, also with the back button, and restarted', async ({
  page,
  platform,
}) => {
  await openDevices(page, platform);
  await shown(page).getByRole('button', { name: 'Add Device' }).click();
  await tapInModal(page, 'Curtain');
  await tapInModal(page, 'Next');
  await expect(modalTitle(page)).toHaveText('2. Configuration Mode');
  // This type has no light that shows the reset, and can be added all the same.
  await tapInModal(page, 'Next');
  await expect(modal(page).getByRole('button', { name: 'Yes' })).toBeVisible();
  await tapInModal(page, 'Back');
  await tapInModal(page, 'Two Lamps');
  // Ionic updates the state a frame after the tap, too late for `uncheck`.
  const dimmer = modal(page).getByRole('checkbox').first();
  // Leaves the setting in the other state, so that the instructions on the next step are the ones
  // for it.
  await dimmer.click();
  await expect(dimmer).not.toBeChecked();
  await tapInModal(page, 'Next');
  await expect(modal(page)).toContainText('OFF -> ON x 5 times');
  await tapInModal(page, 'Goto Standard Mode');
  await expect(modalTitle(page)).toHaveText('3. Register Device');
  // The phone's back button.
  await page.keyboard.press('Escape');
  await expect(modalTitle(page)).toHaveText('2. Configuration Mode');

  await tapInModal(page, 'Cancel');
  await expect(dialog(page)).toContainText('Do you want to exit new device setup?');
  await answerDialog(page, 'Continue');
  // The alert must be gone before the next tap, or it would still cover the modal.
  await expect(page.locator('ion-alert')).toHaveCount(0);
  await expect(modalTitle(page)).toHaveText('2. Configuration Mode');
  await tapInModal(page, 'Cancel');
  await answerDialog(page, 'Exit');
  await expect(page.locator('ion-modal')).toHaveCount(0);

  // The pending answer must not reopen the setup.
  await selectDeviceType(page, 'Motor Controller');
  // Has to be in place before the PIN is entered, because that sends the request.
  const release = await holdAnswer(page, /userdevices\/exists/);
  await enterIdAndPin(page, 'a4cf12000104', '8765');
  // Closing the loader gives access to "Cancel" while the answer is still held back.
  await dismissLoader(page);
  await expect(page.locator('ion-loading')).toHaveCount(0);
  await tapInModal(page, 'Cancel');
  await answerDialog(page, 'Exit');
  await expect(page.locator('ion-modal')).toHaveCount(0);
  await release();
  // Only works from the plain list of devices, so it would fail if the late answer had opened
  // something.
  await selectDeviceType(page, 'Motor Controller');
});

test('device types are searched and filtered, and loaded again after a failure', async ({
  page,
  platform,
}) => {
  // A function, so that each check searches the modal as it is at that moment.
  const tiles = () => modal(page).locator('.types > button');
  await openDevices(page, platform);
  platform.expectLog(/500/);
  await platform.post('fault', { path: 'wubodevicetype', status: 500 });
  await shown(page).getByRole('button', { name: 'Add Device' }).click();
  await answerDialog(page, 'Okay');
  // The failed list offers this text in place of the types; tapping it loads them again.
  await modal(page).getByText('This could not be loaded').click();
  await expect(tiles().first()).toHaveText('Infrared Blaster');
  // With and without SIM.
  await tapInModal(page, "MCB'S");
  await expect(tiles()).toHaveText(['Breaker with SIM', 'Breaker']);
  // Leaves out disabled text boxes, so that a single one is left to fill.
  const search = modal(page).getByRole('textbox', { disabled: false });
  await search.fill('CAM');
  // The search ignores case, finds parts of names ("CAM" in "CCTV Camera") and goes beyond the
  // category chosen before, which held only breakers.
  await expect(tiles()).toHaveText(['Camera', 'CCTV Camera']);
  await search.fill('');
  // Emptying the field brings back all the types, not just the two of that category.
  await expect(tiles()).toHaveCount(58);
});
