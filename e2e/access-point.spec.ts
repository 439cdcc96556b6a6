/*
 * Drives the setup of a new device through the real screens against a simulated platform of phone,
 * cloud and devices. The helpers walk the common path: `openSetup` up to the Wi-Fi step,
 * `connectToDevice` to the list of networks and `configure` to the wait for confirmation. Tests
 * change the simulation between these steps with `platform.post`, so the order of the calls
 * decides which step meets the fault. Time runs on two clocks: `page.clock` moves the timers of
 * the page, and posting to `clock` moves the time of the platform.
 */
import { answerDialog, dialog, expect, modal, modalTitle, shown, tapInModal, test } from './app.ts';
import { openDevices } from './device-setup.ts';
import type { Page } from '@playwright/test';
import type { Platform } from './app.ts';

test.use({ contextOptions: { reducedMotion: 'reduce' } });

/**
 * One id serves as the device's key in `power`, as the text typed into the ID dialog and as the
 * end of its Wi-Fi name, so the three cannot drift apart.
 */
const lamp = 'a4cf12000102';
const accessPoint = `DEBROM-${lamp}`;

/**
 * Limited to the open modal and to the exact name, so that a button of the page behind it or one
 * with a longer label is not matched.
 */
const button = (page: Page, name: string) => modal(page).getByRole('button', { name, exact: true });
const join = (platform: Platform, ssid: string) => platform.post('phone', { wifi: { ssid } });
/**
 * The anchored pattern picks the requests that deliver settings out of everything sent to the
 * device, such as the scans for networks.
 */
const sentSettings = (platform: Platform) => platform.sent('device', /^\/config/);

/**
 * Opens the setup of a new plug up to the Wi-Fi step; `isJoined`: the phone is already on the
 * plug's Wi-Fi.
 */
async function openSetup(page: Page, platform: Platform, isJoined = false, user = 'asha') {
  // On a device's access point the phone reaches neither cloud nor broker.
  platform.expectLog(/WebSocket|broker|ERR_/);
  // Has to come before the application loads, so that its timers are created on the controlled
  // clock. Time still runs by itself after this; `fastForward` only adds jumps.
  await page.clock.install();
  await openDevices(page, platform, user);
  await shown(page).getByRole('button', { name: 'Add Device' }).click();
  await modal(page).getByRole('button', { name: 'Heavy Plug', exact: true }).first().click();
  await tapInModal(page, 'Next');
  // Joins before the id is entered, so the later steps find the phone on the access point from the
  // start.
  if (isJoined) await join(platform, accessPoint);
  await tapInModal(page, 'Enter Device ID Manually');
  await dialog(page).getByPlaceholder('Device ID').fill(lamp);
  await answerDialog(page, 'Ok');
  await tapInModal(page, 'Next');
  await expect(modalTitle(page)).toHaveText('3. Connect to Device WiFi');
}

/** Connects to the device and waits for its list of networks. */
async function connectToDevice(page: Page, platform: Platform) {
  // The box is clicked only while it is unticked, because a test may come here a second time in
  // the same modal, where another click would untick it and block Next.
  await join(platform, accessPoint);
  const box = modal(page).getByRole('checkbox');
  if ((await box.getAttribute('aria-checked')) === 'false') await box.click();
  await tapInModal(page, 'Next');
  await expect(modal(page)).toContainText('Select your home Wi-Fi');
}

/**
 * Submits the password but leaves the dialog that follows to the caller: a confirmation if the
 * password is acceptable, otherwise the reason for refusing it.
 */
async function enterPassword(page: Page, network: string, password: string) {
  await modal(page).getByText(network, { exact: true }).click();
  await dialog(page).getByPlaceholder('Password').fill(password);
  await answerDialog(page, 'Okay');
}

/**
 * Returns while the application is still waiting for the device. To get a result, the test has to
 * move the clocks afterwards.
 */
async function configure(page: Page) {
  await enterPassword(page, 'Lake House', 'open-sesame');
  await answerDialog(page, 'Confirm Password');
  await expect(modal(page)).toContainText('Getting Confirmation');
}

test('a device is set up over its own Wi-Fi and can be switched on the dashboard', async ({
  page,
  platform,
}) => {
  await openSetup(page, platform);
  // Set before the phone connects, so that it already applies to the first scan.
  await platform.post('power', { devices: { [lamp]: { setup: 'blind' } } });
  // Next depends on the checkbox, which `connectToDevice` ticks.
  await expect(button(page, 'Next')).toBeDisabled();
  await connectToDevice(page, platform);
  // The first scan returns nothing; the application repeats it by itself.
  await expect(modal(page)).toContainText('Fetching nearby Wifi networks');
  // An array makes this an exact check: four rows, in this order and with no duplicates.
  await expect(modal(page).locator('ui-row')).toHaveText([
    'Lake House',
    'Lake House Guest',
    'Next Door',
    'Corner Cafe',
  ]);
  // The cloud is unreachable for a minute here, which must not be reported.
  await page.clock.fastForward(60_000);
  // Brings the application back to the foreground after the outage, as if the user had returned to
  // it.
  await platform.post('phone', { resume: true });
  await configure(page);
  // Both clocks have to move: the platform's, for the device to get on with joining the Wi-Fi, and
  // the page's, for the application to ask again. The longer timeout below is real time.
  await platform.post('clock', { advanceMs: 15_000 });
  await page.clock.fastForward(8000);
  await expect(modal(page)).toContainText('Configuration Done!', { timeout: 15_000 });
  // Comparing the whole list also proves that the settings were sent once. The blank in the
  // network's name travels as `%20`, and the server's address is the one of this test's platform.
  expect((await sentSettings(platform)).map(({ url, body }) => [url, body])).toEqual([
    [
      '/config?apikey=undefined&meta=-1&meta1=-1',
      `body={"config":{"homeId":"lake-house","httpServer":"${platform.url}","configURL":"/deviceroutes/config","wifi":[{"ssid":"Lake%20House","pass":"=UWbhNXZz1iblB3b"}]}}`,
    ],
  ]);

  await tapInModal(page, 'Next');
  await expect(modalTitle(page)).toHaveText('5. Name Your Device');
  await modal(page).getByRole('textbox').fill('Reading Lamp');
  await tapInModal(page, 'Create Device');
  await answerDialog(page, 'Okay');
  await expect(shown(page).locator('ui-row', { hasText: 'Reading Lamp' })).toBeVisible();

  await page.getByRole('tab', { name: 'Home' }).click();
  await shown(page).getByRole('button', { name: 'Add Switch Shortcuts' }).click();
  await shown(page)
    .getByRole('checkbox', { name: /Reading Lamp/ })
    .click();
  await shown(page).getByRole('button', { name: 'Close' }).click();
  await shown(page)
    .getByRole('button', { name: /^Switch 1/ })
    .click();
  // Reads the relays from the simulated device and not from the screen, so the tap must really
  // have arrived there. While the device or its switch state is missing the result is `undefined`,
  // and the poll goes on.
  const relays = async () =>
    (await platform.world()).devices.find(({ wd_id }) => wd_id === lamp)?.state.switch?.relays;
  await expect.poll(relays).toEqual([1]);
});

// Goes through three failures in one modal: no connection, the Wi-Fi of another device, and a
// device that refuses. Each must leave the user able to go on without starting over.
test('a missing or wrong device can be left and tried again', async ({ page, platform }) => {
  await openSetup(page, platform);
  // Ticks the box without joining the access point, so the attempt to reach the device has to run
  // out of time.
  await modal(page).getByRole('checkbox').click();
  await tapInModal(page, 'Next');
  await expect(modal(page)).toContainText('Trying to contact the device');
  await page.clock.fastForward(61_000);
  await expect(modal(page)).toContainText('Unable to connect :(');
  await expect(modal(page)).toContainText(
    `Make sure that the mobile is connected to ${accessPoint}`,
  );
  // Joining the device's Wi-Fi is enough; no tap is needed.
  await join(platform, accessPoint);
  await expect(modal(page)).toContainText('Select your home Wi-Fi');
  await tapInModal(page, 'Back');
  await expect(modalTitle(page)).toHaveText('3. Connect to Device WiFi');

  // This name has the same prefix and differs only in its last digit. As the id was entered by
  // hand, the prefix is not enough and the full name must match.
  await join(platform, 'DEBROM-a4cf12000101');
  await tapInModal(page, 'Next');
  await expect(dialog(page)).toContainText(
    `Please connect your phone to ${accessPoint} for configuring Heavy Plug`,
  );
  await answerDialog(page, 'Okay');
  await expect(modalTitle(page)).toHaveText('3. Connect to Device WiFi');

  // Now the device can be reached and lists its networks, but turns down the settings, so the
  // failure appears only after the password.
  await platform.post('power', { devices: { [lamp]: { setup: 'refuses' } } });
  await connectToDevice(page, platform);
  await enterPassword(page, 'Lake House', 'open-sesame');
  await answerDialog(page, 'Confirm Password');
  await expect(modal(page)).toContainText('Device was already setup');
  await expect(modal(page)).toContainText('Please factory reset the device and try again.');
  await tapInModal(page, 'Back');

  await platform.post('power', { devices: { [lamp]: { setup: 'soon' } } });
  // The phone is still on the access point and the box is still ticked, so Next alone leads to the
  // list again.
  await tapInModal(page, 'Next');
  await expect(modal(page)).toContainText('Select your home Wi-Fi');
  // Leaving at this point needs a confirmation, and only Exit closes the modal.
  await tapInModal(page, 'Cancel');
  await expect(dialog(page)).toContainText('Stop Configuration?');
  await answerDialog(page, 'Exit');
  await expect(page.locator('ion-modal')).toHaveCount(0);
});

test('a device that confirms late is polled again and accepted at any time', async ({
  page,
  platform,
}) => {
  await openSetup(page, platform);
  await platform.post('power', { devices: { [lamp]: { setup: 'late' } } });
  await connectToDevice(page, platform);
  await configure(page);
  // Once the device has its settings, the wait for its confirmation can't be cancelled.
  await expect(button(page, 'Cancel')).toHaveCount(0);
  await platform.post('power', { cloud: false });
  // The device has closed its access point, and the phone is back on the home's Wi-Fi.
  await platform.post('clock', { advanceMs: 2000 });
  // Exhausts the first wait in page time. The platform's clock has moved by only 2 seconds, so the
  // device has not confirmed yet.
  await page.clock.fastForward(94_000);
  await expect(modal(page)).toContainText(
    'Configuration Failed, Please Reset Device and Try Again',
  );
  await expect(modal(page)).toContainText('Its taking too long to confirm');
  // With the cloud still off, RETRY must explain the problem instead of starting another wait.
  await tapInModal(page, 'RETRY');
  await expect(dialog(page)).toContainText('Phone Not Connected to WiFi');
  await answerDialog(page, 'Okay');

  // Joining another Wi-Fi restarts the wait without a tap.
  const cloud = page.waitForResponse(/cloud\/ping/);
  await platform.post('power', { cloud: true });
  await join(platform, 'Lake House');
  await expect(modal(page)).toContainText('Getting Confirmation');
  // The listener was registered before the cloud came back, so a quick ping is not missed. Waiting
  // for it here keeps the next jump of the clock from overtaking the answer.
  await cloud;
  await page.clock.fastForward(94_000);
  await tapInModal(page, 'RETRY');
  await expect(modal(page)).toContainText('Getting Confirmation');
  // This is the end of the last wait: afterwards RETRY is gone, whereas the earlier failures still
  // offered it.
  await page.clock.fastForward(31_000);
  await expect(modal(page)).toContainText('Configuration Failed');
  await expect(button(page, 'RETRY')).toHaveCount(0);

  // Only the platform's clock moves here, which lets the device confirm. The screen must change
  // from failed to done without a tap.
  await platform.post('clock', { advanceMs: 120_000 });
  await expect(modal(page)).toContainText('Configuration Done!');
  await expect(button(page, 'Next')).toBeEnabled();
});

test('a password that the device cannot read is refused, and a valid one not stored before the device has joined', async ({
  page,
  platform,
}) => {
  await openSetup(page, platform, true);
  await connectToDevice(page, platform);
  const refused = [
    ['   ', "Password can't be empty"],
    ['пароль-дома', 'letters that the device cannot read'],
  ] as const;
  // The alert must be gone before the next round, or `dialog` could find the old one while it
  // closes and check the wrong text.
  for (const [password, reason] of refused) {
    await enterPassword(page, 'Lake House', password);
    await expect(dialog(page)).toContainText(reason);
    await answerDialog(page, 'Okay');
    await expect(page.locator('ion-alert')).toHaveCount(0);
  }
  // A network typed by hand has to pass the same check of the password as one from the list.
  await tapInModal(page, "Can't see my Wi-Fi here");
  await dialog(page).getByPlaceholder('SSID/Name').fill(' Attic ');
  await dialog(page).getByPlaceholder('Password').fill('家の鍵');
  await answerDialog(page, 'Okay');
  await expect(dialog(page)).toContainText('letters that the device cannot read');
  await answerDialog(page, 'Okay');

  // Declining the confirmation must have no effect: nothing is sent to the device, and the
  // password field is empty when the network is opened again.
  await enterPassword(page, 'Lake House', ' open-sesame ');
  await answerDialog(page, 'Cancel');
  await expect(page.locator('ion-alert')).toHaveCount(0);
  expect(await sentSettings(platform)).toEqual([]);
  // No device has joined with it.
  await modal(page).getByText('Lake House', { exact: true }).click();
  await expect(dialog(page).getByPlaceholder('Password')).toHaveValue('');
  await answerDialog(page, 'Cancel');

  await tapInModal(page, "Can't see my Wi-Fi here");
  await dialog(page).getByPlaceholder('SSID/Name').fill(' Attic ');
  await answerDialog(page, 'Okay');
  await answerDialog(page, 'Confirm Password');
  await expect(modal(page)).toContainText('Getting Confirmation');
  // The typed name ` Attic ` is sent as `Attic`, and the untouched password field as an empty
  // string, which is accepted for a network entered this way. If nothing was sent, `String` yields
  // `undefined` as text and the check fails.
  expect(String((await sentSettings(platform))[0]?.body)).toContain('[{"ssid":"Attic","pass":""}]');
});

test('a device is found without its id, by the prefix of its Wi-Fi name', async ({
  page,
  platform,
}) => {
  // `openSetup` is not used here because it enters the id, which this test has to do without.
  platform.expectLog(/WebSocket|broker|ERR_|403/);
  await openDevices(page, platform);
  await shown(page).getByRole('button', { name: 'Add Device' }).click();
  await modal(page).getByRole('button', { name: 'Heavy Plug', exact: true }).first().click();
  await tapInModal(page, 'Next');
  await tapInModal(page, 'Skip');
  await expect(modal(page)).toContainText('Find the Wi-Fi with the name "DEBROM-…"');
  await platform.post('power', { devices: { [lamp]: { setup: 'soon' } } });
  await connectToDevice(page, platform);
  // The device has reported its id by now.
  await platform.post('phone', { wifi: { ssid: 'Lake House' } });
  await enterPassword(page, 'Lake House', 'open-sesame');
  await answerDialog(page, 'Confirm Password');
  // The id was never typed, so the full name in this message can only be complete if the
  // application has learned the id from the device. Moving the phone to the home's Wi-Fi
  // beforehand is what makes sending fail and the message appear.
  await expect(modal(page)).toContainText(
    `Make sure that the mobile is connected to ${accessPoint}`,
  );
});

test('the cloud receives a device’s new secret in the end, even after a restart', async ({
  page,
  platform,
}) => {
  platform.expectLog(/WebSocket|broker|ERR_|500/);
  const heater = 'a4cf1200000e';
  // The secret is read before the setup, to be compared later with the one that the cloud
  // receives.
  const { cs } = await platform.device(heater);
  const sentSecrets = async () =>
    (await platform.sent('cloud', 'updatecs')).map(({ status, body }) => [status, body]);
  await platform.ask('asha', 'deviceevents/rpc', { wd_id: heater, action: 'delDevice' });
  await openDevices(page, platform);
  await shown(page).locator('ui-row', { hasText: 'Water Heater' }).click();
  await shown(page).locator('ui-row', { hasText: 'Configure Device' }).click();
  // The device is already known, so its setup starts at the Wi-Fi step, and `openSetup` with its
  // choice of product and id does not fit.
  await expect(modalTitle(page)).toHaveText('1. Connect to Device WiFi');
  await join(platform, `DEBROM-${heater}`);
  await modal(page).getByRole('checkbox').click();
  await tapInModal(page, 'Next');
  await configure(page);
  // Answers inside the browser, so the platform never sees these attempts and `sentSecrets` does
  // not count them. It must be in place before the clock moves and the device gets on with its
  // setup.
  await page.route(/updatecs/, (route) => route.fulfill({ status: 500 }));
  await platform.post('clock', { advanceMs: 20_000 });
  // The page's clock is not installed in this test, so its timers run in real time and need the
  // long timeout.
  await expect(modal(page)).toContainText('Configuration failed', { timeout: 20_000 });
  await tapInModal(page, 'Cancel');
  await expect(modalTitle(page)).toHaveText('1. Connect to Device WiFi');

  await page.unroute(/updatecs/);
  await page.reload();
  // After the reload nothing is left in memory, so the secret must come from storage. It is sent
  // without a visit to the setup.
  await expect.poll(sentSecrets).toEqual([[200, { cs, device_id: heater }]]);
  // A second start must not send it again. Waiting for a row first gives the application time to
  // start before the requests are counted.
  await page.reload();
  await expect(shown(page).locator('ui-row').first()).toBeVisible();
  expect(await sentSecrets()).toHaveLength(1);
});

// The variant is part of the title because Playwright does not accept two tests with the same
// title in a file.
for (const [variant, hasId] of [
  ['by its id', true],
  ['without one', false],
] as const)
  test(`an interrupted setup of a device that has joined the Wi-Fi continues with its name, ${variant}`, async ({
    page,
    platform,
  }) => {
    await openSetup(page, platform);
    await connectToDevice(page, platform);
    await configure(page);
    await platform.post('clock', { advanceMs: 15_000 });
    await page.clock.fastForward(8000);
    await expect(modal(page)).toContainText('Configuration Done!', { timeout: 15_000 });
    // Interrupts the setup at the point where the device has joined the Wi-Fi but has no name in
    // the cloud yet.
    await page.reload();

    await page.getByRole('tab', { name: 'Settings' }).click();
    await shown(page).locator('ui-row').getByText('Devices', { exact: true }).click();
    await shown(page).getByRole('button', { name: 'Add Device' }).click();
    await modal(page).getByRole('button', { name: 'Heavy Plug', exact: true }).first().click();
    await tapInModal(page, 'Next');
    if (hasId) {
      await tapInModal(page, 'Enter Device ID Manually');
      await dialog(page).getByPlaceholder('Device ID').fill(lamp);
      await answerDialog(page, 'Ok');
      await tapInModal(page, 'Next');
    } else {
      // Without an id the application can't know which device is meant, so it asks whether to
      // continue with the unfinished one.
      await tapInModal(page, 'Skip');
      await answerDialog(page, 'Continue');
    }
    // The naming step is number 3 here and number 5 in a full setup, because the two Wi-Fi steps
    // are left out.
    await expect(modalTitle(page)).toHaveText('3. Name Your Device');
    await modal(page).getByRole('textbox').fill('Reading Lamp');
    await tapInModal(page, 'Create Device');
    await answerDialog(page, 'Okay');
    await expect(shown(page).locator('ui-row', { hasText: 'Reading Lamp' })).toBeVisible();
  });

test('a device that somebody else has set up meanwhile is set up from the start', async ({
  page,
  platform,
}) => {
  platform.expectLog(/403/);
  await openSetup(page, platform);
  await connectToDevice(page, platform);
  await configure(page);
  await platform.post('clock', { advanceMs: 15_000 });
  await page.clock.fastForward(8000);
  await tapInModal(page, 'Next');
  await modal(page).getByRole('textbox').fill('Reading Lamp');
  // The cloud rejects its secret, also after a new sign-in.
  await platform.post('fault', { path: 'userdevices/new', status: 403, times: 2 });
  await tapInModal(page, 'Create Device');
  await answerDialog(page, 'Okay');
  await expect(page.locator('ion-alert')).toHaveCount(0);
  await tapInModal(page, 'Cancel');
  await answerDialog(page, 'Exit');
  await expect(page.locator('ion-modal')).toHaveCount(0);

  // Starts again in the way that offered to continue in the test above. Here Skip must lead
  // directly to the Wi-Fi step, which shows that the rejected setup has been forgotten.
  await shown(page).getByRole('button', { name: 'Add Device' }).click();
  await modal(page).getByRole('button', { name: 'Heavy Plug', exact: true }).first().click();
  await tapInModal(page, 'Next');
  await tapInModal(page, 'Skip');
  await expect(modalTitle(page)).toHaveText('3. Connect to Device WiFi');
});

test('if the device never answers, the user reads that it may need a reset', async ({
  page,
  platform,
}) => {
  await openSetup(page, platform);
  await connectToDevice(page, platform);
  // Set only after the list of networks has loaded, since that already needs answers from the
  // device. Now the settings go out and no reply comes back.
  await platform.post('power', { devices: { [lamp]: { lan: 'hang' } } });
  await enterPassword(page, 'Lake House', 'open-sesame');
  await answerDialog(page, 'Confirm Password');
  await expect(modal(page)).toContainText('Sending data to the Device');
  await page.clock.fastForward(16_000);
  await expect(modal(page)).toContainText('must be reset before it can be set up again');
});

test('a user who is removed from the home during setup reads that the device must be reset', async ({
  page,
  platform,
}) => {
  // Makes the shared home Ravi's default before he signs in, so that the device is set up for the
  // home he is removed from later.
  await platform.ask('ravi', 'users/me', { default_home: 'lake-house' }, 'PUT');
  await openSetup(page, platform, false, 'ravi');
  await connectToDevice(page, platform);
  await configure(page);
  await platform.post('clock', { advanceMs: 15_000 });
  await page.clock.fastForward(8000);
  await expect(modal(page)).toContainText('Configuration Done!', { timeout: 15_000 });
  await tapInModal(page, 'Next');
  await expect(modalTitle(page)).toHaveText('5. Name Your Device');

  platform.expectLog(/403/);
  await platform.ask('asha', 'homes/remove_user', { home: 'lake-house', user: 'ravi' });
  // Nothing is tapped after the removal; returning to the application is enough for the message to
  // appear and the setup to close.
  await platform.post('phone', { resume: true });
  await expect(dialog(page)).toContainText('must be reset before it can be set up again');
  await expect(page.locator('ion-modal')).toHaveCount(0);
});
