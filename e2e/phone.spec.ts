/*
 * Runs the application as it would run on a phone, with the native plugins simulated.
 * `phone.natives` decides what a plugin answers, `phone.emit` sends its events, and
 * `phone.callsOf` lists the calls it received, while `platform` stands for the cloud, the broker
 * and the devices. Calling `phone.open` again restarts the application with what it has stored.
 * The first group runs on both Android and iOS, the last one on iOS only. Overrides must be set
 * before the step that makes the application call the plugin.
 */
import {
  answerDialog,
  button,
  dialog,
  expect,
  modal,
  shown,
  switchButton,
  tabButton,
  tapInModal,
  tile,
  title,
  toast,
} from './app.ts';
import { connectBluetooth } from './phone/bluetooth.ts';
import { test } from './phone/fixture.ts';
import { rejectWith } from './phone/natives.ts';
import type { Phone } from './phone/phone.ts';
import { openRoomSection, selectDeviceType } from './device-setup.ts';

/**
 * Ids as the platform knows them. The board has several switches, numbered from 1 in ids such as
 * `a4cf12000001-2` but from 0 in its `relays`.
 */
const board = 'a4cf12000001';
const shedDoor = 'a4cf1200001c';

/** What the browser logs while the cloud is unreachable. */
const cloudFailure = /ERR_|WebSocket|broker/;

/** Unreachable, on and off. */
const counts = ({ page }: Phone) => page.locator('home-counters b');
/**
 * Present only while the application shows that it has no connection.
 */
const offline = ({ page }: Phone) => page.locator('page-offline');
const row = ({ page }: Phone, text: string) => shown(page).locator('ui-row', { hasText: text });

/**
 * Waits until the network is quiet, so that a test which then restarts the application or cuts the
 * cloud does not interrupt the first loading.
 */
async function signIn(phone: Phone, name?: string) {
  await phone.platform.submitSignIn(phone.page, name);
  await phone.page.waitForLoadState('networkidle');
}

async function openSettings(phone: Phone, name: string) {
  await tabButton(phone.page, 'Settings').click();
  await row(phone, name).click();
}

for (const kind of ['android', 'ios'] as const)
  test.describe(kind, () => {
    // Applies to the enclosing block only, which is why each kind needs a `describe` of its own.
    test.use({ kind });

    test('signs in, and keeps the session after a restart', async ({ phone, platform }) => {
      await signIn(phone);
      // Two devices are unreachable, four on and seven off in the platform's initial world.
      await expect(counts(phone)).toHaveText(['2', '4', '7']);
      expect(phone.callsOf('SplashScreen.hide')).toHaveLength(1);
      await phone.open();
      await expect(counts(phone)).toHaveText(['2', '4', '7']);
      // Two starts but one sign-in: the second start has to take the session from the phone's
      // storage.
      expect(await platform.sent('cloud', 'user/authenticate')).toHaveLength(1);
    });

    test('keeps the session when its storage cannot be read until it is unlocked', async ({
      phone,
      platform,
    }) => {
      platform.expectLog(/Reading \w+ failed/);
      await signIn(phone);
      await expect(counts(phone)).toHaveText(['2', '4', '7']);
      // The two systems report locked storage differently: iOS as if nothing were stored, Android
      // with an error. Neither may be taken for a user who has signed out.
      phone.natives['SecureStorage.internalGetItem'] =
        kind === 'ios' ? { data: null } : rejectWith('An OS error occurred', 'osError');
      await phone.open();
      await expect(button(phone.page, 'Login')).toBeVisible();
      // Removes the override, so the storage can be read again. Resuming alone must then bring the
      // session back.
      delete phone.natives['SecureStorage.internalGetItem'];
      await phone.emit('App.resume');
      await expect(counts(phone)).toHaveText(['2', '4', '7']);
      // Still one sign-in, so the stored session was not erased while it could not be read.
      expect(await platform.sent('cloud', 'user/authenticate')).toHaveLength(1);
    });

    test('switches a lamp over the LAN', async ({ phone, platform }) => {
      platform.expectLog(cloudFailure);
      await signIn(phone);
      await tabButton(phone.page, 'Devices').click();
      // Waits until the devices are loaded, because the next start has to manage without the
      // cloud.
      await expect(switchButton(phone.page, 'Water Heater')).toBeVisible();
      // With the cloud and the broker both off, the restarted application depends on what it
      // stored, and the tap can reach the heater only directly.
      await platform.post('power', { cloud: false, broker: false });
      await phone.open();
      await tabButton(phone.page, 'Devices').click();
      await switchButton(phone.page, 'Water Heater').click();
      await expect(switchButton(phone.page, 'Water Heater')).toHaveAttribute(
        'aria-pressed',
        'true',
      );
    });

    test('unlocks a door over Bluetooth', async ({ phone, platform }) => {
      // Connected before the application signs in, so Bluetooth is there when it first looks for
      // it.
      const bluetooth = await connectBluetooth(phone);
      await signIn(phone);
      await tabButton(phone.page, 'Devices').click();
      await tile(phone.page, 'Shed Door').getByRole('button').first().click();
      const screen = phone.page.locator('page-lock-lock');
      await screen.getByRole('button', { name: 'Unlock', exact: true }).click();
      await expect(screen.getByRole('status')).toContainText(['Unlocked']);
      // Asks the simulated lock itself, not just the screen.
      expect((await platform.device(shedDoor)).state.lock?.locked).toBe(false);
      // The application must also end the connection after unlocking. This is checked before
      // `close`, which would otherwise hide a connection left open.
      await expect.poll(async () => (await platform.device(shedDoor)).link).toBeUndefined();
      bluetooth.close();
    });
  });

test('shows what happened while it was in the background', async ({ phone, platform }) => {
  platform.expectLog(cloudFailure);
  await signIn(phone);
  await expect(counts(phone)).toHaveText(['2', '4', '7']);
  await phone.emit('App.pause');
  // The report is made while the broker is off, so it cannot arrive live. With the broker back,
  // the application has to ask for the state when it resumes.
  await platform.post('power', { broker: false });
  await platform.post('report', { device: board, payload: { relays: [1, 1, 1] } });
  await platform.post('power', { broker: true });
  await phone.emit('App.resume');
  // `nth(1)` is the number of those that are on; the report switches on one more, so 4 becomes 5.
  await expect(counts(phone).nth(1)).toHaveText('5');
});

test('reconnects; the back button does not close the offline screen', async ({
  phone,
  platform,
}) => {
  platform.expectLog(cloudFailure);
  await signIn(phone);
  await phone.setNetwork(false);
  await tabButton(phone.page, 'Settings').click();
  await expect(offline(phone)).toBeVisible();
  // Back closes other views, but here it would reveal pages that do not work without a connection.
  await phone.back();
  await expect(offline(phone)).toBeVisible();
  await phone.setNetwork(true);
  await expect(toast(phone.page, 'App is back Online!')).toBeVisible();
  await expect(offline(phone)).toHaveCount(0);
});

test('the back button closes the top view, and finally leaves the application', async ({
  phone,
}) => {
  const { page } = phone;
  await signIn(phone);
  await openSettings(phone, 'Rooms');
  await expect(title(page)).toHaveText('Rooms');
  await button(page, 'Kitchen').click();
  await expect(title(page)).toHaveText('Kitchen');
  await button(page, 'Delete Room').click();
  await expect(dialog(page)).toBeVisible();
  await phone.back();
  // One press closes one view: the dialog goes, and the room below it stays.
  await expect(dialog(page)).toHaveCount(0);
  await expect(title(page)).toHaveText('Kitchen');
  await phone.back();
  await expect(title(page)).toHaveText('Rooms');
  await phone.back();
  await expect(title(page)).toHaveText('Settings');

  await openSettings(phone, 'Devices');
  await button(page, 'Add Device').click();
  await expect(modal(page)).toBeVisible();
  await phone.back();
  // A modal counts as a view as well; the page of devices remains under it.
  await expect(page.locator('ion-modal')).toHaveCount(0);
  await tabButton(page, 'Home').click();
  await phone.back();
  // Nothing is left to close on the first tab, so the press goes to the system. The native call
  // follows a little later, hence the polling.
  await expect.poll(() => phone.callsOf('App.minimizeApp')).toHaveLength(1);
});

test('opens the list of a notification that was tapped while the application was closed', async ({
  phone,
}) => {
  await signIn(phone);
  await phone.close();
  const notification = { notificationId: '1', title: 'Somebody wants to join' };
  // Nobody listens while the application is closed. `retain` keeps the event until a listener is
  // added, as happens when a tap starts the application.
  await phone.emit(
    'OneSignalCapacitor.notificationClick',
    { notification, result: {} },
    { retain: true },
  );
  await phone.open();
  await expect(shown(phone.page)).toContainText('Noor Haddad asks to join');
});

test('shows who rings, and vibrates on a key press', async ({ phone }) => {
  const { page } = phone;
  await signIn(phone);
  expect(phone.callsOf('PushNotifications.register')).toHaveLength(1);
  // The texts are percent-encoded parameters: `ct=Front%20door` means "Front door", and
  // `cc=Somebody%20rings` is the "Somebody rings" that the dialog must show.
  const link = 'tuyaSmart://bell&ct=Front%20door&cc=Somebody%20rings';
  const data = { pushRecordId: 'ring-1', msgType: 'doorbell', devId: 'bell', link };
  await phone.emit('PushNotifications.pushNotificationReceived', { data });
  await expect(dialog(page)).toContainText('Somebody rings');
  await answerDialog(page, 'Cancel');
  await shown(page).getByRole('button', { name: 'POWER Living Room TV' }).click();
  // Neither the start nor the ring may have vibrated, as the one call must come from the key.
  await expect.poll(() => phone.callsOf('Haptics.vibrate')).toHaveLength(1);
});

test('writes an NFC tag, and runs its action when it is read', async ({ phone, platform }) => {
  await signIn(phone);
  await tabButton(phone.page, 'Devices').click();
  await tile(phone.page, 'Living Room').locator('.ring').click();
  await tile(phone.page, 'Fan').getByRole('button', { name: 'Settings' }).click();
  await row(phone, 'Add Switch to NFC').click();
  await phone.page.getByRole('button', { name: 'Turn ON' }).click();
  const screen = () => phone.page.locator('page-nfc-screen');
  // Delivers a tag with the given records. What happens depends on the application: it writes
  // while the screen waits for a tag, and otherwise runs what the tag says.
  const touchTag = (ndefMessage: unknown) =>
    phone.emit('CapacitorNfc.nfcEvent', { type: 'ndef', tag: { ndefMessage } });
  await expect(screen()).toContainText('Approach NFC tag to be detected!');
  // An empty message stands for a blank tag.
  await touchTag([]);
  await expect(screen()).toContainText('Writing to NFC Success!');
  // Kept to be presented again after the restart, so the test reads exactly what the application
  // wrote and needs no knowledge of the format.
  const [written] = phone.callsOf('CapacitorNfc.write');

  await phone.open();
  await expect(counts(phone)).toHaveText(['2', '4', '7']);
  // Tags are read only once the first screen is ready, so the phone is held to the tag again.
  await expect(async () => {
    // Trying again does not spoil the result, because "Turn ON" sets the relay to 1 whatever it
    // was. The short timeout ends an attempt that came too early.
    await touchTag(written!.options.records);
    await expect(screen().locator('h2')).toHaveText('Success!', { timeout: 2000 });
  }).toPass();
  // The fan is the board's second switch, hence index 1.
  expect((await platform.device(board)).state.switch?.relays[1]).toBe(1);
});

test('does what the tag says that opened it, once', async ({ phone, platform }) => {
  await signIn(phone);
  await phone.close();
  // `a4cf12000001-2` names the second switch, so `relays[1]` has to become 1.
  const record = { app: 'debrom', switch_id: `${board}-2`, room_id: null, switch_status: 1 };
  const text = JSON.stringify(record);
  // The event comes before the start and is retained, like the tag that launches the application.
  await phone.emit('LaunchTag.tag', { text }, { retain: true });
  await phone.open();
  const screens = phone.page.locator('page-nfc-screen');
  await expect(screens.locator('h2')).toHaveText('Success!');
  // The tag is still held to the phone when the plugin starts to look for tags.
  const payload = [...Buffer.from(text)];
  // The same text again, this time as the bytes of a record. It must not open a second screen.
  await phone.emit('CapacitorNfc.nfcEvent', { type: 'ndef', tag: { ndefMessage: [{ payload }] } });
  await expect(screens).toHaveCount(1);
  expect((await platform.device(board)).state.switch?.relays[1]).toBe(1);
});

test('asks before it reaches devices at home, and shows where to allow it later', async ({
  phone,
  platform,
}) => {
  platform.expectLog(cloudFailure);
  // The state of the permission, read by the first override and changed by the second. It goes
  // from "prompt" over "prompt-with-rationale", which is not yet a consent, to "granted".
  let lan = 'prompt';
  phone.natives['LanPermission.checkPermissions'] = () => ({ lan });
  phone.natives['LanPermission.requestPermissions'] = () => void (lan = 'prompt-with-rationale');
  await signIn(phone);
  await tabButton(phone.page, 'Devices').click();
  await expect(dialog(phone.page)).toContainText('even without internet');
  // The system's question may come only after the application's own explanation was confirmed.
  expect(phone.callsOf('LanPermission.requestPermissions')).toHaveLength(0);
  await answerDialog(phone.page, 'Okay');
  await expect.poll(() => phone.callsOf('LanPermission.requestPermissions')).toHaveLength(1);
  // Without the cloud and the broker, a tap on a switch needs the LAN and therefore the
  // permission.
  await platform.post('power', { cloud: false, broker: false });
  await phone.open();
  const { page } = phone;
  await tabButton(page, 'Devices').click();
  await switchButton(page, 'Water Heater').click();
  await expect(dialog(page)).toContainText('Nearby devices');
  await dialog(page).getByRole('button', { name: 'Open Settings' }).click();
  await expect.poll(() => phone.callsOf('NativeSettings.openAndroid')).toHaveLength(1);
  // No request may have been tried without the permission.
  expect(phone.callsOf('CapacitorHttp.request')).toHaveLength(0);
  // Neither a restart nor a resume follows, so the next tap has to check the permission again.
  lan = 'granted';
  await switchButton(page, 'Water Heater').click();
  await expect(switchButton(page, 'Water Heater')).toHaveAttribute('aria-pressed', 'true');
});

test('says when the phone refuses notifications, and opens its settings', async ({ phone }) => {
  const { page } = phone;
  let permission = false;
  phone.natives['OneSignalCapacitor.getPermission'] = () => ({ permission });
  // Plays the user who allows notifications in the settings: opening them is enough to change what
  // `getPermission` answers.
  phone.natives['NativeSettings.openAndroid'] = () => void (permission = true);
  await signIn(phone);
  await tabButton(page, 'Settings').click();
  await button(page, 'Profile Settings').click();
  await row(phone, 'Prefrences').click();
  const refusal = shown(page).getByText('This phone does not allow notifications.');
  await refusal.click();
  await expect.poll(() => phone.callsOf('NativeSettings.openAndroid')).toHaveLength(1);
  await phone.emit('App.pause');
  // Coming back to the application is what makes it ask for the permission again.
  await phone.emit('App.resume');
  await expect(refusal).toHaveCount(0);
});

test('signs in and out for notifications only when their provider is ready', async ({ phone }) => {
  const { page } = phone;
  const done: string[] = [];
  const isReady = Promise.withResolvers<void>();
  // The initialization stays pending until the test resolves it, after the user has already signed
  // out.
  phone.natives['OneSignalCapacitor.initialize'] = () => isReady.promise;
  for (const call of ['login', 'logout'])
    phone.natives[`OneSignalCapacitor.${call}`] = () => void done.push(call);
  await signIn(phone);
  await openSettings(phone, 'Logout');
  await dialog(page).getByRole('button', { name: 'Yes' }).click();
  await page.waitForURL(/login/);
  // Both calls have to wait, even though signing out is complete on the screen.
  expect(done).toEqual([]);
  isReady.resolve();
  // They are made up for in their original order; the reverse would leave the user signed in at
  // the provider.
  await expect.poll(() => done).toEqual(['login', 'logout']);
});

test('scans the code of a new device', async ({ phone }) => {
  const { page } = phone;
  await signIn(phone);
  await openSettings(phone, 'Devices');
  await selectDeviceType(page, 'Motor Controller');
  // A scan that ends without a code is reported and leaves the setup open, so the next tap can
  // scan again.
  phone.natives['CapacitorBarcodeScanner.scanBarcode'] = rejectWith('Left', 'OS-PLUG-BARC-0006');
  await tapInModal(page, 'Scan QR Code');
  await expect(toast(page, 'Invalid')).toBeVisible();
  // An entry can be a plain answer as well as a function.
  phone.natives['CapacitorBarcodeScanner.scanBarcode'] = { ScanResult: 'a4cf12000104__8765' };
  await tapInModal(page, 'Scan QR Code');
  await expect(modal(page)).toContainText('a4cf12000104');
});

test.describe('an iPhone', () => {
  test.use({ kind: 'ios' });

  test('reports a refused or missing position', async ({ phone }) => {
    const { page } = phone;
    // The application asks in a dialog of its own first; the native call follows its "Okay".
    const requestPosition = async () => {
      await button(page, 'Grab').click();
      await answerDialog(page, 'Okay');
    };
    await signIn(phone, 'noor');
    await button(page, 'New Home').click();
    phone.natives['Geolocation.getCurrentPosition'] = rejectWith('Denied', 'OS-PLUG-GLOC-0003');
    await requestPosition();
    await expect(dialog(page)).toContainText('No Permission Given');
    await answerDialog(page, 'Okay');
    // The old dialog has to be gone, or the next check could find its text.
    await expect(dialog(page)).toHaveCount(0);

    // A promise that never settles: the phone neither finds the position nor reports an error.
    phone.natives['Geolocation.getCurrentPosition'] = () => new Promise(() => undefined);
    // The clock is replaced before the request, so that the application's time limit runs on it
    // and no real waiting is needed.
    await page.clock.install();
    await requestPosition();
    // The refused attempt was the first call. Waiting for the second ensures that the request has
    // begun before the time is moved.
    await expect.poll(() => phone.callsOf('Geolocation.getCurrentPosition')).toHaveLength(2);
    // Thirty seconds have to be enough for the application to give up.
    await page.clock.fastForward(30_000);
    await expect(dialog(page)).toContainText('did not find its position');
  });

  test('names the permission that a new device may need, and opens its settings', async ({
    phone,
  }) => {
    const { page } = phone;
    // Every direct request fails, as when the system denies access to the local network.
    phone.natives['CapacitorHttp.request'] = rejectWith('Not allowed');
    await signIn(phone);
    await openSettings(phone, 'Devices');
    await selectDeviceType(page, 'Heavy Plug');
    await tapInModal(page, 'Skip');
    await modal(page).getByRole('checkbox').click();
    await page.clock.install();
    await tapInModal(page, 'Next');
    await expect(modal(page)).toContainText('Trying to contact the device');
    await expect(async () => {
      // A jump fires each due timer at most once, and the application may start new ones
      // afterwards, so the jump is repeated until the hint appears.
      await page.clock.fastForward(61_000);
      await expect(modal(page)).toContainText('Also check that Local Network is allowed');
    }).toPass();
    await tapInModal(page, 'Open Settings');
    await expect.poll(() => phone.callsOf('NativeSettings.openIOS')).toHaveLength(1);
  });

  test('deletes a lock although it cannot reset it', async ({ phone, platform }) => {
    const { page } = phone;
    await signIn(phone);
    await openSettings(phone, 'Devices');
    await openRoomSection(page, 'Other');
    await row(phone, 'Back Door').click();
    await row(phone, 'Delete Device').click();
    await answerDialog(page, 'Delete', 'Are You Sure?');
    // The second dialog comes because the lock could not be reset. It warns that deleting the
    // device does not withdraw its codes.
    await answerDialog(page, 'Delete', 'Its codes stay valid until it is reset at the door.');
    await expect(title(page)).toHaveText('Devices');
    const deletions = await platform.sent('cloud', 'userdevice/delete');
    // The list must have this one deletion. The body names both the user's entry, `ud-` and the
    // device id, and the lock itself.
    expect(deletions).toMatchObject([{ body: { id: 'ud-a4cf12000014', lockId: 'a4cf12000014' } }]);
  });

  test('says what it does not support, and offers alternatives', async ({ phone }) => {
    const { page } = phone;
    // Waits for the dialog to disappear, so that the next message is not confused with this one.
    const expectMessage = async (text: string) => {
      await expect(dialog(page)).toContainText(text);
      await answerDialog(page, 'Okay');
      await expect(dialog(page)).toHaveCount(0);
    };
    await signIn(phone);
    await tabButton(page, 'Devices').click();
    await tile(page, 'Gate').getByRole('button').first().click();
    await expectMessage('cannot show the streams of cameras');
    await tile(page, 'Back Door').getByRole('button').first().click();
    // Each name is a button on the page that the one before has opened, so the order is fixed.
    for (const name of ['Lock Settings', 'Passcodes', 'Add Passcode']) await tapInModal(page, name);
    await expect(button(page, 'Passcode Validity, Timed')).toBeVisible();
    await expect(shown(page)).toContainText('This phone cannot delete this passcode later');
    await button(page, 'Close').click();
    await expect(title(page)).toHaveText('Lock');
    // From the passcodes over the settings back to the tab.
    for (let step = 0; step < 3; step++) await button(page, 'Close').click();
    await tabButton(page, 'Scenes').click();
    await shown(page).getByRole('button', { name: 'Movie Night' }).click();
    await button(page, 'View').click();
    await button(page, 'Add to Siri Shortcuts').click();
    await expectMessage('cannot add shortcuts to Siri');

    await openSettings(phone, 'Devices');
    await shown(page).getByRole('button', { name: 'Add Device' }).click();
    // Pairs a type with the word in its message: "Lock Gateway" leads to "cannot reach locks".
    for (const [type, unsupported] of [
      ['Camera', 'cameras'],
      ['Lock Gateway', 'locks'],
    ] as const) {
      await tapInModal(page, type);
      await tapInModal(page, 'Next');
      // The setup stays at the choice of the type, so the next one can be tapped without opening
      // it again.
      await expectMessage(`cannot reach ${unsupported}`);
    }
    // Other platforms would configure it by broadcast.
    await tapInModal(page, 'Three Switches');
    await tapInModal(page, 'Next');
    // The number shows that a step was left out: where the device is put into configuration mode
    // first, "Register Device" is step 3.
    await expect(modal(page).locator('ion-title')).toHaveText('2. Register Device');
  });
});
