/*
 * Drives the application in a browser to check a device's settings: changing features, configuring
 * sensors, editing, hiding outputs, checking health and deleting. The tests sign in through
 * `platform`, reach a device by way of the Settings tab, act on the page, and then compare the
 * screen with what the device holds or the cloud was sent. `platform.ask` makes a change as some
 * user outside the page, while `platform.post` injects faults and alters the phone or the devices.
 * Such faults, held answers and expected log errors have to be in place before the click that
 * meets them. Where a time limit matters, the page's clock is installed first, so that the wait
 * can be skipped.
 */
import type { Page } from '@playwright/test';
import {
  answerDialog,
  choose,
  dialog,
  expect,
  holdAnswer,
  modal,
  shown,
  tabButton,
  test,
  tile,
  title,
  toast,
} from './app.ts';
import type { Platform } from './app.ts';
import { confirmConfiguration, openRoomSection } from './device-setup.ts';

/**
 * The id of `Living Room Board`. Requests name the same device with the prefix `ud-`, and its
 * outputs with a suffix such as `-3`.
 */
const board = 'a4cf12000001';
/**
 * Ionic keeps earlier pages of a navigation stack in the DOM, so more than one back button can
 * match; the last one in document order is taken.
 */
const goBack = (page: Page) => page.locator('ion-back-button:visible').last().click();
/**
 * `hasText` matches any part of the text and ignores case, so a short label can match several
 * rows; `last()` then picks one instead of failing on the ambiguity.
 */
const row = (page: Page, label: string) => shown(page).locator('ui-row', { hasText: label }).last();

/** `room`: the heading under which the list shows the device. */
async function openDevice(page: Page, name: string, room = 'Living Room') {
  await tabButton(page, 'Settings').click();
  // The URL is read only once below, without a retry, so the navigation has to be finished first.
  await page.waitForURL(/settings/);
  // The Settings tab may come back with the device list still open, for example after `goBack`
  // from a device. There is no `Devices` row to click then.
  if (!page.url().includes('SboardListPage'))
    await shown(page).locator('ui-row').getByText('Devices', { exact: true }).click();
  await openRoomSection(page, room);
  await row(page, name).click();
  // Waiting for the title keeps the caller's next `row` call from searching the list that is being
  // left.
  await expect(title(page)).toHaveText(name);
}

/**
 * Without a `room`, `undefined` is passed on, and the default of `openDevice` applies.
 */
async function signInAndOpen(page: Page, platform: Platform, name: string, room?: string) {
  await platform.signIn(page);
  await openDevice(page, name, room);
}

/** The cloud accepts the request, but the device does not receive it. */
const loseCommand = (platform: Platform, path: string) =>
  platform.post('fault', { path, status: 200, body: { sent: true } });

test('a setting shows what the device has confirmed: early, late or never', async ({
  page,
  platform,
}) => {
  await signInAndOpen(page, platform, 'Living Room Board');
  // Installed only after sign-in, so the clock governs the timers of the dialog opened next. Time
  // still passes by itself; `fastForward` adds to it.
  await page.clock.install();
  await row(page, 'Additional Settings').click();
  const delay = modal(page).getByRole('switch', { name: 'Increase Switch Delay' });
  const light = modal(page).getByRole('switch', { name: 'Disable LED Light on device' });
  // The starting value matters: the single effective click on this switch asks for off, so a
  // failure must bring back on and a confirmation must leave it off.
  await expect(light).toBeChecked();
  const saved = toast(page, 'Your settings have been saved.');
  const notSaved = toast(page, 'Your settings were not saved. Please try again!');

  // The device confirms before the cloud answers; no second confirmation is awaited.
  const release = await holdAnswer(page, /toggle_feature/);
  await delay.click();
  await expect(saved).toBeVisible();
  // The cloud's answer is let through only after the message has appeared, which proves that the
  // message came from the device's confirmation.
  await release();
  await expect(page.locator('ion-loading')).toHaveCount(0);
  // Longer than the wait of about 20 seconds measured further down; a timer left running would now
  // report a failure.
  await page.clock.fastForward(21_000);
  await expect(delay).toBeChecked();
  await expect(notSaved).toHaveCount(0);
  expect((await platform.device(board)).features).toMatchObject({
    increased_switch_delay: { data: { isEnabled: true } },
  });

  await loseCommand(platform, 'userdevices/toggle_feature');
  // Both clicks happen before the page renders; the second must have no effect.
  await light.evaluate((first: HTMLElement) => {
    first.click();
    document.querySelector<HTMLElement>('ion-modal ion-toggle')!.click();
  });
  await expect(page.locator('ion-loading')).toHaveCount(0);
  // The other switch is locked as well while a change is pending, and it keeps its value because
  // the second click was ignored.
  await expect(delay).toBeDisabled();
  await expect(delay).toBeChecked();
  // After 19 seconds the change is still pending; another 1.5 seconds make 20.5, and by then it
  // has failed. The limit lies between the two.
  await page.clock.fastForward(19_000);
  await expect(light).toBeDisabled();
  await page.clock.fastForward(1500);
  await expect(notSaved).toBeVisible();
  // No confirmation has come, so the switch returns to the last confirmed value and can be used
  // again.
  await expect(light).toBeChecked();
  await expect(light).toBeEnabled();
  await page.clock.fastForward(3000);
  // This confirmation comes at least 23.5 seconds after the request, 3 seconds after the failure
  // was reported. It still counts: the switch goes off and the success message appears.
  await confirmConfiguration(platform, board);
  await expect(saved).toBeVisible();
  await expect(light).not.toBeChecked();

  platform.expectLog(/500/);
  await platform.post('fault', { path: 'userdevices/toggle_feature', status: 500 });
  await light.click();
  await answerDialog(page, 'Okay', 'Internal Server Error');

  // A confirmation that nobody awaits, or after the dialog has closed, shows no message.
  await page.clock.fastForward(3000);
  await confirmConfiguration(platform, board);
  // The refused click asked for on, so the switch must still show the off that the device
  // confirmed before.
  await expect(light).not.toBeChecked();
  await expect(saved).toHaveCount(0);
  await loseCommand(platform, 'userdevices/toggle_feature');
  await light.click();
  // The request must have been answered before the dialog closes, so that only the device's
  // confirmation is outstanding.
  await expect(page.locator('ion-loading')).toHaveCount(0);
  await modal(page).getByRole('button', { name: 'Close' }).click();
  await expect(page.locator('ion-modal')).toHaveCount(0);
  await page.clock.fastForward(21_000);
  await confirmConfiguration(platform, board);
  // A check for zero messages passes at once if none is there yet, so a message caused by the
  // confirmation gets half a second to appear.
  await page.clock.fastForward(500);
  await expect(notSaved).toHaveCount(0);
  await expect(saved).toHaveCount(0);
});

test('a setting that another phone has changed is updated when the phone wakes', async ({
  page,
  platform,
}) => {
  await signInAndOpen(page, platform, 'Living Room Board');
  await row(page, 'Additional Settings').click();
  const light = modal(page).getByRole('switch', { name: 'Disable LED Light' });
  // The change is derived from the current value, so the test does not depend on how the device
  // starts. If the switch is on, `disable` is sent and off is expected.
  const isOn = await light.isChecked();
  const action = isOn ? 'disable' : 'enable';
  const change = `feature=disable_led_lights&action=${action}&home_id=lake-house&_id=ud-${board}`;
  await platform.ask('asha', `userdevices/toggle_feature?${change}`, undefined, 'GET');
  // The open dialog has to pick up the new value on resume; it is neither closed nor reopened.
  await platform.post('phone', { resume: true });
  await expect(light).toBeChecked({ checked: !isOn });
});

test('a refused choice is reverted, and the operation mode needs no confirmation', async ({
  page,
  platform,
}) => {
  await signInAndOpen(page, platform, 'Bedside Light', 'Bedroom');
  await row(page, 'Additional Settings').click();
  const select = (label: string) => modal(page).locator('ion-select', { hasText: label });
  // Waits for the starting value, since the check after the refusal expects exactly this one to
  // come back.
  await expect(select('LED Color Type')).toContainText('RGBW');
  platform.expectLog(/500/);
  await platform.post('fault', { path: 'userdevices/toggle_feature', status: 500 });
  await choose(page, 'LED Color Type', 'GRB');
  await answerDialog(page, 'Okay', 'Internal Server Error');
  await expect(select('LED Color Type')).toContainText('RGBW');

  await page.clock.install();
  await loseCommand(platform, 'userdevices/toggle_feature');
  await choose(page, 'Switch Operation Mode', 'Regulator');
  await expect(page.locator('ion-loading')).toHaveCount(0);
  // The command was lost, yet the selects are not locked: a change of the operation mode does not
  // wait for the device.
  await expect(select('LED Color Type')).not.toHaveClass(/select-disabled/);
  // Passes the 20-second limit that applies to awaited settings. The mode must stay as chosen, and
  // no message may appear.
  await page.clock.fastForward(21_000);
  await expect(select('Switch Operation Mode')).toContainText('Regulator');
  await expect(page.locator('ion-toast')).toHaveCount(0);
  const sent = await platform.sent('cloud', 'toggle_feature');
  // The refused request is recorded too, so two are expected, in order: GRB went out as `action=4`
  // and Regulator as `action=2`.
  expect(sent.map(({ path }) => path)).toEqual(
    ['rgb_conf&action=4', 'rgb_switch_override&action=2'].map(
      (change) =>
        `userdevices/toggle_feature?feature=${change}&home_id=lake-house&_id=ud-a4cf12000004`,
    ),
  );
});

test('sensor slots are configured on the device, which then reports their values', async ({
  page,
  platform,
}) => {
  const hub = 'a4cf12000007';
  await signInAndOpen(page, platform, 'Kitchen Sensors', 'Kitchen');
  await page.clock.install();
  await row(page, 'Configure Sensors').click();
  await choose(page, 'Slot 2', 'Motion');
  await loseCommand(platform, 'deviceevents/config');
  await modal(page).getByRole('button', { name: 'Configure' }).click();
  await expect(modal(page)).toContainText('Configuring, Please wait');
  // The request has to be out before the clock jumps; otherwise the jump could pass before the
  // wait for the device has begun.
  await expect.poll(() => platform.sent('cloud', 'deviceevents/config')).toHaveLength(1);
  await page.clock.fastForward(20_500);
  await answerDialog(page, 'Okay', 'Sensor Configuration failed');
  // The fault covered a single request, so the same choice goes through the second time without
  // being entered again.
  await modal(page).getByRole('button', { name: 'Configure' }).click();
  await answerDialog(page, 'Okay', 'Sensor Configuration saved successfully');
  await expect(page.locator('ion-modal')).toHaveCount(0);
  const { device_config, state } = await platform.device(hub);
  // Slot 2 was set to Motion, which the device stores as `s2_on: 1` and `s2_type: 2`.
  expect(device_config).toMatchObject({ s2_on: 1, s2_type: 2 });
  // The keys are sorted because their order does not matter. `mot` has to be among the reported
  // values now that the motion sensor is configured.
  expect(Object.keys(state.sns!).sort()).toEqual(['dust', 'lux', 'mot']);

  await row(page, 'Configure Sensors').click();
  await expect(modal(page).locator('ion-select')).toHaveText([/None/, /Motion/]);
  // Another phone configures the other slot; this one closes the screen before its own
  // confirmation.
  const found = { home_id: 'lake-house', device_id: hub, config: { s1_on: 1, s1_type: 2 } };
  await platform.ask('ravi', 'deviceevents/config', found);
  // The open dialog takes over the other phone's change to slot 1, which read None a moment ago.
  await expect(modal(page).locator('ion-select')).toHaveText([/Motion/, /Motion/]);
  await choose(page, 'Slot 2', 'None');
  await loseCommand(platform, 'deviceevents/config');
  await modal(page).getByRole('button', { name: 'Configure' }).click();
  // Four requests: the lost one, its repetition, the one by `ravi`, and the one just sent.
  await expect.poll(() => platform.sent('cloud', 'deviceevents/config')).toHaveLength(4);
  // Only the changed slot may be sent. The inner `config` is compared in full, so a value for slot
  // 1 would fail here, as it could overwrite what the other phone has set.
  expect((await platform.sent('cloud', 'deviceevents/config')).at(-1)!.body).toEqual(
    expect.objectContaining({ config: { s2_on: 0 } }),
  );
  await modal(page).getByRole('button', { name: 'Close' }).click();
  await expect(page.locator('ion-modal')).toHaveCount(0);
  await page.clock.fastForward(20_500);
  // Unlike the feature switches, a sensor configuration reports its failure even after its dialog
  // has been closed.
  await answerDialog(page, 'Okay', 'Sensor Configuration failed');
  await platform.post('power', { devices: { [hub]: { broker: false } } });
  // The page may learn of the lost connection a little later, so opening the dialog is repeated
  // until it is refused.
  await expect(async () => {
    await row(page, 'Configure Sensors').click();
    await answerDialog(page, 'Okay', 'Device not Connected');
  }).toPass();
});

test('renaming and moving a device updates every screen', async ({ page, platform }) => {
  await platform.signIn(page);
  await tabButton(page, 'Devices').click();
  await tile(page, 'Study').getByRole('button', { name: /,/ }).click();
  // Leaves the Study room open on the Devices tab, so that the end of the test checks a screen
  // that was loaded before the move.
  await expect(tile(page, 'Study Lamp')).toBeVisible();
  await openDevice(page, 'Study Lamp', 'Study');
  const update = modal(page).getByRole('button', { name: 'Update Details' });
  const name = modal(page).getByRole('textbox', { name: 'Device Name' });
  const edit = () => shown(page).getByRole('button', { name: 'Edit' }).click();
  await edit();
  await name.fill('Desk Lamp');
  await update.click();
  await expect(title(page)).toHaveText('Desk Lamp');
  await expect(row(page, 'Room')).toContainText('Study');

  await edit();
  // Nothing has been edited since the form opened, so there is nothing to send.
  await expect(update).toBeDisabled();
  await name.fill('Night Lamp');
  await choose(page, 'Room', 'Bedroom');
  platform.expectLog(/500/);
  await platform.post('fault', { path: 'userdevices/userdevice', method: 'POST', status: 500 });
  await update.click();
  await answerDialog(page, 'Okay', 'Internal Server Error');
  // The form keeps its input after the error. The double click must lead to one request only,
  // which the list of bodies below verifies.
  await update.dblclick();
  await expect(toast(page, 'Device Edited!!')).toBeVisible();
  await expect(title(page)).toHaveText('Night Lamp');
  await expect(row(page, 'Room')).toContainText('Bedroom');
  // The `$` ends the pattern, which keeps longer paths such as `userdevices/userdevice/delete`
  // out.
  const sent = await platform.sent('cloud', 'userdevices/userdevice$');
  const id = 'ud-a4cf1200000b';
  // Only changed fields are sent, so the first body has no room. `Night Lamp` appears twice, once
  // refused and once accepted; a third entry would mean that the double click had sent two
  // requests.
  expect(sent.map(({ body }) => body)).toEqual([
    { id, device_name: 'Desk Lamp' },
    ...Array<object>(2).fill({ id, device_name: 'Night Lamp', room_id: 'bedroom' }),
  ]);
  await goBack(page);
  await openRoomSection(page, 'Bedroom');
  await expect(row(page, 'Night Lamp')).toBeVisible();
  await tabButton(page, 'Devices').click();
  await expect(tile(page, 'Study Lamp')).toHaveCount(0);
  await goBack(page);
  await tile(page, 'Bedroom').getByRole('button', { name: /,/ }).click();
  // The tile keeps the name `Study Lamp` although the device is now `Night Lamp`: tiles show the
  // name of the output, which renaming the device does not change.
  await expect(tile(page, 'Study Lamp')).toBeVisible();
});

test('changes by another phone are shown and kept, and a deletion closes the device’s page', async ({
  page,
  platform,
}) => {
  const dimmer = 'ud-a4cf12000002';
  await signInAndOpen(page, platform, 'Living Room Dimmer');
  const edit = () => shown(page).getByRole('button', { name: 'Edit' }).click();
  const update = modal(page).getByRole('button', { name: 'Update Details' });

  // Moving it does not revert the name that it has got meanwhile.
  await edit();
  await choose(page, 'Room', 'Study');
  // The open form was filled with the old name. Sending that along with the new room would undo
  // this change.
  await platform.ask('asha', 'userdevices/userdevice', { id: dimmer, device_name: 'Wall Dimmer' });
  await update.click();
  await expect(title(page)).toHaveText('Wall Dimmer');
  await expect(row(page, 'Room')).toContainText('Study');
  expect(await platform.device('a4cf12000002')).toMatchObject({
    device_name: 'Wall Dimmer',
    room: 'study',
  });

  // The form and page close when the cloud reports a deleted device, or on the next refresh.
  platform.expectLog(/404/);
  await edit();
  await modal(page).getByRole('textbox', { name: 'Device Name' }).fill('Desk Dimmer');
  await platform.ask('asha', 'userdevices/userdevice/delete', { id: dimmer });
  // The cloud answers this edit with 404. The application has to leave the deleted device's page
  // instead of keeping the form open.
  await update.click();
  await expect(title(page)).toHaveText('Devices');
  await expect(page.locator('ion-modal')).toHaveCount(0);
  await openDevice(page, 'Living Room Board');
  await edit();
  await expect(update).toBeVisible();
  await platform.ask('asha', 'userdevices/userdevice/delete', { id: 'ud-a4cf12000001' });
  // Nothing is sent from the form this time; the refresh on resume is what finds the device gone.
  await platform.post('phone', { resume: true });
  await expect(toast(page, 'This device is no longer in the home.')).toBeVisible();
  await expect(page.locator('ion-modal')).toHaveCount(0);
  await expect(title(page)).toHaveText('Devices');

  // The list still shows a deleted device.
  const deletedToast = toast(page, 'This device is no longer in the home.');
  // The message from the previous deletion must be gone first, or it would satisfy the next check
  // for the same text.
  await expect(deletedToast).toHaveCount(0);
  await platform.ask('asha', 'userdevices/userdevice/delete', { id: 'ud-a4cf12000009' });
  // The list has not been refreshed, so the row can still be tapped; the page that opens has to
  // close again with the message.
  await row(page, 'Living Room Blaster').click();
  await expect(deletedToast).toBeVisible();
  await expect(title(page)).toHaveText('Devices');
});

test('no text message is sent to a device that another phone has deleted', async ({
  page,
  platform,
}) => {
  // The device's pages may still request it while they close.
  platform.expectLog(/404/);
  await signInAndOpen(page, platform, 'Garden Pump', 'Garden');
  await row(page, 'Manage SMS Access').click();
  await shown(page).getByRole('button', { name: 'List Users' }).click();
  await expect(page.getByRole('alertdialog')).toContainText('Send SMS?');
  await platform.ask('ravi', 'userdevices/userdevice/delete', { id: 'ud-a4cf1200000a' });
  await platform.post('phone', { resume: true });
  await expect(toast(page, 'This device is no longer in the home.')).toBeVisible();
  // The question must go together with the page; left open, it could still be confirmed for a
  // device that no longer exists.
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
  await expect(title(page)).toHaveText('Devices');
});

test('a device’s page closes when the user changes to another home', async ({ page, platform }) => {
  await platform.signIn(page, 'ravi');
  await openDevice(page, 'Cottage Board', 'Hall');
  await row(page, 'Saved Wi-Fi Networks').click();
  // Waits until the device's page has loaded its data in the first home before the home is
  // changed.
  await expect(row(page, 'Hill Cottage')).toContainText('current');
  await tabButton(page, 'Home').click();
  await shown(page)
    .getByRole('button', { name: /Hill Cottage/ })
    .click();
  await page.getByRole('alertdialog').getByRole('radio', { name: 'Lake House' }).click();
  await answerDialog(page, 'Enter Home');
  // The button shows the new home only once the change has taken effect; the Settings tab is
  // opened after that.
  await expect(shown(page).getByRole('button', { name: /Lake House/ })).toBeVisible();
  // This tab still holds the page of `Cottage Board`, which belongs to the home just left.
  // Returning to it closes the page and shows the list of the new home.
  await tabButton(page, 'Settings').click();
  await expect(toast(page, 'Another home is in use now.')).toBeVisible();
  await expect(title(page)).toHaveText('Devices');
  await expect(row(page, 'Living Room Board')).toBeVisible();
});

test('a hidden output disappears from its room, even if that is open', async ({
  page,
  platform,
}) => {
  await platform.signIn(page);
  await tabButton(page, 'Devices').click();
  await tile(page, 'Living Room').getByRole('button', { name: /,/ }).click();
  // The room stays open on the Devices tab while its outputs are hidden from the Settings tab.
  await expect(tile(page, 'Ceiling Light')).toBeVisible();
  await openDevice(page, 'Living Room Board');
  // Another phone hides a second output.
  await platform.ask('ravi', 'userdevices/switch', { id: 'a4cf12000001-3', show_in_app: false });
  await row(page, 'Hide Switches').click();
  // One `Show` button stands for one hidden output, here the one that `ravi` has just hidden.
  await expect(modal(page).getByRole('button', { name: 'Show' })).toHaveCount(1);
  // The cloud hides it, but the answer is lost.
  platform.expectLog(/ERR_EMPTY_RESPONSE/);
  await platform.post('fault', { path: 'userdevices/switch', lost: true });
  await modal(page).getByRole('button', { name: 'Hide' }).first().click();
  await answerDialog(page, 'Hide', 'If you hide the switch');
  // Two are hidden now: the one by `ravi` and the user's own. The dialog has to find out the real
  // state, because the answer to its request did not arrive.
  await expect(modal(page).getByRole('button', { name: 'Show' })).toHaveCount(2);
  await modal(page).getByRole('button', { name: 'Close' }).click();
  await expect(page.locator('ion-modal')).toHaveCount(0);
  await tabButton(page, 'Devices').click();
  // A visible tile shows that the room has been drawn. Without this, the check for the absent tile
  // could pass on an empty page.
  await expect(tile(page, 'Fan')).toBeVisible();
  await expect(tile(page, 'Ceiling Light')).toHaveCount(0);
});

test('an empty answer does not open an empty screen', async ({ page, platform }) => {
  await signInAndOpen(page, platform, 'Living Room Board');
  // The answer is `null` up to three times, so a repeated request is covered as well.
  await platform.post('fault', { path: 'userdevices/devicehealth', body: null, times: 3 });
  await row(page, 'Device Health').click();
  await expect(toast(page, 'No connection. Please try again.')).toBeVisible();
  await expect(page.locator('ion-modal')).toHaveCount(0);
});

test('fields of a wrong type are left out, and the rest is shown', async ({ page, platform }) => {
  // Both values have the wrong shape: the network name is an object and the version a list. The
  // page must fall back to its texts for missing values.
  const device_config = { network: { ssid: 'Lake House' }, version: ['2'] };
  const path = 'userdevices/current_device_config';
  await platform.post('fault', { path, body: { device_config }, times: 9 });
  await signInAndOpen(page, platform, 'Living Room Board');
  await expect(row(page, 'Current Network')).toContainText('unable to get');
  await expect(row(page, 'Firmware Version')).toContainText('unknown');
  // `message` is valid and `signalStrength` is a list, so the first must be shown and only the
  // second left out.
  const body = { message: 'uptime of the device is 3 days', signalStrength: [-58] };
  await platform.post('fault', { path: 'userdevices/devicehealth', body });
  await row(page, 'Device Health').click();
  await expect(modal(page)).toContainText('The current uptime of the device is 3 days');
  await expect(modal(page)).toContainText('Firmware Version');
  await expect(modal(page)).not.toContainText('Signal Strength');
  await modal(page).getByRole('button', { name: 'Close' }).click();

  // The outputs are the device's real ones and only `devicesInfo` is unusable, so the room must
  // still draw its tiles.
  const switchAppliances = (await platform.device(board)).switch_appliances;
  const room = { switchAppliances, devicesInfo: null };
  await platform.post('fault', { path: 'userdevices/byroom', body: room, times: 9 });
  await tabButton(page, 'Devices').click();
  await tile(page, 'Living Room').getByRole('button', { name: /,/ }).click();
  await expect(tile(page, 'Ceiling Light')).toBeVisible();
});

test('device health tries again when the list of addresses arrives', async ({ page, platform }) => {
  platform.expectLog(/ERR_/);
  // Until then the device's address is unknown.
  await platform.post('phone', { services: [] });
  // Together with the empty `services`, this leaves the application no source for the device's
  // address.
  await platform.post('fault', { path: 'userdevices/get_ips', body: {} });
  // Installed before sign-in here, so that timers started while signing in also follow the test's
  // clock.
  await page.clock.install();
  await signInAndOpen(page, platform, 'Living Room Board');
  await page.clock.fastForward(11_000);
  // Holding this answer keeps the dialog in its intermediate state: uptime and signal strength are
  // shown already, while the rest is still loading.
  const release = await holdAnswer(page, /userdevices\/get_ips/);
  await row(page, 'Device Health').click();
  await expect(modal(page)).toContainText('The current uptime of the device is 3 days');
  await expect(row(page, 'Signal Strength')).toContainText('-58.00 dBm');
  await expect(modal(page).getByRole('status', { name: 'Loading' })).toBeVisible();
  await release();
  // The id `a4cf12000001` is displayed as an address in capitals, with a colon after every two
  // digits.
  await expect(row(page, 'Mac')).toContainText('A4:CF:12:00:00:01');
  await expect(row(page, 'Internet Connectivity')).toContainText('Connected');

  await row(page, 'Forget Network').click();
  await answerDialog(page, 'Cancel', 'Are you sure want the device to forget this network?');
  // Cancelling must leave the device alone, so no command may have reached the cloud.
  expect(await platform.sent('cloud', 'deviceevents/rpc')).toEqual([]);
  await row(page, 'Forget Network').click();
  await answerDialog(page, 'Forget Network', 'Are you sure');
  // Forgetting the network turns the device into an access point. This happens some time after the
  // dialog is answered, hence the poll.
  await expect.poll(async () => (await platform.device(board)).access_point).toBe(true);
  await modal(page).getByRole('button', { name: 'Close' }).click();
  await expect(page.locator('ion-modal')).toHaveCount(0);

  await platform.post('power', { devices: { [board]: { lan: false } } });
  await row(page, 'Device Health').click();
  await expect(modal(page)).toContainText('Could not connect to the device in LAN');
});

test('each device type offers its own actions', async ({ page, platform }) => {
  await platform.post('phone', { platform: 'android' });
  await platform.signIn(page);
  const commonActions = ['Device warranty', 'Device Health', 'Configure Device'];
  const cases: [name: string, room: string, offered: string[]][] = [
    [
      'Kitchen Sensors',
      'Kitchen',
      [...commonActions, 'Configure Sensors', 'Saved Wi-Fi Networks', 'Additional Settings'],
    ],
    [
      'Garden Pump',
      'Garden',
      [
        ...commonActions,
        'Saved Wi-Fi Networks',
        'Manage SMS Access',
        'Additional Settings',
        'Hide Switches',
      ],
    ],
    ['Garden Camera', 'Garden', ['Device warranty', 'Saved Wi-Fi Networks']],
    ['Back Door', 'Other', ['Device warranty', 'Additional Settings']],
    ['Lock Gateway', 'Other', ['Device warranty', 'Saved Wi-Fi Networks', 'Additional Settings']],
  ];
  for (const [name, room, actions] of cases) {
    await openDevice(page, name, room);
    const labels = shown(page).locator('ion-list').nth(1).locator('.label');
    // A list of texts has to match in number and order, so an action that is offered wrongly fails
    // the test just like a missing one.
    await expect(labels).toHaveText(actions);
    if (name === 'Garden Camera') {
      await expect(row(page, 'IP Address')).toContainText('192.168.4.33');
      await expect(row(page, 'Power Source')).toContainText('Battery');
    }
    // Returns to the device list, from where the next `openDevice` continues without going through
    // the `Devices` row.
    await goBack(page);
  }
  await openDevice(page, 'Water Heater', 'Other');
  // The device stays reachable on the LAN when the user only looks at its setup.
  const addresses = () =>
    page.evaluate(() => JSON.parse(localStorage.getItem('wubo_domainMap') ?? '{}') as object);
  const known = await addresses();
  // Without an entry, the later comparison would hold for two empty maps and prove nothing.
  expect(Object.keys(known)).not.toHaveLength(0);
  await row(page, 'Configure Device').click();
  await expect(modal(page).locator('ion-title')).toHaveText('1. Connect to Device WiFi');
  await modal(page).getByRole('button', { name: 'Back' }).click();
  await expect(page.locator('ion-modal')).toHaveCount(0);
  await expect.poll(addresses).toEqual(known);
  await row(page, 'Additional Settings').click();
  await answerDialog(page, 'Okay', 'This device has no additional features');
});

test('a video doorbell is configured through its vendor, and shows the confirmed values', async ({
  page,
  platform,
}) => {
  await platform.post('phone', { platform: 'android' });
  // The application has no settings of its own for this newer type.
  await page.route(/userdevices\/mydevices/, async (route) => {
    const response = await route.fetch();
    const body = (await response.text()).replaceAll('"SMART_CAM"', '"VIDEO_BELL"');
    // Passing `response` keeps the status and headers of the real answer; only the device type in
    // the body is replaced.
    await route.fulfill({ response, body });
  });
  await signInAndOpen(page, platform, 'Garden Camera', 'Garden');
  await expect(row(page, 'Power Source')).toBeVisible();
  const openFeatures = async () => {
    await row(page, 'Additional Settings').click();
    // The switches are loaded when the dialog opens, so their number is awaited before one of them
    // is used.
    await expect(modal(page).getByRole('switch')).toHaveCount(3);
  };
  await openFeatures();
  const flip = modal(page).getByRole('switch', { name: 'Flip Screen' });
  await flip.click();
  await choose(page, 'PIR switch', 'Medium Sensitivity');
  const config = async () => (await platform.device('a4cf12000016')).device_config;
  // The flipped screen and the medium sensitivity must reach the device's stored configuration as
  // `true` under 103 and `'2'` under 152.
  await expect.poll(config).toMatchObject({ 103: true, 152: '2' });
  await modal(page).getByRole('button', { name: 'Close' }).click();
  // The dialog is opened afresh, so the values checked next are not just what the user left in the
  // controls.
  await openFeatures();
  await expect(flip).toBeChecked();
  await expect(modal(page).locator('ion-select').last()).toContainText('Medium Sensitivity');

  // Somebody has removed it from the vendor's account.
  await platform.post('reset');
  await platform.ask('asha', 'userdevices/userdevice/delete', { id: 'ud-a4cf12000016' });
  await flip.click();
  await answerDialog(page, 'Okay', 'The platform does not know this device');
  // The click asked for off and was refused, so the switch goes back to on.
  await expect(flip).toBeChecked();
});

test('before a device is deleted, the number of triggers that watch it is told if it is known in time', async ({
  page,
  platform,
}) => {
  await signInAndOpen(page, platform, 'Kitchen Sensors', 'Kitchen');
  await row(page, 'Delete Device').click();
  await answerDialog(page, 'Cancel', 'Triggers that watch this device: 1');
  // It is loaded when the page is entered.
  await platform.post('fault', { path: 'workflows', delayMs: 60_000 });
  // Leaving and entering the page again makes it request the triggers anew, and this time the
  // answer is delayed.
  await goBack(page);
  await row(page, 'Kitchen Sensors').click();
  await row(page, 'Delete Device').click();
  await expect(page.locator('ion-loading')).toBeVisible();
  // The question appears long before the delayed answer could arrive: a slow count is left out and
  // does not block the deletion.
  await expect(dialog(page)).toContainText('this deletes all device details');
  await expect(dialog(page)).not.toContainText('Triggers');
});

test('a deleted device disappears from all screens', async ({ page, platform }) => {
  await platform.signIn(page);
  // A locator is evaluated at each use, so the same one serves for the check after the deletion,
  // when the Home tab is open again.
  const shortcut = shown(page).getByRole('button', { name: /^Ceiling Light/ });
  await expect(shortcut).toBeVisible();
  await tabButton(page, 'Devices').click();
  await tile(page, 'Living Room').getByRole('button', { name: /,/ }).click();
  await expect(tile(page, 'Ceiling Light')).toBeVisible();
  await openDevice(page, 'Living Room Board');
  await row(page, 'Delete Device').click();
  await answerDialog(page, 'Cancel', 'this deletes all device details');
  await row(page, 'Delete Device').click();
  await answerDialog(page, 'Delete', 'this deletes all device details');
  await expect(toast(page, 'Deleted Successfully!')).toBeVisible();
  await expect(title(page)).toHaveText('Devices');
  await openRoomSection(page, 'Living Room');
  await expect(row(page, 'Living Room Dimmer')).toBeVisible();
  await expect(row(page, 'Living Room Board')).toHaveCount(0);
  await tabButton(page, 'Devices').click();
  await expect(tile(page, 'Floor Lamp')).toBeVisible();
  await expect(tile(page, 'Ceiling Light')).toHaveCount(0);
  await tabButton(page, 'Home').click();
  // Proves that the Home page is drawn before the absence of the shortcut is checked.
  await expect(shown(page).getByRole('button', { name: /Movie Night/ })).toBeVisible();
  await expect(shortcut).toHaveCount(0);
  expect((await platform.device(board)).home).toBe('');

  // Another phone has deleted it first.
  await tabButton(page, 'Settings').click();
  await row(page, 'Living Room Dimmer').click();
  // Otherwise the page might notice the deletion before the tap.
  await page.waitForLoadState('networkidle');
  await platform.ask('asha', 'userdevices/userdevice/delete', { id: 'ud-a4cf12000002' });
  platform.expectLog(/404/);
  // The cloud answers with 404 because the device is gone already. For the user that is the wanted
  // result, so the page closes as after a normal deletion.
  await row(page, 'Delete Device').click();
  await answerDialog(page, 'Delete', 'this deletes all device details');
  await expect(title(page)).toHaveText('Devices');
  await expect(row(page, 'Living Room Dimmer')).toHaveCount(0);
});

test('a device is deleted only after its schedules', async ({ page, platform }) => {
  const schedules = async () => (await platform.world()).schedules.map(({ _id }) => _id);
  expect(await schedules()).toEqual(['porch-at-dusk']);
  platform.expectLog(/500/);
  await platform.post('fault', { path: 'schedules/delete', status: 500 });
  await signInAndOpen(page, platform, 'Porch Light', 'Garden');
  await row(page, 'Delete Device').click();
  await answerDialog(page, 'Delete', 'this deletes all device details');
  await answerDialog(page, 'Okay', 'Internal Server Error');
  // The schedules come first: while they cannot be deleted, no deletion of the device may be sent,
  // or a schedule could be left without its device.
  expect(await platform.sent('cloud', 'userdevice/delete')).toEqual([]);
  await row(page, 'Delete Device').click();
  await answerDialog(page, 'Delete', 'this deletes all device details');
  await expect(title(page)).toHaveText('Devices');
  // The second attempt meets no fault, so the schedule and then the device are removed.
  expect(await schedules()).toEqual([]);
});

test('third-party devices are first removed from their vendor, and failures are explained', async ({
  page,
  platform,
}) => {
  await platform.post('phone', { platform: 'android' });
  await platform.signIn(page);
  const remove = async (name: string, room = 'Other') => {
    // A cancelled or failed deletion leaves the device's page open, while a successful one ends on
    // the list; the page is opened only in the second case.
    if ((await title(page).textContent()) !== name) await openDevice(page, name, room);
    await row(page, 'Delete Device').click();
    await answerDialog(page, 'Delete', 'Are You Sure?');
  };
  const deletions = async () =>
    (await platform.sent('cloud', 'userdevice/delete')).map(({ body }) => body);
  const lock = { id: 'ud-a4cf12000014', lockId: 'a4cf12000014' };

  // With an empty answer the application lacks the lock's data, so it warns about the codes before
  // going on.
  await platform.post('fault', { path: 'userdevices/lock/tp1', body: {} });
  await remove('Back Door');
  await answerDialog(page, 'Cancel', 'Its codes stay valid until it is reset at the door.');
  await platform.post('phone', { bluetooth: false });
  await remove('Back Door');
  // Refusing to enable Bluetooth ends the attempt after two hints.
  await answerDialog(page, 'Cancel', 'Bluetooth is disabled, enable?');
  await answerDialog(page, 'Okay', 'Please turn on bluetooth');
  await answerDialog(page, 'Okay', 'Please go to Settings and Enable Bluetooth');
  // None of the abandoned attempts may have deleted the lock in the cloud.
  expect(await deletions()).toEqual([]);
  platform.expectLog(/500/);
  await platform.post('fault', { path: 'userdevices/userdevice/delete', status: 500 });
  await remove('Back Door');
  // Bluetooth is enabled now, so the reset of the lock succeeds and only the cloud's deletion
  // fails.
  await answerDialog(page, 'Enable', 'Bluetooth is disabled, enable?');
  await answerDialog(page, 'Okay', 'Internal Server Error');
  // The lock has been reset and cannot be reset again, not even after a restart.
  await page.goto(`${platform.url}/app/home`);
  await remove('Back Door');
  await expect(title(page)).toHaveText('Devices');
  // Two equal requests: the one answered with 500 and the repetition after the restart. The lock's
  // reset was remembered, so no further question came up.
  expect(await deletions()).toEqual([lock, lock]);

  await remove('Lock Gateway');
  await expect(title(page)).toHaveText('Devices');
  await remove('Garden Camera', 'Garden');
  await expect(title(page)).toHaveText('Devices');
  // The first two entries belong to the lock. A gateway is sent with its `gatewayId`, the camera
  // with its `id` alone.
  expect((await deletions()).slice(2)).toEqual([
    { id: 'ud-a4cf12000015', gatewayId: 'a4cf12000015' },
    { id: 'ud-a4cf12000016' },
  ]);
  // Other calls to the camera's vendor are recorded here as well; only those that remove something
  // count, and there must be exactly one.
  const removed = (await platform.sent('phone', 'camera-platform')).filter(({ remove }) => remove);
  expect(removed).toMatchObject([{ remove: 'camera-garden' }]);
});

test('a lock that cannot be reset is deleted only after a second question', async ({
  page,
  platform,
}) => {
  const lock = 'a4cf12000014';
  await platform.post('power', { devices: { [lock]: { lock_trouble: 'refuses' } } });
  await signInAndOpen(page, platform, 'Back Door', 'Other');
  const remove = async (reason: string) => {
    await row(page, 'Delete Device').click();
    await answerDialog(page, 'Delete', 'Are You Sure?');
    // The flag `s` lets `.` match line breaks too, since the question and the reason may stand on
    // separate lines.
    await answerDialog(page, 'Delete', new RegExp(`Delete it anyway.*${reason}`, 's'));
  };
  // If the cloud fails, the lock is not taken for reset.
  platform.expectLog(/500/);
  await platform.post('fault', { path: 'userdevices/userdevice/delete', status: 500 });
  await remove('The phone could not reset the lock.');
  await answerDialog(page, 'Okay', 'Internal Server Error');
  await platform.post('power', { devices: { [lock]: { lock_trouble: '0x2' } } });
  // The second question comes again, so the failed attempt was not remembered as a reset; its
  // reason follows the lock's new trouble.
  await remove('The lock no longer accepts the phones of this home.');
  await expect(title(page)).toHaveText('Devices');
  // The first request is the one the cloud refused, so it is skipped and the second is examined.
  const [, deletion] = await platform.sent('cloud', 'userdevice/delete');
  expect(deletion!.body).toEqual({ id: `ud-${lock}`, lockId: lock });
});
