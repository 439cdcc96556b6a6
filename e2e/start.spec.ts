/*
 * Drives the app in a browser against a simulated platform and checks its redirects, its behaviour
 * while the cloud is away, token renewal, push notifications and the checks made at start.
 * `platform.post` changes the simulated phone, the power of the cloud or the faults of its
 * answers; the page is then operated, and the result is read from the page, from
 * `platform.world()` or from the requests listed by `platform.sent()`. The order matters: a fault
 * or power cut must be posted before the step that is meant to meet it, and after the steps that
 * still need a working cloud.
 */
import type { Page } from '@playwright/test';
import { expect, shown, tabButton, test, title } from './app.ts';
import type { Platform } from './app.ts';

/**
 * The locator also matches a hidden element, so a count of 0 means that the page has left the DOM,
 * not merely that it is covered.
 */
const offline = (page: Page) => page.locator('page-offline');

/** What the browser logs about requests that fail on purpose. */
const failedRequest = /Failed to load resource/;

const openSettings = (page: Page) => tabButton(page, 'Settings').click();

/**
 * Returns once the app has come to rest after signing in. Tests that cut the cloud or post faults
 * start here, so that requests still running from the start do not meet those failures.
 */
async function signInAndWait(platform: Platform, page: Page) {
  await platform.signIn(page);
  await expect(tabButton(page, 'Home')).toBeVisible();
  await page.waitForLoadState('networkidle');
  await expect(page.locator('ion-loading')).toHaveCount(0);
  // Ionic hides the root outlet from assistive technology while an overlay is open, and
  // `getByRole` skips hidden content. Without this wait, a following lookup by role could find
  // nothing.
  await expect(page.locator('ion-app > ion-router-outlet')).not.toHaveAttribute('aria-hidden');
}

/** Turns a lamp on as a Siri shortcut does. */
const runShortcut = async (platform: Platform) => {
  // The `!` only silences the type check. If the world has no such device, the next use of
  // `device` throws.
  const device = (await platform.world()).devices.find(
    ({ device_type }) => device_type === 'SW_3_REL',
  )!;
  // Switch number '1' is the first relay: it goes with index 0 of `switch_appliances` here and
  // with `relays[0]` in the offline test.
  const payload = {
    device: device.wd_id,
    userdevice: device._id,
    switch_no: '1',
    switch_state: 1,
    key: 1,
    mobId: '1',
    act_type: 'switch',
    id: device.switch_appliances[0]!._id,
  };
  await platform.post('phone', {
    shortcut: { type: 'switchAction', payload, successTxt: 'Turned on the lamp' },
  });
};

test('each path redirects users who may not see it', async ({ page, platform }) => {
  const { url } = platform;
  for (const path of ['/', '/app/settings', '/nowhere']) {
    await page.goto(url + path);
    await expect(page).toHaveURL(`${url}/login`);
  }
  await platform.signIn(page);
  // Signed in, the start page, the sign-up page and an unknown path below `/app` lead home. `goto`
  // loads the app anew, so the session has to survive a fresh start as well.
  for (const path of ['/', '/signup', '/app/nowhere']) {
    await page.goto(url + path);
    await expect(page).toHaveURL(`${url}/app/home`);
  }
  await page.goto(`${url}/app/settings`);
  await expect(tabButton(page, 'Settings')).toHaveAttribute('aria-selected', 'true');
  // The address is already this one right after `goto`. It is checked after the tab is selected,
  // because an earlier check could pass before a wrong redirect happens.
  await expect(page).toHaveURL(`${url}/app/settings`);
});

test('a user without a home is redirected to the setup screen', async ({ page, platform }) => {
  await platform.signIn(page, 'noor');
  await page.goto(`${platform.url}/app`);
  await expect(page).toHaveURL(`${platform.url}/setup`);
});

test('tapping another tab and immediately the current one again stays on the current one', async ({
  page,
  platform,
}) => {
  await platform.signIn(page);
  await expect(tabButton(page, 'Home')).toHaveAttribute('aria-selected', 'true');
  const currentTab = await tabButton(page, 'Home').elementHandle();
  // Both clicks run in one synchronous call inside the browser, so the switch to Scenes cannot
  // finish before Home is tapped. Two Playwright clicks would leave time between them. The current
  // tab is passed as an element handle because the function cannot use locators.
  await tabButton(page, 'Scenes').evaluate((other: HTMLElement, current) => {
    other.click();
    (current as HTMLElement).click();
  }, currentTab);
  // Home was selected before the taps too, so the checks below could pass too early. Waiting for
  // the network gives a wrong switch time to show.
  await page.waitForLoadState('networkidle');
  await expect(page).toHaveURL(/\/home$/);
  await expect(tabButton(page, 'Home')).toHaveAttribute('aria-selected', 'true');
  // The interrupted switch must not leave the tabs stuck, so an ordinary one has to work
  // afterwards.
  await tabButton(page, 'Scenes').click();
  await expect(title(page)).toHaveText('Scenes');
});

test('the application detects that the cloud is gone, and reconnects by itself', async ({
  page,
  platform,
}) => {
  platform.expectLog(failedRequest);
  await signInAndWait(platform, page);
  await platform.post('power', { cloud: false });
  await openSettings(page);
  // Exactly one: several requests may fail at once, but they must not stack several offline
  // screens.
  await expect(offline(page)).toHaveCount(1);
  // The cloud is still off, so this attempt must leave the offline screen open.
  await page.getByRole('button', { name: 'Retry' }).click();
  await expect(offline(page)).toBeVisible();
  // Nothing is clicked after this; the app has to notice the return of the cloud without help.
  await platform.post('power', { cloud: true });
  await expect(page.getByText('App is back Online!')).toBeVisible();
  await expect(offline(page)).toHaveCount(0);

  // The second outage takes the other way out, offline mode. There the offline screen is gone
  // although the cloud is still off, and the lamp must still be switchable.
  await platform.post('power', { cloud: false });
  await shown(page).getByRole('button', { name: 'Rooms' }).click();
  await page.getByRole('button', { name: 'Go to Offline Mode' }).click();
  await expect(shown(page)).toContainText('you can switch on/off');
  await expect(offline(page)).toHaveCount(0);
  await runShortcut(platform);
  await expect(page.getByText('Turned on the lamp')).toBeVisible();
  // The world is fetched again to see the state after the shortcut. A missing lamp gives
  // `undefined`, which fails the comparison with 1.
  const lamp = (await platform.world()).devices.find(
    ({ device_type }) => device_type === 'SW_3_REL',
  );
  expect(lamp?.state.switch?.relays[0]).toBe(1);
  await page.getByRole('button', { name: 'Okay' }).click();
  await openSettings(page);
  await tabButton(page, 'Home').click();

  const uploads = () => platform.sent('cloud', /offline_sync/);
  // Posted while the cloud is still off, so that the first upload after its return is refused.
  // Without `times` the fault is used up by one request, which is why the second upload gets 200.
  await platform.post('fault', { path: 'deviceevents/offline_sync', status: 500 });
  await platform.post('power', { cloud: true });
  await expect(page.locator('home-counters')).toBeVisible();
  await expect.poll(uploads).toHaveLength(2);
  // Reports the network once more after the successful upload. The list below must still have two
  // entries, since `toMatchObject` also compares the length of an array: an action uploaded again
  // would be a third one.
  await platform.post('phone', { network: true });
  await expect(offline(page)).toHaveCount(0);
  expect(await uploads()).toMatchObject([
    { status: 500 },
    { status: 200, body: { actions: [{ switch_no: '1' }] } },
  ]);
});

test('starting without the cloud shows the cached screens, and refreshes them when it is back', async ({
  page,
  platform,
}) => {
  platform.expectLog(/Failed to load|WebSocket|broker/);
  await signInAndWait(platform, page);
  // Locators are looked up at each use, so this one, made while Home is shown, also serves on the
  // Devices tab and after the reload.
  const room = shown(page).getByRole('group', { name: 'Living Room' });
  // The Devices tab is opened while the cloud still answers, so that there is something to show
  // from the cache later.
  await tabButton(page, 'Devices').click();
  await expect(room).toBeVisible();
  // The Study Lamp would be found on the LAN meanwhile.
  const devices = { a4cf1200000b: { lan: false } };
  await platform.post('power', { cloud: false, broker: false, devices });
  // A reload drops what the page holds in memory. With the cloud off, the rooms shown next have to
  // come from stored data.
  await page.reload();
  await expect(room).toBeVisible();
  await tabButton(page, 'Home').click();
  await expect(shown(page)).toContainText('you can switch on/off');
  await expect(offline(page)).toHaveCount(0);
  await platform.post('power', { cloud: true, broker: true });
  // The text of an array must match in number and order, so there have to be exactly three
  // counters. The longer timeout leaves the app time to reconnect by itself.
  await expect(page.locator('home-counters b')).toHaveText(['2', '4', '7'], { timeout: 10_000 });
});

test('a lost answer does not open the offline screen, and a form can be sent again', async ({
  page,
  platform,
}) => {
  platform.expectLog(failedRequest);
  await signInAndWait(platform, page);
  // Posted before the page is opened, so that loading the rooms meets the lost answer. Kitchen
  // must be offered nevertheless.
  await platform.post('fault', { path: 'rooms/allmyrooms', lost: true });
  await page.goto(`${platform.url}/app/settings/DisplayRoomsPage`);
  await shown(page).getByRole('button', { name: 'Kitchen' }).click();
  await shown(page).getByRole('button', { name: 'Edit' }).click();
  await page.getByRole('textbox', { name: 'Room Name' }).fill('Scullery');
  await platform.post('power', { cloud: false });
  await platform.post('phone', { network: true });
  // Waits until the app has recorded that it is offline. Clicking earlier would test a request
  // that fails on its way, not a form sent while the outage is known.
  await expect.poll(() => page.evaluate(() => localStorage.wubo_internet)).toBe('offline');
  const update = page.getByRole('button', { name: 'Update Room' });
  await update.click();
  await expect(page.getByText('No connection. Please try again.')).toBeVisible();
  // The offline screen would take the user away from the form; here it stays open with the name
  // typed in, and the second click sends it without filling it again.
  await expect(offline(page)).toHaveCount(0);
  await platform.post('power', { cloud: true });
  await update.click();
  await expect(shown(page)).toContainText('Scullery');
  // Two clicks but one request: the click made while the cloud was off must not be recorded or
  // repeated later.
  await expect.poll(() => platform.sent('cloud', /rooms\/myroom$/)).toHaveLength(1);
});

test('a dialog closes with the page below it', async ({ page, platform }) => {
  platform.expectLog(failedRequest);
  await signInAndWait(platform, page);
  // The failure is passed as a function because it must begin between filling in the form and
  // sending it. Any earlier, and the way to the dialog would fail already.
  const renameRoom = async (causeFailure: () => Promise<void>) => {
    await page.goto(`${platform.url}/app/settings/DisplayRoomsPage`);
    await shown(page).getByRole('button', { name: 'Kitchen' }).click();
    await shown(page).getByRole('button', { name: 'Edit' }).click();
    await page.getByRole('textbox', { name: 'Room Name' }).fill('Scullery');
    await causeFailure();
    await page.getByRole('button', { name: 'Update Room' }).click();
  };

  await renameRoom(() => platform.post('power', { cloud: false }));
  await page.getByRole('button', { name: 'Go to Offline Mode' }).click();
  await expect(page).toHaveURL(/\/app\/home$/);
  await expect(page.locator('ion-modal')).toHaveCount(0);

  await platform.post('power', { cloud: true });
  // The first fault refuses the token and the second refuses its renewal. With the first alone,
  // the app could sign in again in the background and the dialog would have no reason to close.
  await renameRoom(async () => {
    await platform.post('fault', { path: 'rooms/myroom', status: 401 });
    await platform.post('fault', { path: 'user/authenticate', status: 401 });
  });
  await expect(page).toHaveURL(/\/login$/);
  await expect(page.locator('ion-modal')).toHaveCount(0);
});

test('a token that is refused during use is renewed in the background', async ({
  page,
  platform,
}) => {
  platform.expectLog(failedRequest);
  await signInAndWait(platform, page);
  const signIns = async () => (await platform.sent('cloud', /user\/authenticate$/)).length;
  expect(await signIns()).toBe(1);

  // The first refusal arrives after the second one has already renewed the token.
  await platform.post('fault', { path: 'userdevices/mydevices', status: 401, delayMs: 1500 });
  await platform.post('fault', { path: 'rooms/allmyrooms', status: 401 });
  await page.goto(`${platform.url}/app/settings/DisplayRoomsPage`);
  await expect(page.getByText('Living Room').last()).toBeVisible();
  // One sign-in from the start and one renewal make 2. A renewal for the late refusal as well
  // would make 3.
  expect(await signIns()).toBe(2);
  await expect(page.locator('ion-alert')).toHaveCount(0);

  // Nine refusals are more than the app should use up by trying again, so neither the rooms nor
  // the renewal can succeed by repetition.
  await platform.post('fault', { path: 'rooms/allmyrooms', status: 401, times: 9 });
  await platform.post('fault', { path: 'user/authenticate', status: 401, times: 9 });
  await page.reload();
  await expect(page).toHaveURL(`${platform.url}/login`);
  await expect(page.getByRole('alertdialog')).toContainText('Your password was changed');
  // Opening the app again shows that the sign-out lasts and that the refused login is not picked
  // up from storage.
  await page.goto(`${platform.url}/app`);
  await expect(page).toHaveURL(`${platform.url}/login`);
});

test('a doorbell notification opens the video', async ({ page, platform }) => {
  await platform.post('phone', { platform: 'android' });
  await platform.signIn(page);
  const ring = { pushRecordId: 'ring-1', msgType: 'doorbell', devId: 'bell' };
  // The text of the dialog comes from the link: `ct=Front%20door` becomes its name, 'Front door',
  // and `cc=Somebody%20rings` its message.
  const link = 'tuyaSmart://bell&ct=Front%20door&cc=Somebody%20rings';
  await platform.post('phone', { push: { ...ring, link } });
  const notice = page.getByRole('alertdialog', { name: 'Front door' });
  await expect(notice).toContainText('Somebody rings');
  // The same push with the same record id arrives twice. It must not open a second dialog:
  // `notice` would then match two elements, and the click below would fail.
  await platform.post('phone', { push: { ...ring, link } });
  await notice.getByRole('button', { name: 'Open Video' }).click();
  await expect
    .poll(() => platform.sent('phone', 'live-view'))
    .toMatchObject([{ devId: 'bell', dpConfig: expect.stringContaining('pir_switch') as unknown }]);
  await expect(page.locator('ion-alert, ion-loading')).toHaveCount(0);

  // This push was opened on the phone itself, so the video has to start without a dialog in
  // between. It makes the second live view.
  await platform.post('phone', { openedPush: { ...ring, pushRecordId: 'ring-2' } });
  await expect.poll(() => platform.sent('phone', 'live-view')).toHaveLength(2);
});

test('a doorbell is shown above other dialogs, but not after signing out', async ({
  page,
  platform,
}) => {
  await platform.post('phone', { platform: 'android' });
  await platform.signIn(page);
  await tabButton(page, 'Settings').click();
  // The question whether to log out stays open during the following steps; it is the other dialog
  // that the doorbell has to cover.
  await shown(page).getByText('Logout', { exact: true }).click();
  const ring = (title: string) =>
    platform.post('phone', { push: { msgType: 'doorbell', devId: 'bell', title, body: 'Rings' } });
  await ring('Front door');
  const doorbellDialog = (name: string) => page.getByRole('alertdialog', { name });
  await expect(doorbellDialog('Front door')).toBeVisible();
  // A new ring replaces the dialog of the one before instead of being stacked on it.
  await ring('Back door');
  await expect(doorbellDialog('Back door')).toBeVisible();
  await expect(doorbellDialog('Front door')).toHaveCount(0);
  await doorbellDialog('Back door').getByRole('button', { name: 'Cancel' }).click();
  await expect(doorbellDialog('Back door')).toHaveCount(0);
  await ring('Front door');
  await expect(doorbellDialog('Front door')).toBeVisible();
  // The doorbell covers this button, so an ordinary click would wait in vain for it to be
  // reachable. A dispatched event skips that check.
  await doorbellDialog('Confirm Logout')
    .getByRole('button', { name: 'Yes' })
    .dispatchEvent('click');
  await expect(page).toHaveURL(/\/login$/);
  await expect(doorbellDialog('Front door')).toHaveCount(0);
});

test('a notification opens its list', async ({ page, platform }) => {
  await platform.post('phone', { platform: 'ios' });
  await platform.signIn(page);
  // Waits until the app has started push on the phone, and has done so once, before a notification
  // is posted.
  await expect.poll(() => platform.sent('phone', 'push-start')).toHaveLength(1);
  await platform.post('phone', { notification: { title: 'Somebody wants to join' } });
  await expect(shown(page)).toContainText('Noor Haddad asks to join');
  // Entries without a `view` become an empty array and drop out. The two that remain show that
  // opening the list is not counted as a view of its own.
  const views = (await platform.sent('phone', 'analytics')).flatMap(({ view }) => view ?? []);
  expect(views).toEqual(['/login', '/app/home']);

  // What was opened from the list closes.
  await shown(page).getByText('Noor Haddad asks to join').click();
  await expect(page.locator('ion-alert')).toBeVisible();
  await platform.post('phone', { notification: { title: 'Somebody wants to join' } });
  await expect(page.locator('ion-alert')).toHaveCount(0);
  await expect(shown(page)).toContainText('Noor Haddad asks to join');
});

test('notifications for a signed-out user are not shown', async ({ page, platform }) => {
  await platform.post('phone', { platform: 'android' });
  await page.goto(`${platform.url}/login`);
  // Push starts without a signed-in user too. Waiting for it makes sure that the messages below
  // are ignored by choice, not because nobody was listening yet.
  await expect.poll(() => platform.sent('phone', 'push-start')).toHaveLength(1);
  const ring = { msgType: 'doorbell', devId: 'bell', title: 'Front door', body: 'Somebody rings' };
  await platform.post('phone', { push: ring });
  await platform.post('phone', { notification: { title: 'Somebody wants to join' } });
  // That nothing appears cannot be awaited. Without this pause the count of 0 would pass at once,
  // before a dialog had time to open.
  await page.waitForTimeout(500);
  await expect(page.locator('ion-alert, ion-modal')).toHaveCount(0);
});

test.describe('the own brand', () => {
  // A fault with status 200 is no failure but a replaced answer; it lets a test choose what the
  // cloud says about versions and maintenance.
  const meta = (more: object) => ({ path: 'ping/meta', status: 200, body: more });

  test('offers an optional update', async ({ page, platform }) => {
    await platform.post('phone', { platform: 'android' });
    await platform.post('fault', meta({ android_app_version: '2.100.0' }));
    await page.goto(platform.url);
    await expect(page).toHaveURL(/\/slides$/);
    const offer = page.getByRole('alertdialog', { name: 'App Update Available' });
    await offer.getByRole('button', { name: 'Update' }).click();
    await expect.poll(() => platform.sent('phone', 'link')).toHaveLength(1);
    // An optional update stays a dialog; the page that blocks the app must not appear.
    await expect(page.locator('page-update')).toHaveCount(0);
  });

  test('enforces a required update', async ({ page, platform }) => {
    await platform.post('phone', { platform: 'ios' });
    await platform.post('fault', meta({ ios_app_version: '2.3.0', update_mandate_ios: 1 }));
    await page.goto(platform.url);
    await expect(page.getByRole('heading', { name: 'Update Required' })).toBeVisible();
    // Escape must not get the user past a required update; the button below still has to be there
    // afterwards.
    await page.keyboard.press('Escape');
    await page.getByRole('button', { name: 'Update Now' }).click();
    await expect.poll(() => platform.sent('phone', 'link')).toHaveLength(1);
  });

  test('shows maintenance until it ends', async ({ page, platform }) => {
    const closed = meta({ server_maintenance: 1, android_app_version: '9.0.0' });
    // The first load and the first Retry use up the two answers, so the second Retry gets the
    // ordinary one.
    await platform.post('fault', { ...closed, times: 2 });
    await page.goto(platform.url);
    const heading = page.getByRole('heading', { name: 'Under Maintenance' });
    const retry = page.getByRole('button', { name: 'Retry' });
    await expect(heading).toBeVisible();
    await retry.click();
    // The heading is still visible from the first load. Waiting for the second request makes the
    // next check speak about the new answer.
    await expect.poll(() => platform.sent('cloud', 'ping/meta')).toHaveLength(2);
    await expect(heading).toBeVisible();
    await retry.click();
    await expect(heading).toHaveCount(0);
  });
});
