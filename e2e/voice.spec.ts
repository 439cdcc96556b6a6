/*
 * Browser tests for the ways to operate the home without its normal screens: NFC tags, Siri
 * shortcuts, and the linking and naming for voice assistants. The `platform` fixture simulates the
 * phone, the cloud and the devices, and records what each was sent. The NFC tests follow one path:
 * write a tag through the app, read the written record back with `written`, then present it again
 * with `touchTag` and look at the relay or the request. They install a controllable clock before
 * the sign-in, because touches close to each other count as one and the tests must step over that
 * span.
 */
import type { Page } from '@playwright/test';
import {
  answerDialog,
  button,
  dialog,
  expect,
  shown,
  tabButton,
  test,
  tile,
  title,
} from './app.ts';
import type { Platform } from './app.ts';

const board = 'a4cf12000001';

/**
 * Several of these screens can be open on top of each other, for example when a tag is read while
 * the writing screen is open. The last one is the one in front.
 */
const tagScreen = (page: Page) => page.locator('page-nfc-screen').last();
const row = (page: Page, text: string | RegExp) => shown(page).locator('ui-row', { hasText: text });
const touchTag = (platform: Platform, nfc: unknown) => platform.post('phone', { nfc });
const written = async (platform: Platform) =>
  (await platform.sent('phone', 'write-tag')).map(({ record }) => record);
/**
 * Takes the number of the switch, counted from 1, while the relays are counted from 0. It reads
 * the simulated device, so it shows what really happened and not what the page claims.
 */
const readRelay = async (platform: Platform, no: number) => {
  const { devices } = await platform.world();
  return devices.find(({ wd_id }) => wd_id === board)!.state.switch!.relays[no - 1];
};

/**
 * Ends with the press on 'Add Switch to NFC', so the choice of an action is open when it returns.
 * Pass '' as the room for a switch whose tile is directly on the Devices tab.
 */
async function openSwitch(page: Page, name: string, room = 'Living Room') {
  await tabButton(page, 'Devices').click();
  if (room) await tile(page, room).locator('.ring').click();
  await tile(page, name).getByRole('button', { name: 'Settings' }).click();
  await row(page, 'Add Switch to NFC').click();
}

const pick = (page: Page, action: string) =>
  page.locator('ion-action-sheet').getByRole('button', { name: action }).click();

test('an NFC tag switches its output, and is written only after an action was chosen', async ({
  page,
  platform,
}) => {
  await page.clock.install();
  await platform.post('phone', { platform: 'android' });
  await platform.signIn(page);
  await openSwitch(page, 'Fan');
  await expect(page.locator('ion-action-sheet')).toContainText('Select Switch Action');
  // A tag touched while the choice is open, or after it was cancelled, must stay unwritten, as
  // there is no action to store yet.
  await touchTag(platform, {});
  await pick(page, 'Cancel');
  await touchTag(platform, {});
  await expect(tagScreen(page).locator('ui-row')).toHaveText(['Switch Action']);
  expect(await written(platform)).toEqual([]);

  await tagScreen(page).locator('ui-row').click();
  await pick(page, 'Turn ON');
  await expect(tagScreen(page)).toContainText('Approach NFC tag to be detected!');
  await touchTag(platform, {});
  await expect(tagScreen(page)).toContainText('Writing to NFC Success!');
  const [record] = await written(platform);
  expect(record).toMatchObject({ room_id: expect.any(String), switch_status: 1, app: 'debrom' });
  // `toMatchObject` would let additional fields pass, so the complete list of keys is checked too,
  // including their order.
  expect(Object.keys(record as object)).toEqual(['switch_id', 'room_id', 'switch_status', 'app']);
  // Writing the tag must not already perform its action.
  expect(await readRelay(platform, 2)).toBeFalsy();

  // The tag is still at the phone and is written again; a second later its action runs.
  await page.clock.fastForward(1100);
  await touchTag(platform, record);
  await expect.poll(() => readRelay(platform, 2)).toBeTruthy();
  await expect(tagScreen(page)).toContainText('Success!');
  // The screen with the result opened above the writing screen, so closing it leaves one, which
  // has to be closed as well.
  await button(page, 'Close').click();
  await expect(page.locator('page-nfc-screen')).toHaveCount(1);
  await button(page, 'Close').click();

  const sent = async () => (await platform.sent('cloud', 'deviceevents/switch')).length;
  // The successful touch above has sent a request already, so only the difference counts.
  const before = await sent();
  // Only the numbers 0 and 1 are actions. The text '1' must be rejected like a missing value, and
  // no request may go to the cloud for it.
  for (const switch_status of [null, undefined, '1', 2]) {
    // Earlier events belong to the same touch.
    await page.clock.fastForward(600);
    await touchTag(platform, { ...(record as object), switch_status });
    await expect(tagScreen(page)).toContainText('No action is stored on this tag.');
    await button(page, 'Close').click();
    await expect(page.locator('page-nfc-screen')).toHaveCount(0);
  }
  expect(await sent()).toBe(before);
});

test('a tag works for a switch without a room', async ({ page, platform }) => {
  await page.clock.install();
  await platform.post('phone', { platform: 'android' });
  await platform.signIn(page);
  await openSwitch(page, 'Water Heater', '');
  await pick(page, 'Turn ON');
  await touchTag(platform, {});
  await expect(tagScreen(page)).toContainText('Writing to NFC Success!');
  await button(page, 'Close').click();
  await page.clock.fastForward(1100);
  // Presents exactly the record that the app wrote, so the test also covers how a switch without a
  // room is stored and found again.
  await touchTag(platform, (await written(platform))[0]);
  // The exact text of the heading tells a performed action from 'Writing to NFC Success!', which
  // contains the same word.
  await expect(tagScreen(page).locator('h2')).toHaveText('Success!');
});

test('a tag works after its switch has moved, and after the writing screen was closed', async ({
  page,
  platform,
}) => {
  await page.clock.install();
  await platform.post('phone', { platform: 'android' });
  await platform.signIn(page);
  await openSwitch(page, 'Fan');
  await pick(page, 'Turn ON');
  await expect(tagScreen(page)).toContainText('Approach NFC tag');
  // The action was chosen but the screen is closed before a tag came. The check at the end of the
  // test shows that later touches are then only read and never written.
  await button(page, 'Close').click();
  await expect(page.locator('page-nfc-screen')).toHaveCount(0);

  const { _id: id, switch_appliances } = await platform.device(board);
  // Another user moves the device to the study, while the tag below keeps naming the living room.
  // The switch must be found by its own id.
  await platform.ask('ravi', 'userdevices/userdevice', { id, room_id: 'study' });
  const fan = { app: 'debrom', switch_id: switch_appliances[1]!._id, room_id: 'living-room' };
  await touchTag(platform, { ...fan, switch_status: 1 });
  await expect(tagScreen(page).locator('h2')).toHaveText('Success!');
  expect(await readRelay(platform, 2)).toBeTruthy();
  // The next tag replaces the screen.
  await page.clock.fastForward(600);
  // The opposite action makes the second touch visible at the relay. The first result was not
  // closed, so a count of 1 shows that the new screen took its place.
  await touchTag(platform, { ...fan, switch_status: 0 });
  await expect.poll(() => readRelay(platform, 2)).toBeFalsy();
  await expect(page.locator('page-nfc-screen')).toHaveCount(1);
  expect(await written(platform)).toEqual([]);
});

test('a tag plays its scene, and disabled NFC and locked tags are reported', async ({
  page,
  platform,
}) => {
  await page.clock.install();
  await platform.post('phone', { platform: 'android', nfcStatus: 'NFC_DISABLED' });
  await platform.signIn(page);
  await tabButton(page, 'Scenes').click();
  await shown(page).getByRole('button', { name: 'Movie Night' }).click();
  await button(page, 'View').click();
  await button(page, 'Add Scene to NFC').click();
  await answerDialog(page, 'Open Settings');
  await expect.poll(() => platform.sent('phone', 'nfc-settings')).toHaveLength(1);
  await expect(tagScreen(page)).toContainText('Enable NFC Settings and try again!');
  // NFC works from here on, but the tags refuse to be written. This is a failure of a different
  // kind, with its own message, and it too must allow another try on the same screen.
  await platform.post('phone', { nfcStatus: 'NFC_OK', lockedTags: true });
  await button(page, 'Try again').click();
  await expect(tagScreen(page)).toContainText('Approach NFC tag');
  await touchTag(platform, {});
  await expect(tagScreen(page)).toContainText('Unable to write on tag try again');
  await platform.post('phone', { lockedTags: false });
  await button(page, 'Try again').click();
  // The waiting text shows that the new attempt has begun, so the next touch belongs to it and not
  // to the failed one.
  await expect(tagScreen(page)).toContainText('Approach NFC tag');
  await touchTag(platform, {});
  await expect(tagScreen(page)).toContainText('Writing to NFC Success!');
  await button(page, 'Close').click();
  await expect(page.locator('page-nfc-screen')).toHaveCount(0);

  await page.clock.fastForward(1100);
  const [record] = await written(platform);
  expect(Object.keys(record as object)).toEqual(['sceneId', 'app']);
  await touchTag(platform, record);
  await expect(tagScreen(page).locator('h2')).toHaveText('Success!');
  const [played] = await platform.sent('cloud', 'scenes/trigger');
  // The field `app` is only for recognising the tag. The cloud gets the scene's id alone.
  expect(played?.body).toEqual({ sceneId: (record as { sceneId: string }).sceneId });

  // The result is unknown after a lost answer.
  await button(page, 'Close').click();
  await page.clock.fastForward(600);
  // Allows the console messages of both failures that follow: the lost answer now, and the request
  // for the deleted scene at the end.
  platform.expectLog(/ERR_EMPTY_RESPONSE|404/);
  await platform.post('fault', { path: 'scenes/trigger', lost: true });
  await touchTag(platform, record);
  // The scene may have been played or not, so the screen must claim neither success nor failure.
  await expect(tagScreen(page).locator('h2')).toHaveText('No answer came. See whether it worked.');
  await button(page, 'Close').click();

  await button(page, 'Add Scene to NFC').click();
  await expect(tagScreen(page)).toContainText('Approach NFC tag');
  // The scene disappears while the app waits for a tag. The touch must then close the screen with
  // a message, since a tag for it would be useless.
  await platform.ask('ravi', 'scenes/delete', record as object);
  await touchTag(platform, {});
  await expect(page.locator('ion-toast', { hasText: 'This scene was deleted.' })).toBeVisible();
  await expect(tagScreen(page)).toHaveCount(0);
  await page.clock.fastForward(1100);
  // A tag written earlier outlives its scene, so reading it has to give the reason instead of a
  // general error.
  await touchTag(platform, record);
  await expect(tagScreen(page).locator('h2')).toHaveText('This scene was deleted.');
});

test('a Siri shortcut switches its output, and is removed when the user signs out', async ({
  page,
  platform,
}) => {
  await platform.post('phone', { platform: 'ios' });
  await platform.signIn(page);
  const donatedShortcuts = async () => platform.sent('phone', 'donate-shortcut');
  const fan = async () =>
    (await donatedShortcuts()).find(({ title: said }) => said === 'Turn on Fan in Living Room');
  // The shortcuts are handed to the phone some time after the sign-in, so the test waits until the
  // one for the fan has arrived.
  await expect.poll(fan).toBeTruthy();
  // A shortcut without this application's data.
  await platform.post('phone', { shortcut: null });
  // Returns the data exactly as the app handed it over, as the phone does when the user runs the
  // shortcut.
  await platform.post('phone', { shortcut: (await fan())!.userInfo });
  await expect(dialog(page)).toContainText('Turned on Fan');
  expect(await readRelay(platform, 2)).toBeTruthy();
  await answerDialog(page, 'Okay');

  await tabButton(page, 'Settings').click();
  await row(page, 'Logout').click();
  await answerDialog(page, 'Yes');
  await page.waitForURL(/login/);
  // The pattern fits both 'donate-shortcut' and 'remove-shortcuts'. The last event has to be the
  // removal; a donation after it would leave shortcuts of a user who has signed out.
  const lastShortcutEvent = async () => (await platform.sent('phone', /shortcuts?$/)).at(-1)?.did;
  await expect.poll(lastShortcutEvent).toBe('remove-shortcuts');
});

test.describe('a request to link accounts', () => {
  const assistant = {
    packageName: 'com.google.android.googlequicksearchbox',
    certificate:
      'C6:B3:82:95:BD:3C:5C:8A:ED:70:62:55:3F:17:20:8A:9D:4B:CD:71:7F:57:84:F3:C4:A2:D5:8F:78:6A:75:C6',
  };
  const screen = (page: Page) => page.locator('page-app-flip');
  const linkResults = async (platform: Platform) =>
    (await platform.sent('phone', 'hand-back')).map(({ value }) => value);

  test('is approved after the sign-in', async ({ page, platform }) => {
    // The request is there before anybody is signed in. It has to survive the sign-in and open its
    // screen afterwards.
    await platform.post('phone', { platform: 'android', accountLink: assistant });
    await platform.signIn(page);
    await expect(screen(page)).toContainText('Link your account with google');
    await button(page, 'Agree and Link').click();
    await expect(page.locator('ion-toast')).toContainText('has your answer');
    const [code] = (await platform.world()).codes;
    // The code handed to the other application must be the one that the cloud issued.
    expect(await linkResults(platform)).toMatchObject([{ code: code!.otp }]);
    await button(page, 'Close').click();
    await expect(screen(page)).toHaveCount(0);
    // Closing after the answer must not count as a refusal, so there is still a single result.
    expect(await linkResults(platform)).toHaveLength(1);
  });

  test('is refused by the user or fails', async ({ page, platform }) => {
    await platform.signIn(page);
    await platform.post('phone', { platform: 'android', accountLink: assistant });
    // The user is signed in already, so the reload lets the app start again with the request
    // waiting.
    await page.reload();
    platform.expectLog(/500/);
    await platform.post('fault', { path: 'oauth/code/jwt', status: 500, body: { err: 'Busy' } });
    await button(page, 'Agree and Link').click();
    await answerDialog(page, 'Okay');
    // The failure is reported to the other application with its status, while the screen stays
    // open for the user to decide.
    await expect.poll(() => linkResults(platform)).toMatchObject([{ status: 500 }]);
    // A double click must hand back one refusal only. The first result, the one with status 500,
    // is cut off before the comparison, and an empty object stands for the refusal.
    await button(page, 'Cancel').dblclick();
    await expect(screen(page)).toHaveCount(0);
    expect((await linkResults(platform)).slice(1)).toEqual([{}]);
  });

  test('is ignored if it comes from an unknown application', async ({ page, platform }) => {
    await platform.signIn(page);
    // The package name stays the right one and only the certificate differs, so the name alone
    // must not be enough to open the screen.
    const accountLink = { ...assistant, certificate: 'aa'.repeat(32) };
    await platform.post('phone', { platform: 'android', accountLink });
    await page.reload();
    await expect(title(page)).toBeVisible();
    // A check for zero screens passes at once, so the app first gets half a second in which the
    // screen could appear.
    await page.waitForTimeout(500);
    await expect(screen(page)).toHaveCount(0);
  });
});

test('the voice assistants’ screens show instructions and configure Alexa’s names', async ({
  page,
  platform,
}) => {
  await platform.signIn(page);
  await tabButton(page, 'Settings').click();
  await row(page, 'Voice Control').click();
  await row(page, 'Google Assistant').click();
  await expect(shown(page)).toContainText('Control Debrom Devices using Google Assistant!');
  await button(page, 'How To Use?').click();
  await expect(title(page)).toHaveText('Google Instructions');
  await shown(page).locator('ion-back-button').click();
  await row(page, 'Amazon Alexa').click();
  await button(page, 'Configure').click();
  await expect(title(page)).toHaveText('Configure Alexa');

  const device = (name: string) => shown(page).locator('ion-item', { hasText: name });
  platform.expectLog(/ERR_CONNECTION_RESET/);
  // Makes the board unreachable in the local network, so one device fails while the others can be
  // registered. The result must be shown for each device separately.
  await platform.post('power', { devices: { [board]: { lan: false } } });
  await button(page, 'Configure').click();
  const boxes = shown(page).locator('ion-checkbox');
  for (const box of await boxes.all()) await box.click();
  const studyLamp = async () =>
    (await platform.world()).devices.find(({ device_name }) => device_name === 'Study Lamp')!;
  // The other user renames the lamp while this page is open and still holds the old name. The
  // device has to receive the new one, joined with its room.
  const { wd_id } = await studyLamp();
  await platform.ask('ravi', 'userdevices/switch', { id: `${wd_id}-1`, name: 'Reading Lamp' });
  await button(page, 'Configure').click();
  await expect(
    device('Living Room Board').getByRole('img', { name: 'Not registered' }),
  ).toBeVisible();
  // Names are matched in part and without regard to case, so without `exact` this would also find
  // 'Not registered'.
  await expect(
    shown(page).getByRole('img', { name: 'Registered', exact: true }).first(),
  ).toBeVisible();
  // The current name, not the one from when the page opened.
  expect((await studyLamp()).device_config).toMatchObject({
    alexa_device1: 'Reading Lamp in Study',
  });
  // Changing the selection of a device clears its old result, so no mark may remain beside it.
  await device('Living Room Board').locator('ion-checkbox').click();
  await expect(device('Living Room Board').getByRole('img')).toHaveCount(0);
});
