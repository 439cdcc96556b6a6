/*
 * Drives the setup of new devices through the application's modal, over a Wi-Fi broadcast, over
 * Bluetooth and with a QR code for cameras, against a simulated platform that is started afresh
 * for each test. The helpers follow the order of the steps: `openWifiStep`, `sendWifi`, then
 * `nameDevice`, or `selectDeviceType` and `identify` for Bluetooth. Tests steer the simulator with
 * `platform.post` and read the result from the screen or from `platform`. Two clocks matter:
 * `page.clock` moves the application's timers, while posting to `clock` moves the simulator's
 * time.
 */
import {
  answerDialog,
  dialog,
  expect,
  modal,
  modalTitle,
  shown,
  tapInModal,
  test,
  title,
} from './app.ts';
import { openRoomSection, selectDeviceType, openDevices, switchOn } from './device-setup.ts';
import type { Page } from '@playwright/test';

/**
 * In milliseconds, the unit that `fastForward` and `runFor` take: `4 * minute` is 240,000.
 */
const minute = 60_000;

/** Opens the setup of new devices up to the Wi-Fi step. */
async function openWifiStep(page: Page, type: string) {
  await shown(page).getByRole('button', { name: 'Add Device' }).click();
  await tapInModal(page, type);
  await tapInModal(page, 'Next');
  // Both steps have a button Next. Without this wait, the second tap could hit the button of the
  // first step again.
  await expect(modalTitle(page)).toHaveText('2. Configuration Mode');
  await tapInModal(page, 'Next');
  await tapInModal(page, 'Yes');
  await expect(modalTitle(page)).toHaveText('3. Wi-Fi Credentials');
}

/**
 * Starts at the Wi-Fi step and returns when step 4 is open, before any device has joined, so that
 * a test can still interfere. The network's name is not filled in, since the application takes it
 * from the phone. With the default password the simulated devices join.
 */
async function sendWifi(page: Page, password = 'open-sesame') {
  await modal(page).getByLabel('Enter Password').fill(password);
  await tapInModal(page, 'Next');
  await answerDialog(page, 'Confirm Password');
  await expect(modalTitle(page)).toHaveText('4. Configuring');
}

/**
 * Handles a single device: the text box must be the only one in the modal, or `fill` fails.
 * `create` is the button's label, 'Create Devices' after a broadcast but 'Create Device' after
 * Bluetooth or a continued setup. What follows the tap differs, a closed modal or a dialog, so
 * callers wait for it themselves.
 */
async function nameDevice(page: Page, name: string, create: string) {
  await modal(page).getByText('Assign to Room', { exact: false }).click();
  await page.locator('ion-action-sheet').getByText('Study').click();
  // Given an array, the check passes when one of several rows contains the text; a plain string
  // would demand that the locator finds one row only.
  await expect(modal(page).locator('ui-row')).toContainText(['Study']);
  await modal(page).getByRole('textbox').fill(name);
  await tapInModal(page, create);
}

/** Enters the id of a Bluetooth device. */
async function identify(page: Page, id: string) {
  await tapInModal(page, 'Enter Device ID Manually');
  await dialog(page).getByPlaceholder('Device ID').fill(id);
  await answerDialog(page, 'Ok');
  await tapInModal(page, 'Next');
  // Steps are numbered per way of setup: the third is the configuration here, but the Wi-Fi
  // credentials in a broadcast.
  await expect(modalTitle(page)).toHaveText('3. Configuration');
}

test('a device that is configured by broadcast is named and switched', async ({
  page,
  platform,
}) => {
  await openDevices(page, platform);
  await openWifiStep(page, 'Three Switches');
  await sendWifi(page);
  await expect(modal(page)).toContainText('Configuration Done');
  await tapInModal(page, 'Next');
  await nameDevice(page, 'Reading Lamp', 'Create Devices');
  await expect(page.locator('ion-modal')).toHaveCount(0);
  await expect(shown(page).locator('ui-row', { hasText: 'Reading Lamp' })).toContainText('Study');
  // Offered for the next device.
  await openWifiStep(page, 'Three Switches');
  await expect(modal(page).getByLabel('Enter Password')).toHaveValue('open-sesame');
  await tapInModal(page, 'Cancel');
  await answerDialog(page, 'Exit');
  await switchOn(page, platform, 'a4cf12000101', 'Study', 'Switch 1');
});

test('an interrupted setup by broadcast continues with the device’s name', async ({
  page,
  platform,
}) => {
  await openDevices(page, platform);
  await openWifiStep(page, 'Three Switches');
  await sendWifi(page);
  await expect(modal(page)).toContainText('Configuration Done');
  // Interrupts the setup at its critical point: the device has joined the Wi-Fi but has neither a
  // name nor a home.
  await page.reload();

  // Stops earlier than `openWifiStep`, because the last Next leads either to a question about the
  // unfinished device or straight to step 2.
  const openSetup = async () => {
    await shown(page).getByRole('button', { name: 'Add Device' }).click();
    await tapInModal(page, 'Three Switches');
    await tapInModal(page, 'Next');
  };
  await openSetup();
  await expect(dialog(page)).toContainText('Three Switches: this device has joined the Wi-Fi');
  await answerDialog(page, 'Another Device');
  await expect(modalTitle(page)).toHaveText('2. Configuration Mode');
  // Choosing another device must not discard the unfinished one: going back and on again brings
  // the same question, and now Continue skips to the naming.
  await tapInModal(page, 'Back');
  await tapInModal(page, 'Next');
  await answerDialog(page, 'Continue');
  await expect(modalTitle(page)).toHaveText('2. Name Your Device');
  await nameDevice(page, 'Reading Lamp', 'Create Device');
  await answerDialog(page, 'Okay');
  await expect(page.locator('ion-modal')).toHaveCount(0);
  // The same taps must now reach step 2 without a question, since the device has its name and
  // nothing is left to continue.
  await openSetup();
  await expect(modalTitle(page)).toHaveText('2. Configuration Mode');
  await tapInModal(page, 'Back');
  await tapInModal(page, 'Back');
  await switchOn(page, platform, 'a4cf12000101', 'Study', 'Switch 1');
});

test('leaving a device that is on the Wi-Fi but in no home warns that it must be reset', async ({
  page,
  platform,
}) => {
  const warning = 'must be reset before it can be set up again';
  await openDevices(page, platform);
  await openWifiStep(page, 'Three Switches');
  await sendWifi(page);
  await expect(modal(page)).toContainText('Configuration Done');
  await tapInModal(page, 'Cancel');
  await expect(dialog(page)).toContainText(warning);
  await answerDialog(page, 'Continue');
  // `answerDialog` waits only for the alert it has answered. This waits until no alert at all is
  // left over the modal.
  await expect(page.locator('ion-alert')).toHaveCount(0);
  await tapInModal(page, 'Next');
  // The browser logs a failed request as a console error. Without this pattern the `platform`
  // fixture would fail the test at its end.
  platform.expectLog(/500/);
  // The device must still be in no home when Cancel is tapped for the second time, so its creation
  // has to fail. Otherwise there would be no reason left for the warning.
  await platform.post('fault', { path: 'userdevices/new', status: 500 });
  await nameDevice(page, 'Reading Lamp', 'Create Devices');
  await answerDialog(page, 'Okay');
  await expect(page.locator('ion-alert')).toHaveCount(0);
  await tapInModal(page, 'Cancel');
  await expect(dialog(page)).toContainText(warning);
  await answerDialog(page, 'Exit');
  await expect(page.locator('ion-modal')).toHaveCount(0);
});

test('a device that another phone has named first is kept unless the user replaces it', async ({
  page,
  platform,
}) => {
  const lamp = 'a4cf12000101';
  await openDevices(page, platform);
  await openWifiStep(page, 'Three Switches');
  await sendWifi(page);
  await expect(modal(page)).toContainText('Configuration Done');
  await tapInModal(page, 'Next');
  // The other phone has to name the device in this gap, after it has joined and before this phone
  // creates it, so that the application meets the conflict only on Create Devices.
  const { cs } = await platform.device(lamp);
  const named = { device: lamp, home: 'lake-house', name: 'Desk Lamp', cs };
  await platform.ask('ravi', 'userdevices/new', named);
  await nameDevice(page, 'Reading Lamp', 'Create Devices');
  await expect(dialog(page)).toContainText('in this home with the name Desk Lamp');
  await answerDialog(page, 'Cancel');
  await expect(page.locator('ion-modal')).toHaveCount(0);
  // This reads the simulator once and does not retry, so the wait for the closed modal has to come
  // first.
  expect((await platform.device(lamp)).device_name).toBe('Desk Lamp');
});

test('a device that is configured over Bluetooth is named and switched', async ({
  page,
  platform,
}) => {
  await openDevices(page, platform);
  await selectDeviceType(page, 'One Switch US');
  await identify(page, 'a4cf12000107');
  await expect(modal(page)).toContainText('Rotate the Knob 3 times');
  await tapInModal(page, 'Next');
  // Visible text alone would not pass: the heading must also have received the focus.
  await expect(modal(page).getByRole('heading', { name: 'Configuration Done!' })).toBeFocused();
  await tapInModal(page, 'Next');
  await nameDevice(page, 'Reading Lamp', 'Create Device');
  await answerDialog(page, 'Okay');
  await switchOn(page, platform, 'a4cf12000107', 'Study', 'Switch 1');
});

test('a broadcast without an answer can be repeated', async ({ page, platform }) => {
  // Installed before the application opens, so that its timers and its `Date` are under control
  // from the start. Time keeps running by itself afterwards; `fastForward` only adds a jump.
  await page.clock.install();
  await openDevices(page, platform);
  await openWifiStep(page, 'Three Switches');

  // No device joins.
  await sendWifi(page, 'close-sesame');
  await page.clock.fastForward(4 * minute);
  await expect(modal(page)).toContainText('Check if the device is in Flash Mode');
  await tapInModal(page, 'How to check Flash Mode?');
  await expect(modalTitle(page)).toHaveText('2. Configuration Mode');
  // `openWifiStep` needs a Next before this Yes; coming from the failed broadcast, Yes is offered
  // at once and leads to the step where `sendWifi` starts.
  await tapInModal(page, 'Yes');

  // The phone changes to another network.
  await sendWifi(page, 'close-sesame');
  await platform.post('phone', { wifi: { ssid: 'Next Door' } });
  await expect(modal(page)).toContainText('Error - WiFi Changed');
  await tapInModal(page, 'Back');
  await expect(modal(page).getByLabel('Wi-Fi SSID/Name')).toHaveValue('Next Door');
  // A password belongs to its network, so the one typed for the former network must not remain
  // beside the new name.
  await expect(modal(page).getByLabel('Enter Password')).toHaveValue('');
});

test('devices that join but fail the confirmation are not added', async ({ page, platform }) => {
  await page.clock.install();
  await openDevices(page, platform);
  await openWifiStep(page, 'Three Switches');

  // Permanent: the cloud does not know the devices.
  await platform.post('fault', { path: 'userdevices/smart_config', body: [] });
  await sendWifi(page);
  await expect(modal(page)).toContainText('Configuration Failed');
  await page.clock.fastForward(3 * minute);
  // Without `exact`, a name matches as a part of the label and in any case.
  await expect(modal(page).getByRole('button', { name: 'How to check' })).toBeVisible();
  await tapInModal(page, 'Back');

  // The cloud fails once, then the device reports a wrong hash.
  platform.expectLog(/500/);
  await platform.post('fault', { path: 'userdevices/smart_config', status: 500 });
  await platform.post('power', { devices: { a4cf12000101: { confirms: 'wrongly' } } });
  await sendWifi(page);
  await answerDialog(page, 'Okay');
  await expect(modal(page)).toContainText("Check the mobile's internet connection");
  // The fault was used up by the first request, so this attempt gets past the cloud and on to the
  // device's confirmation.
  await tapInModal(page, 'Try again');
  await expect(modal(page)).toContainText('Getting confirmation from the device');
  // A confirmation with a wrong hash must not count as one, so after the three minutes the setup
  // has failed.
  await page.clock.fastForward(3 * minute);
  await expect(modal(page)).toContainText('Configuration Failed');

  // The confirmation succeeds now.
  await platform.post('power', { devices: { a4cf12000101: { confirms: 'rightly' } } });
  await tapInModal(page, 'Go Back');
  await expect(page.locator('ion-modal')).toHaveCount(0);
  await openWifiStep(page, 'Three Switches');
  await sendWifi(page);
  await expect(modal(page)).toContainText('Configuration Done');
});

test('of twenty devices in one broadcast, only the confirmed ones are added', async ({
  page,
  platform,
}) => {
  // Triples the timeout, as twenty devices have to be configured and seventeen fields filled.
  test.slow();
  const silent = ['c00000000003', 'c00000000007', 'c00000000013'];
  await platform.post('reset', { boxed: 19 });
  // Builds one entry per id, such as `{ c00000000003: { confirms: 'never' } }`. With 3 of 20
  // devices silent, 17 remain to be confirmed, the number that the checks below expect.
  const devices = Object.fromEntries(silent.map((id) => [id, { confirms: 'never' }]));
  await platform.post('power', { devices });
  await page.clock.install();
  await openDevices(page, platform);
  await openWifiStep(page, 'One Switch');
  await sendWifi(page);
  await expect(modal(page)).toContainText('Configured 20 devices');
  // `exact` is essential: names otherwise match as substrings regardless of case, and 'Confirmed'
  // would also count the images named 'Not confirmed'.
  await expect(modal(page).getByRole('img', { name: 'Confirmed', exact: true })).toHaveCount(17);
  // While three devices are still pending the user cannot go on; Next appears only when their time
  // is up.
  await expect(modal(page).getByRole('button', { name: 'Next' })).toHaveCount(0);
  await page.clock.fastForward(3 * minute);
  await expect(modal(page).getByRole('img', { name: 'Not confirmed' })).toHaveCount(3);

  await tapInModal(page, 'Next');
  // Ionic puts a disabled copy beside a field that it moves out of the keyboard's way.
  const names = modal(page).getByRole('textbox', { disabled: false });
  // Must come before `names.all()`, which does not wait and would return just the fields rendered
  // so far.
  await expect(names).toHaveCount(17);
  // Screen readers hear each field without its heading, so its label names the device.
  const fourth = modal(page).getByRole('textbox', {
    name: 'Name Your Device, One Switch c00000000004',
  });
  await expect(fourth).toHaveCount(1);
  // `entries` counts from 0, so the names run from Lamp 1 to Lamp 17. Each locator is resolved
  // again when it is filled, and the filter for enabled fields keeps a disabled copy from shifting
  // the positions.
  for (const [at, name] of (await names.all()).entries()) await name.fill(`Lamp ${at + 1}`);
  await tapInModal(page, 'Create Devices');
  await expect(page.locator('ion-modal')).toHaveCount(0);
  const added = (await platform.world()).devices.filter((one) => /^Lamp \d/.test(one.device_name));
  expect(added).toHaveLength(17);
  // The count alone would not show which devices were added; this proves that none of the silent
  // three is among them.
  expect(added.filter(({ wd_id }) => silent.includes(wd_id))).toEqual([]);
});

test('after the phone has slept, pending devices are asked to confirm again', async ({
  page,
  platform,
}) => {
  await page.clock.install();
  await openDevices(page, platform);
  await openWifiStep(page, 'Three Switches');
  await platform.post('power', { devices: { a4cf12000101: { confirms: 'never' } } });
  await sendWifi(page);
  await expect(modal(page)).toContainText('Getting confirmation from the device');
  // The application has stopped asking by now.
  await page.clock.fastForward(minute);
  await platform.post('power', { devices: { a4cf12000101: { confirms: 'rightly' } } });
  // Timers stop while a phone sleeps, the clock does not.
  await page.clock.setSystemTime(Date.now() + 60 * minute);
  // The resume has to trigger the new question, since the application no longer asks by itself. It
  // must succeed although far more than the usual three minutes have passed by the clock.
  await platform.post('phone', { resume: true });
  await expect(modal(page)).toContainText('Configuration Done');
});

test('putting the application in the background does not extend the confirmation’s deadline', async ({
  page,
  platform,
}) => {
  await page.clock.install();
  await openDevices(page, platform);
  await openWifiStep(page, 'Three Switches');
  await platform.post('power', { devices: { a4cf12000101: { confirms: 'never' } } });
  await sendWifi(page);
  await expect(modal(page)).toContainText('Getting confirmation from the device');
  // Three rounds of 59 seconds add up to 177, just short of the three minutes that the application
  // waits for a confirmation.
  for (let round = 0; round < 3; round++) {
    await page.clock.fastForward(minute - 1000);
    // Counted before the resume, so that the growth proves that returning to the application
    // really asks again. Otherwise the test could pass without touching the deadline.
    const askedCount = (await platform.sent('cloud', 'smart_config/blink')).length;
    await platform.post('phone', { resume: true });
    await expect
      .poll(async () => (await platform.sent('cloud', 'smart_config/blink')).length)
      .toBeGreaterThan(askedCount);
  }
  await expect(modal(page)).toContainText('Getting confirmation from the device');
  // 177 + 5 = 182 seconds, just past the three minutes. If a resume restarted the wait, the modal
  // would still show that it is waiting.
  await page.clock.fastForward(5000);
  await expect(modal(page)).toContainText('Configuration Failed');
});

test('devices that cannot reach the broker are asked again when it is back', async ({
  page,
  platform,
}) => {
  await page.clock.install();
  await openDevices(page, platform);
  await openWifiStep(page, 'Three Switches');
  // The fixture reads the logs at the end, so one pattern covers all messages caused by the
  // missing broker: the refused request as well as failed connections.
  platform.expectLog(/424|WebSocket|broker/i);
  await platform.post('power', { broker: false });
  await sendWifi(page);
  await expect(modal(page)).toContainText('Getting confirmation from the device');
  await page.clock.fastForward(minute);
  // For the broker, `did` holds the event, and only 'connect' counts here. The log covers the
  // whole test, so a new connection shows as growth and not as a fixed number.
  const connections = async () =>
    (await platform.sent('broker')).filter(({ did }) => did === 'connect').length;
  const before = await connections();
  await platform.post('power', { broker: true });
  // `runFor` fires every timer on the way, including those set by earlier ones, whereas
  // `fastForward` fires a due timer at most once. In total 60 + 30 + 30 = 120 seconds pass, which
  // stays within the three minutes for the confirmation.
  await page.clock.runFor(minute / 2);
  // Separates the two stages: first the application must connect again, and only then does the
  // second half minute give it time to ask the device.
  await expect.poll(connections).toBeGreaterThan(before);
  await page.clock.runFor(minute / 2);
  await expect(modal(page)).toContainText('Configuration Done');
});

test('each Bluetooth failure is explained and can be retried', async ({ page, platform }) => {
  const lamp = 'a4cf12000107';
  await page.clock.install();
  await openDevices(page, platform);
  await platform.post('phone', { bluetooth: false });
  await selectDeviceType(page, 'One Switch US');
  await identify(page, lamp);
  // Refusing leads through two dialogs in a row, the offer to enable Bluetooth and then the hint
  // about the settings, before the modal shows the error.
  await expect(dialog(page)).toContainText('Bluetooth is disabled, enable?');
  await answerDialog(page, 'Cancel');
  await expect(dialog(page)).toContainText('Please go to Settings and Enable Bluetooth');
  await answerDialog(page, 'Okay');
  await expect(modal(page)).toContainText('(E105)');

  // Out of range.
  await platform.post('power', { devices: { [lamp]: { bluetooth: 'hang' } } });
  await tapInModal(page, 'Retry');
  // Bluetooth is still off after the refusal, so Retry asks again. Only after Enable does the
  // attempt reach the device, which then does not respond for ten seconds.
  await answerDialog(page, 'Enable');
  await page.clock.fastForward(10_000);
  await expect(modal(page)).toContainText('(ET001)');

  // Nobody turns the device's knob.
  await platform.post('power', { devices: { [lamp]: { bluetooth: true } } });
  await tapInModal(page, 'Retry');
  await expect(modal(page)).toContainText('Rotate the Knob 3 times');
  await page.clock.fastForward(30_000);
  await expect(modal(page)).toContainText('(ET022)');
  // A double tap must not start two attempts that disturb each other: the setup has to go on to
  // its end as after a single tap.
  await modal(page).getByRole('button', { name: 'Retry' }).dblclick();
  await tapInModal(page, 'Next');
  await expect(modal(page)).toContainText('Configuration Done!');

  // A device that belongs to a home does not reveal its secret.
  await tapInModal(page, 'Cancel');
  // The device is configured but not named, so Cancel asks before it leaves. The modal must be
  // gone before the next type is selected on the page below.
  await answerDialog(page, 'Exit');
  await expect(page.locator('ion-modal')).toHaveCount(0);
  await selectDeviceType(page, 'Door Lock 2');
  await identify(page, 'a4cf12000012');
  await expect(modal(page)).toContainText('Rotate the Knob 3 times');
  await tapInModal(page, 'Next');
  await expect(modal(page)).toContainText('Configuring Device Securely');
  await page.clock.fastForward(45_000);
  await expect(modal(page)).toContainText('(ET001)');
});

test('a camera reads the Wi-Fi from the screen, and is removed from its vendor if the cloud refuses it', async ({
  page,
  platform,
}) => {
  // Entries without `remove` become an empty array and vanish, so the result lists just the
  // removed ids, here `['camera-a4cf12000105']`.
  const removals = async () =>
    (await platform.sent('phone', 'camera-platform')).flatMap(({ remove }) => remove ?? []);
  await openDevices(page, platform);
  await openWifiStep(page, 'Camera');
  // Cameras are set up one at a time, so the option for further devices must be missing.
  await expect(modal(page).getByRole('checkbox', { name: 'I have more' })).toHaveCount(0);
  platform.expectLog(/500/);
  await platform.post('fault', { path: 'userdevices/exists', status: 500 });
  await sendWifi(page);
  await expect(modal(page).getByRole('img', { name: 'QR Code' })).toBeVisible();
  await tapInModal(page, 'Done, I heard a prompt');
  // Moves the simulator's time, not the page's: within these five seconds the simulated camera
  // reads the code and joins.
  await platform.post('clock', { advanceMs: 5000 });
  await answerDialog(page, 'Okay');
  await expect(modal(page)).toContainText('The device could not be added on cloud');
  // The camera is already known to its vendor when the cloud refuses it. Exactly one removal must
  // follow, or it would stay registered there without belonging to a home.
  expect(await removals()).toEqual(['camera-a4cf12000105']);
  await tapInModal(page, 'Back');

  // Going back cancels the wait for the camera.
  await sendWifi(page);
  // Waits until the code is shown, so that there is a wait to cancel when Back is tapped.
  await expect(modal(page)).toContainText('Scan this QR Code');
  await tapInModal(page, 'Back');
  await sendWifi(page);
  await expect(modal(page)).toContainText('Scan this QR Code');
  // Had the first wait survived Back, it could end within the same five seconds as the second. The
  // setup must arrive at the naming once, with the camera added.
  await platform.post('clock', { advanceMs: 5000 });
  await expect(modalTitle(page)).toHaveText('5. Name Your Device');
  await expect(modal(page).getByRole('textbox')).toHaveValue('Camera');
  await modal(page).getByRole('textbox').fill('Gate Camera');
  await tapInModal(page, 'Create Devices');
  await expect(page.locator('ion-modal')).toHaveCount(0);
  await expect(shown(page).locator('ui-row', { hasText: 'Gate Camera' })).toBeVisible();
});

test('a camera that the cloud has accepted is kept although the answer was lost', async ({
  page,
  platform,
}) => {
  platform.expectLog(/ERR_/);
  await openDevices(page, platform);
  await openWifiStep(page, 'Camera');
  // The cloud carries out the request, but its answer never arrives. To the application this looks
  // like a failure, although the camera exists by then.
  await platform.post('fault', { path: 'userdevices/new', lost: true });
  await sendWifi(page);
  await tapInModal(page, 'Done, I heard a prompt');
  await platform.post('clock', { advanceMs: 5000 });
  await expect(modalTitle(page)).toHaveText('5. Name Your Device');
  await modal(page).getByRole('textbox').fill('Gate Camera');
  await tapInModal(page, 'Create Devices');
  await expect(shown(page).locator('ui-row', { hasText: 'Gate Camera' })).toBeVisible();
});

test('a camera that was added again is also removed from its vendor again', async ({
  page,
  platform,
}) => {
  const camera = 'a4cf12000105';
  const deletion = 'userdevices/userdevice/delete';
  // Does not use `nameDevice`, as no room is chosen. That is why `removeCamera` looks for the
  // camera in the section Other.
  const addCamera = async () => {
    await openWifiStep(page, 'Camera');
    await sendWifi(page);
    await tapInModal(page, 'Done, I heard a prompt');
    await platform.post('clock', { advanceMs: 5000 });
    await modal(page).getByRole('textbox').fill('Gate Camera');
    await tapInModal(page, 'Create Devices');
    await expect(page.locator('ion-modal')).toHaveCount(0);
  };
  // Returns once the question is closed, without waiting for the outcome: it is an error dialog in
  // the first case and the list of devices in the others.
  const removeCamera = async () => {
    await openRoomSection(page, 'Other');
    await shown(page).getByText('Gate Camera', { exact: true }).click();
    await shown(page).getByText('Delete Device', { exact: true }).click();
    await answerDialog(page, 'Delete', 'this deletes all device details');
  };
  // Counts over the whole test. The checks below expect 2 after the second deletion and 3 after
  // the third, so the attempt that the cloud refused counts too.
  const removals = async () =>
    (await platform.sent('phone', 'camera-platform')).filter(({ remove }) => remove).length;
  platform.expectLog(/ERR_|500|404/);
  await openDevices(page, platform);
  await addCamera();

  // The cloud refuses, and another phone deletes it.
  await platform.post('fault', { path: deletion, status: 500 });
  await removeCamera();
  await answerDialog(page, 'Okay', 'Internal Server Error');
  // Read while the camera still exists. `home` is needed again further down, when the camera has
  // been deleted and must be added to the same home.
  const { _id: id, home } = await platform.device(camera);
  await platform.ask('asha', deletion, { id });
  // Loads the application anew, so that it no longer shows the camera that the other phone has
  // deleted.
  await page.goto(`${platform.url}/app/settings/SboardListPage`);
  await addCamera();

  // The cloud's answer is lost, and another phone adds it.
  await platform.post('fault', { path: deletion, lost: true });
  await removeCamera();
  await expect(title(page)).toHaveText('Devices');
  expect(await removals()).toBe(2);
  // The same form of id that the application uses to remove a camera from its vendor, so the
  // camera added here is the one removed before.
  const meta = { ty_dev_id: `camera-${camera}`, ty_home_id: '' };
  await platform.ask('asha', 'userdevices/new', {
    device: camera,
    home,
    name: 'Gate Camera',
    meta,
  });
  // The application has not seen the other phone's addition; after the reload it gets the camera
  // from the cloud.
  await page.reload();
  await removeCamera();
  await expect(title(page)).toHaveText('Devices');
  // That this id was removed before must not suppress the removal now, or the camera would remain
  // with its vendor.
  expect(await removals()).toBe(3);
});

test('the Wi-Fi for new devices is validated, and its password not stored before a device has joined', async ({
  page,
  platform,
}) => {
  const [name, password] = ['Wi-Fi SSID/Name', 'Enter Password'];
  await openDevices(page, platform);
  await openWifiStep(page, 'Three Switches');
  // Requests to the cloud fail without Wi-Fi.
  platform.expectLog(/ERR_|WebSocket|broker/);
  await platform.post('phone', { wifi: null });
  await expect(modal(page)).toContainText('You mobile is not connected to Wi-Fi');
  await platform.post('phone', { wifi: { ssid: 'Lake House' } });
  await expect(modal(page).getByLabel(name)).toHaveValue('Lake House');

  // Spaces alone count as empty, and those around a password are cut off: ' open-sesame ' becomes
  // 'open-sesame' below.
  await modal(page).getByLabel(password).fill('   ');
  await tapInModal(page, 'Next');
  await expect(dialog(page)).toContainText("Password can't be empty");
  await answerDialog(page, 'Okay');
  await modal(page).getByLabel(password).fill(' open-sesame ');
  await tapInModal(page, 'Next');
  await answerDialog(page, 'Cancel');
  await expect(modal(page).getByLabel(password)).toHaveValue('open-sesame');

  // Text that is being typed survives a switch to another application.
  await modal(page).getByLabel(password).fill('half');
  await platform.post('phone', { resume: true });
  // A fixed wait, because nothing is expected to change: the check alone would pass at once,
  // before a late update could overwrite the field.
  await page.waitForTimeout(300);
  await expect(modal(page).getByLabel(password)).toHaveValue('half');
  await platform.post('phone', { wifi: { ssid: 'Home 5GHz' } });
  await expect(dialog(page)).toContainText('Are you sure its NOT a 5GHz Network?');
  await answerDialog(page, 'Sure, It is not a 5GHz network');
  await expect(page.locator('ion-alert')).toHaveCount(0);
  await expect(modal(page).getByLabel(password)).toHaveValue('');
  // The password is empty again, yet the question about the network's band comes first and not the
  // complaint about the password.
  await tapInModal(page, 'Next');
  await answerDialog(page, "I'm not Sure");
  await expect.poll(() => platform.sent('phone', 'openWifiSettings')).toHaveLength(1);
  await expect(modalTitle(page)).toHaveText('3. Wi-Fi Credentials');
  await platform.post('phone', { wifi: { ssid: 'Lake House' } });
  await expect(modal(page).getByLabel(name)).toHaveValue('Lake House');
  // The password typed for this network was never sent to a device, so it is not offered again.
  // After a successful setup it would be, as the first test shows.
  await expect(modal(page).getByLabel(password)).toHaveValue('');
});
