/*
 * Follows homes through the application: creating, joining, entering, editing, transferring,
 * leaving and deleting them, including refusals, lost answers and changes made on another phone.
 * Tests act on the page as one user, while platform.ask makes changes as a named user behind the
 * page's back and platform.post sets faults and the phone's state. Two values must be told apart:
 * the home in use, which the page keeps in its local storage, and the default home, which is saved
 * in the user's account. Double clicks are followed by counts of requests or dialogs, to show that
 * an action ran once.
 */
import type { Page } from '@playwright/test';
import {
  answerDialog,
  button,
  dialog,
  expect,
  holdAnswer,
  shown,
  test,
  title,
  toast,
  dismissLoader,
} from './app.ts';
import type { Platform } from './app.ts';

/**
 * Expects the "Settings" tab to be at its first page, since the tab keeps the page that was last
 * open in it. The final wait keeps later clicks from hitting the page that is being left.
 */
async function openHomes(page: Page) {
  await page.getByRole('tab', { name: 'Settings' }).click();
  await shown(page).getByRole('button', { name: 'Homes', exact: true }).click();
  await expect(shown(page).getByText('All your registered homes')).toBeVisible();
}

/**
 * A name given as a string matches any part of a button's label, so "Lake House" also finds an
 * entry that has "Default" or "Entered home:" around it.
 */
async function openHome(page: Page, name: string) {
  await openHomes(page);
  await shown(page).getByRole('button', { name }).click();
  await expect(shown(page).getByText('Home Details')).toBeVisible();
}

/**
 * Needs the page of the home to be open already, as openHome leaves it. It ends on the dashboard,
 * so callers that go on with the home must select "Settings" again.
 */
async function enterHome(page: Page, name: string) {
  await shown(page)
    .getByRole('button', { name: /^Enter Home/ })
    .click();
  await answerDialog(page, 'Enter Home');
  await expect(page.getByText(`Entered into ${name}`)).toBeVisible();
  await page.waitForURL(/app\/home/);
}

/**
 * Gives the id of the home in use, or null if none is stored. This is independent of the account's
 * default home.
 */
const currentHome = (page: Page) => page.evaluate(() => localStorage.getItem('current_home'));

/**
 * Looks in the simulator's data, not on the page, and gives undefined if no home has the name.
 */
const findHome = async (platform: Platform, name: string) =>
  (await platform.world()).homes.find(({ display_name }) => display_name === name);

/** The changes that were saved to the account. */
const savedProfiles = async (platform: Platform) =>
  (await platform.sent('cloud', /users\/me/)).flatMap(({ method, body }) =>
    method === 'PUT' ? [body] : [],
  );

test('a user without a home creates one at the phone’s position and opens its dashboard', async ({
  page,
  platform,
}) => {
  await platform.signIn(page, 'noor');
  await button(page, 'New Home').click();
  await expect(button(page, 'Create Home')).toBeDisabled();
  const name = shown(page).getByRole('textbox', { name: 'Name' });
  // This text has 16 characters, one more than allowed. "Harbour House 1" below has exactly 15 and
  // must be accepted.
  await name.fill('A name too long.');
  await button(page, 'Create Home').click();
  await expect(page.getByText('name must not exceed 15 characters')).toBeVisible();

  // Without a position the grab ends in an error dialog after the confirmation, so two dialogs are
  // answered before a second attempt.
  await platform.post('phone', { position: null });
  await button(page, 'Grab').click();
  await answerDialog(page, 'Okay');
  await expect(dialog(page).getByText('No Permission Given')).toBeVisible();
  await answerDialog(page, 'Okay');
  await expect(dialog(page)).toHaveCount(0);
  await platform.post('phone', { position: { latitude: -33.8688, longitude: 151.2093 } });
  await button(page, 'Grab').click();
  await answerDialog(page, 'Okay');
  await expect(shown(page).getByRole('img', { name: 'taken' }).first()).toBeVisible();

  await name.fill('Harbour House 1');
  await button(page, 'Create Home').dblclick();
  await page.waitForURL(/app\/home/);
  // The double click must lead to a single request. The coordinates travel as strings although the
  // phone reports numbers.
  expect(await platform.sent('cloud', /homes\/new/)).toMatchObject([
    { body: { display_name: 'Harbour House 1', lati: '-33.8688', longi: '151.2093' } },
  ]);
  const home = await findHome(platform, 'Harbour House 1');
  const noor = (await platform.world()).users.find(({ _id }) => _id === 'noor');
  // A first home becomes the default one without being asked for.
  expect(noor?.default_home).toBe(home?._id);
});

test('a new user creates a home and accepts another user who finds it', async ({
  browser,
  page,
  platform,
}) => {
  const field = (name: string) => shown(page).getByRole('textbox', { name, exact: true });
  await page.goto(`${platform.url}/login`);
  await button(page, 'Create New Account').tap();
  await field('Name').fill('Zoë Nair');
  await field('Email').fill('zoe+home@maple.example');
  await field('Mobile Number').fill('9876543210');
  await field('Password').fill('garden-gate');
  await field('Repeat Password').fill('garden-gate');
  await button(page, 'Sign Up').tap();
  // The code comes from the simulator's data, as no message reaches the test.
  await field('OTP').fill((await platform.world()).codes[0]!.otp);
  await button(page, 'Submit').tap();

  await button(page, 'New Home').tap();
  await field('Name').fill('Maple House');
  await button(page, 'Grab').tap();
  await answerDialog(page, 'Okay');
  await expect(shown(page).getByRole('img', { name: 'taken' }).first()).toBeVisible();
  await button(page, 'Create Home').tap();
  await page.waitForURL(/app\/home/);
  await expect(shown(page)).toContainText('Maple House');
  const home = await findHome(platform, 'Maple House');
  // The test sets no position, so this is the one the simulated phone starts with.
  expect(home).toMatchObject({ lati: '12.971598', other_users: [] });

  // A page made from the browser has its own context, hence its own storage and session, so two
  // users can be signed in side by side. Taps need touch to be enabled in it.
  const other = await browser.newPage({ hasTouch: true });
  platform.watch(other);
  await platform.signIn(other, 'noor');
  const recheck = shown(other).getByRole('button', { name: 'Recheck approval' });
  // Rechecking before any approval must report that nothing was joined. The same button succeeds
  // later in the test.
  await recheck.tap();
  await expect(other.getByText('No homes joined')).toBeVisible();
  await button(other, 'Join Home').dblclick();
  const modal = other.locator('page-join-home-search');
  await expect(modal).toHaveCount(1);
  const text = modal.getByRole('textbox', { name: 'email or phone' }).first();
  // The plus sign and the ampersand have a meaning in a query string. They have to arrive encoded,
  // as "nobody%2B1%262", which is checked below.
  await text.fill('nobody+1&2@debrom.example');
  await modal.getByRole('button', { name: 'Search' }).tap();
  // The end of the text is part of the pattern because "Found 0 Home" would also match a wrong
  // plural.
  await expect(modal.getByRole('status')).toHaveText([/Found 0 Home\s*$/]);
  await text.fill('ravi@debrom.example');
  await text.press('Enter');
  await expect(modal.getByRole('status')).toHaveText([/Found 2 Homes/]);
  // One request was sent long ago.
  await expect(modal.getByRole('button', { name: 'Request sent' })).toBeDisabled();
  await text.fill('zoe+home@maple.example');
  await modal.getByRole('button', { name: 'Search' }).tap();
  await expect(modal.getByRole('status')).toHaveText([/Found 1 Home\s*$/]);
  await modal.getByRole('button', { name: 'Request', exact: true }).dblclick();
  await expect(dialog(other).getByText('Join Request Sent to Prime User')).toBeVisible();
  await answerDialog(other, 'Okay');
  await expect(modal.getByRole('button', { name: 'Request sent' })).toBeDisabled();
  await modal.getByRole('button', { name: 'Close' }).tap();
  // Covers the double click on "Request": the second click must not send another one.
  expect(await platform.sent('cloud', /request_join/)).toHaveLength(1);
  expect(await platform.sent('cloud', /searchstr=nobody%2B1%262/)).toHaveLength(1);

  // Back on the first page, where the creator of the home is still signed in and can approve the
  // request.
  await openHome(page, 'Maple House');
  await shown(page).getByRole('button', { name: 'Users' }).tap();
  await shown(page).getByRole('button', { name: 'Noor Haddad' }).tap();
  await button(page, 'Approve User').tap();
  await expect(page.getByText('Request Approved!')).toBeVisible();

  await recheck.dblclick();
  await other.waitForURL(/app\/home/);
  await expect(shown(other)).toContainText('Maple House');
  // The joined home is also saved as a default in the account. The request may follow the
  // navigation, so the record is polled.
  await expect.poll(() => savedProfiles(platform)).toContainEqual({ default_home: home?._id });
  await other.close();
});

test('a new member sees the home when the phone wakes, and at the next start', async ({
  browser,
  page,
  platform,
}) => {
  const other = await browser.newPage();
  // The same user is signed in on two phones. One will learn of the approval by waking, the other
  // by starting again.
  for (const one of [page, other]) await platform.signIn(one, 'noor');
  await expect(shown(page)).toContainText('Recheck approval');
  // Lets the first requests of the second phone finish before the approval, so that none of them
  // can already bring the new home.
  await other.waitForLoadState('networkidle');
  const consent = { req_id: 'noor-asks', status: 'confirm' };
  await platform.ask('asha', 'homes/my_home_join_requests', consent);
  await platform.post('phone', { resume: true });
  await other.reload();
  for (const one of [page, other]) {
    await one.waitForURL(/app\/home/);
    await expect(shown(one)).toContainText('Lake House');
  }
  await other.close();
});

test('entering a home that the token does not include signs in again in the background', async ({
  page,
  platform,
}) => {
  await platform.signIn(page, 'ravi');
  const signIns = async () => (await platform.sent('cloud', /user\/authenticate/)).length;
  await openHome(page, 'Lake House');
  await enterHome(page, 'Lake House');
  // The sign-in at the start is the only one so far, so entering this home needed no new token.
  expect(await signIns()).toBe(1);
  await page.getByRole('tab', { name: 'Settings' }).click();
  await expect(shown(page).getByRole('button', { name: /^Enter Home/ })).toBeDisabled();
  await shown(page).getByRole('button', { name: 'back' }).click();

  await shown(page).getByRole('button', { name: 'Workshop' }).click();
  platform.expectLog(/500/);
  // The fault is used up by one request. The first attempt to enter fails on it and the second
  // goes through.
  await platform.post('fault', { path: 'user/authenticate', status: 500 });
  await shown(page)
    .getByRole('button', { name: /^Enter Home/ })
    .click();
  await answerDialog(page, 'Enter Home');
  await expect(dialog(page)).toContainText('The home could not be entered');
  // A failed sign-in must leave the user in the old home, not halfway between the two.
  expect(await currentHome(page)).toBe('lake-house');
  await answerDialog(page, 'Okay');
  await enterHome(page, 'Workshop');
  // One at the start, one that failed and one that succeeded.
  expect(await signIns()).toBe(3);
  expect(await currentHome(page)).toBe('workshop');
  // The choice has to survive a restart instead of giving way to the default home.
  await page.reload();
  expect(await currentHome(page)).toBe('workshop');
});

test('the default home cannot be left, and leaving another one opens the default home', async ({
  page,
  platform,
}) => {
  await platform.signIn(page, 'ravi');
  await openHome(page, 'Lake House');
  await expect(shown(page).getByRole('button', { name: 'Change Prime User' })).toHaveCount(0);

  // Neither a cancelled dialog nor a refusal changes anything.
  await enterHome(page, 'Lake House');
  await page.getByRole('tab', { name: 'Settings' }).click();
  await shown(page)
    .getByRole('button', { name: /^Quit Home/ })
    .dblclick();
  await answerDialog(page, 'Cancel');
  // The double click must not have opened a second dialog beneath the cancelled one.
  await expect(dialog(page)).toHaveCount(0);
  await platform.post('fault', { path: 'homes/quit_home', status: 409, body: { message: 'No' } });
  platform.expectLog(/409/);
  await shown(page)
    .getByRole('button', { name: /^Quit Home/ })
    .click();
  await answerDialog(page, 'Quit Home');
  // The first answer confirms leaving, the second closes the message about the refusal.
  await answerDialog(page, 'Okay');
  expect(await currentHome(page)).toBe('lake-house');

  await shown(page).getByRole('button', { name: 'Make it default?' }).dblclick();
  await expect(page.getByText('Default Home Changed to Lake House')).toBeVisible();
  // One saved change for two clicks.
  expect(await savedProfiles(platform)).toHaveLength(1);
  await shown(page)
    .getByRole('button', { name: /^Quit Home/ })
    .click();
  await expect(dialog(page).getByText("You can't quit the default home")).toBeVisible();
  await answerDialog(page, 'Okay');

  await shown(page).getByRole('button', { name: 'back' }).click();
  // Another home has to become the default before "Lake House" can be left. "Lake House" stays the
  // home in use meanwhile, which is why leaving it must change that as well.
  await shown(page).getByRole('button', { name: 'Hill Cottage' }).click();
  await shown(page).getByRole('button', { name: 'Make it default?' }).click();
  await expect(page.getByText('Default Home Changed to Hill Cottage')).toBeVisible();
  await shown(page).getByRole('button', { name: 'back' }).click();
  await shown(page).getByRole('button', { name: 'Lake House' }).click();
  await shown(page)
    .getByRole('button', { name: /^Quit Home/ })
    .click();
  await dialog(page).getByRole('button', { name: 'Quit Home' }).dblclick();
  await expect(shown(page).getByText('Hill Cottage')).toBeVisible();
  expect(await currentHome(page)).toBe('hill-cottage');
  // The refused request and the successful one. Neither the cancelled dialog nor the attempt on
  // the default home sent any, and the last double click sent one.
  expect(await platform.sent('cloud', /quit_home/)).toHaveLength(2);
});

test('leaving the last home opens the setup screen, also after a reload', async ({
  page,
  platform,
}) => {
  // Waiting starts before the sign-in, since a connection opened earlier than the listener would
  // be missed. The promise is awaited further below.
  const broker = page.waitForEvent('websocket', (socket) => socket.url().includes('/mqtt'));
  await platform.signIn(page, 'tara');
  await openHome(page, 'Workshop');
  await shown(page)
    .getByRole('button', { name: /^Quit Home/ })
    .click();
  await answerDialog(page, 'Quit Home');
  await page.waitForURL(/setup/);
  const connection = await broker;
  // The connection for live messages must end with the last home, not stay open behind the setup
  // screen.
  await expect.poll(() => connection.isClosed()).toBe(true);
  // A fresh start at the application's address must lead to the setup screen, too, without a
  // stored home to fall back on.
  await page.goto(platform.url + '/app');
  await page.waitForURL(/setup/);
  expect(await currentHome(page)).toBeNull();
  await button(page, 'Logout').click();
  await answerDialog(page, 'Logout');
  await page.waitForURL(/login/);
  expect(await platform.sent('cloud', /users\/logout/)).toHaveLength(1);
});

test('a user who is removed from the current home is told so and moved to another one, or to the setup', async ({
  browser,
  page,
  platform,
}) => {
  platform.expectLog(/403/);
  await platform.signIn(page, 'ravi');
  // Two ways to find out about the removal: a command to an appliance that is refused, and a phone
  // that wakes. Each entry names the tab, the page to open there and the action.
  const discoveries = [
    ['Remotes', 'Living Room TV', () => button(page, 'Mute').click()],
    ['Devices', /^Living Room,/, () => platform.post('phone', { resume: true })],
  ] as const;
  for (const [tab, name, discover] of discoveries) {
    await openHome(page, 'Lake House');
    await enterHome(page, 'Lake House');
    await page.getByRole('tab', { name: tab }).click();
    await shown(page).getByRole('button', { name }).click();
    await expect(title(page)).toHaveText(/^Living Room/);
    // The removal happens while a page of that home is open, so the application still shows what
    // the user may no longer use.
    await platform.ask('asha', 'homes/remove_user', { user: 'ravi', home: 'lake-house' });
    await discover();
    await expect(toast(page, 'This home is no longer one of yours')).toBeVisible();
    await page.waitForURL(/app\/home$/);
    await expect(shown(page)).toContainText('Hill Cottage');
    // The toast is the whole message: no error dialog from the failed action may remain on top of
    // the dashboard.
    await expect(dialog(page)).toHaveCount(0);
    expect(await currentHome(page)).toBe('hill-cottage');
    const invitation = { user: 'ravi@debrom.example', home: 'lake-house' };
    // Restores the membership for the next round, and the reload makes the page load its homes
    // again.
    await platform.ask('asha', 'homes/add_user_to_home', invitation);
    await page.reload();
  }
  // A third way to find out: saving this home as the default after being removed from it.
  await openHome(page, 'Lake House');
  await platform.ask('asha', 'homes/remove_user', { user: 'ravi', home: 'lake-house' });
  await shown(page).getByRole('button', { name: 'Make it default?' }).click();
  await expect(toast(page, 'This home is no longer one of yours')).toBeVisible();
  // Read once the toast about the home is visible. The general message about saving must not
  // appear beside it.
  expect(await toast(page, 'This could not be saved').count()).toBe(0);

  const tara = await browser.newPage();
  // This user has no other home to be moved to, so the removal leads to the setup screen.
  await platform.signIn(tara, 'tara');
  await tara.waitForLoadState('networkidle');
  await platform.ask('meera', 'homes/remove_user', { user: 'tara', home: 'workshop' });
  await tara.getByRole('tab', { name: 'Settings' }).click();
  await tara.waitForURL(/setup/);
  await tara.close();
});

test('neither the default home nor somebody else’s home can be deleted', async ({
  page,
  platform,
}) => {
  await platform.signIn(page, 'ravi');
  await openHome(page, 'Hill Cottage');
  await button(page, 'Delete Home').click();
  await expect(dialog(page).getByText('Default Home can not be deleted')).toBeVisible();
  await answerDialog(page, 'Okay');
  // The application refuses by itself here, before anything is sent.
  expect(await platform.sent('cloud', /myhomes\/delete/)).toHaveLength(0);

  await shown(page).getByRole('button', { name: 'back' }).click();
  await shown(page).getByRole('button', { name: 'Lake House' }).click();
  platform.expectLog(/403/);
  await button(page, 'Delete Home').dblclick();
  await expect(dialog(page)).toContainText('The home ends for its other members, too.');
  // The confirmation names the lock whose codes would outlive the home, so the user can deal with
  // it first.
  await answerDialog(
    page,
    'Delete',
    'Delete these locks first, or their codes stay valid: Back Door',
  );
  // For a home of somebody else the refusal comes from the cloud, after the user has confirmed.
  await expect(dialog(page).getByText('You are not the Prime User')).toBeVisible();
  await answerDialog(page, 'Okay');
  // The sign-in at the start and one more during the attempt. A refusal must not set off further
  // ones.
  expect(await platform.sent('cloud', /user\/authenticate/)).toHaveLength(2);
});

test('deleting a home changes to the default one only if it was in use', async ({
  page,
  platform,
}) => {
  await platform.signIn(page);
  await openHomes(page);
  // With a home already in use, creating another returns to the list and does not enter it.
  for (const name of ['Shed', 'Boat']) {
    await button(page, 'Tap to create a new Home').click();
    await shown(page).getByRole('textbox', { name: 'Name' }).fill(name);
    await button(page, 'Create Home').click();
    await expect(shown(page).getByRole('button', { name })).toBeVisible();
  }
  await shown(page).getByRole('button', { name: 'Boat' }).click();
  await enterHome(page, 'Boat');
  await page.getByRole('tab', { name: 'Settings' }).click();
  // The "Settings" tab still shows the page of "Boat", so one step back gives the list.
  await shown(page).getByRole('button', { name: 'back' }).click();

  // The id is assigned on creation and has to be read before the home is deleted, as findHome
  // would give undefined afterwards.
  const boat = await findHome(platform, 'Boat');
  // Deleting "Shed" leaves the user in "Boat". Deleting "Boat", the home in use, moves the user to
  // the default one.
  for (const [deleted, inUse] of [
    ['Shed', boat?._id],
    ['Boat', 'lake-house'],
  ] as const) {
    await shown(page).getByRole('button', { name: deleted }).click();
    await button(page, 'Delete Home').click();
    await dialog(page).getByRole('button', { name: 'Delete' }).dblclick();
    // The list opens by itself.
    await expect(shown(page).getByText('All your registered homes')).toBeVisible();
    await expect(shown(page).getByRole('button', { name: deleted })).toHaveCount(0);
    expect(await currentHome(page)).toBe(inUse);
  }
  expect(await platform.sent('cloud', /myhomes\/delete/)).toHaveLength(2);
});

test('a home is deleted although the response was lost', async ({ page, platform }) => {
  await platform.ask('asha', 'homes/new', { display_name: 'Shed' });
  await platform.signIn(page);
  await openHome(page, 'Shed');
  platform.expectLog(/ERR_/);
  // The request takes effect but its answer never arrives, so the application has to find out by
  // itself that the home is gone.
  await platform.post('fault', { path: 'homes/myhomes/delete', lost: true });
  await button(page, 'Delete Home').click();
  await answerDialog(page, 'Delete');
  await expect(toast(page, 'Home Deleted Successfully!')).toBeVisible();
  await expect(shown(page).getByText('All your registered homes')).toBeVisible();
  await expect(shown(page).getByRole('button', { name: 'Shed' })).toHaveCount(0);
  // The home's absence has to be taken as the result of the user's own deletion, not as a removal
  // by somebody else.
  await expect(toast(page, 'no longer one of yours')).toHaveCount(0);
  await expect(dialog(page)).toHaveCount(0);
});

test('a home’s new name and position are shown at once', async ({ page, platform }) => {
  await platform.signIn(page);
  await openHome(page, 'Lake House');
  await button(page, 'Edit').click();
  // Nothing has been changed yet, so there is nothing to save.
  await expect(button(page, 'Update Home')).toBeDisabled();
  const name = shown(page).getByRole('textbox', { name: 'Name' });
  await name.fill('Lake Cottage');
  // The search stays open until the next call ends it with an error, so the failure arrives while
  // the application is waiting. Code 2 is the Geolocation API's "position unavailable".
  await platform.post('phone', { position: 'searching' });
  await button(page, 'Grab').click();
  await platform.post('phone', { position: { code: 2, message: 'Nothing in sight' } });
  await expect(dialog(page).getByText('Nothing in sight')).toBeVisible();
  await answerDialog(page, 'Okay');
  await platform.post('phone', { position: { latitude: 17.4401, longitude: 78.3489 } });
  await button(page, 'Grab').click();
  // Shown with two decimals: 17.4401 becomes 17.44 and 78.3489 becomes 78.35. The saved value
  // below keeps all four.
  await expect(shown(page).getByText('17.44° N, 78.35° E').first()).toBeVisible();

  await platform.post('fault', { path: 'homes/myhomes', method: 'POST', status: 500 });
  platform.expectLog(/500/);
  await button(page, 'Update Home').click();
  await expect(page.getByText('Error, cannot edit home')).toBeVisible();
  await answerDialog(page, 'Okay');
  await platform.post('fault', { path: 'homes/myhomes', method: 'POST', lost: true });
  platform.expectLog(/ERR_/);
  // Messages of the first attempt must be gone, or the checks below could not tell them from those
  // of the second.
  await expect(page.locator('ion-toast')).toHaveCount(0);
  await button(page, 'Update Home').click();
  // The list of homes shows that the cloud has saved it.
  await expect(page.getByText('Edit Success!')).toBeVisible();
  await expect(page.getByText('Error, cannot edit home')).toHaveCount(0);
  await expect(shown(page).getByText('Home Details')).toBeVisible();
  await expect(shown(page).locator('ion-title')).toHaveText('Lake Cottage');
  await expect(shown(page).getByText('17.44° N, 78.35° E')).toBeVisible();
  // One request for each click. The lost answer is resolved by reading the homes, not by sending
  // the change again.
  expect(await platform.sent('cloud', /homes\/myhomes$/)).toHaveLength(2);
  expect(await findHome(platform, 'Lake Cottage')).toMatchObject({ lati: '17.4401' });
  // Two steps back lead over the list to the first page of the settings, which must show the new
  // name, too.
  await shown(page).getByRole('button', { name: 'back' }).click();
  await shown(page).getByRole('button', { name: 'back' }).click();
  await expect(shown(page).getByText('Lake Cottage')).toBeVisible();
});

test('a home’s first position is reported as saved only if it is', async ({ page, platform }) => {
  await platform.signIn(page, 'ravi');
  await openHome(page, 'Hill Cottage');
  await button(page, 'Edit').click();
  await button(page, 'Grab').click();
  await expect(shown(page).getByText('12.97° N, 77.59° E').first()).toBeVisible();
  platform.expectLog(/ERR_/);
  // Here the request fails and its answer is lost as well. Unlike in the test above, nothing was
  // saved, so success must not be reported.
  await platform.post('fault', { path: 'homes/myhomes', method: 'POST', status: 500, lost: true });
  await button(page, 'Update Home').click();
  await expect(page.getByText('No answer came')).toBeVisible();
  // The form stays open with its input, so the click below can send the same change again.
  await expect(shown(page).locator('ion-title')).toHaveText('Edit Home');
  await expect(page.getByText('Edit Success!')).toHaveCount(0);

  await button(page, 'Update Home').click();
  await expect(page.getByText('Edit Success!')).toBeVisible();
  expect(await findHome(platform, 'Hill Cottage')).toMatchObject({ lati: '12.971598' });
});

test('the prime user transfers a home to another member', async ({ page, platform }) => {
  await platform.signIn(page);
  await openHome(page, 'Lake House');
  await expect(shown(page).getByRole('button', { name: /^Quit Home/ })).toHaveCount(0);
  // Used twice: first to confirm without choosing anybody, which must be refused, then to choose a
  // member.
  const openChoice = async () => {
    await shown(page).getByRole('button', { name: 'Change Prime User' }).click();
    await answerDialog(page, 'Yes');
    await expect(dialog(page).getByText('Select a new Prime User')).toBeVisible();
  };
  await openChoice();
  await answerDialog(page, 'Okay');
  await expect(dialog(page).getByText('Please select a user')).toBeVisible();
  await answerDialog(page, 'Okay');
  await openChoice();
  await dialog(page).getByRole('radio', { name: 'Ravi Kumar' }).click();
  await answerDialog(page, 'Okay');
  await page.waitForURL(/settings$/);
  expect(await findHome(platform, 'Lake House')).toMatchObject({ prim_user: 'ravi' });
});

test('a home that the user was removed from cannot be entered', async ({ page, platform }) => {
  platform.expectLog(/403/);
  await platform.signIn(page, 'ravi');
  await openHome(page, 'Lake House');
  // The page was opened before the removal and still offers to enter the home.
  await platform.ask('asha', 'homes/remove_user', { user: 'ravi', home: 'lake-house' });
  await shown(page)
    .getByRole('button', { name: /^Enter Home/ })
    .click();
  await answerDialog(page, 'Enter Home');
  await expect(toast(page, 'This home is no longer one of yours')).toBeVisible();
  // The home in use stays as it was, and the page of the lost home gives way to a list without it.
  expect(await currentHome(page)).toBe('hill-cottage');
  await expect(title(page)).toHaveText('Homes');
  await expect(shown(page).getByRole('button', { name: 'Lake House' })).toHaveCount(0);
});

test('if creating a home needs a new sign-in, the user is told so', async ({ page, platform }) => {
  platform.expectLog(/401/);
  await platform.signIn(page, 'noor');
  await button(page, 'New Home').click();
  await shown(page).getByRole('textbox', { name: 'Name' }).fill('Maple House');
  // Set after the first sign-in, so it hits the one that follows the creation of the home.
  await platform.post('fault', { path: 'user/authenticate', status: 401 });
  await button(page, 'Create Home').click();
  await page.waitForURL(/login/);
  await expect(page.locator('ion-toast')).toContainText('Please sign in again to use it');
  // The home was created before the sign-in failed. The message therefore asks the user to sign in
  // again to use it.
  expect(await findHome(platform, 'Maple House')).toBeDefined();
});

test('a late answer does not navigate away from another page', async ({ page, platform }) => {
  await platform.ask('asha', 'homes/new', { display_name: 'Shed' });
  await platform.signIn(page);
  await openHome(page, 'Shed');
  // The deletion reaches the cloud, but its answer is held until the function returned here is
  // called.
  const answer = await holdAnswer(page, /myhomes\/delete/);
  await button(page, 'Delete Home').click();
  await answerDialog(page, 'Delete');
  await dismissLoader(page);
  // A pending deletion is not sent twice.
  await button(page, 'Delete Home').click();
  await page.getByRole('tab', { name: 'Home' }).click();
  await page.waitForURL(/app\/home/);
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
  // The answer arrives while the dashboard is open. It may show its toast there, but must not lead
  // to the list of homes.
  await answer();
  await expect(page.getByText('Home Deleted Successfully!')).toBeVisible();
  await expect(page).toHaveURL(/app\/home/);
  // A deleted home's page closes when it is shown again.
  await page.getByRole('tab', { name: 'Settings' }).click();
  await expect(shown(page).getByText('All your registered homes')).toBeVisible();
  await expect(shown(page).getByRole('button', { name: 'Shed' })).toHaveCount(0);
  expect(await platform.sent('cloud', /myhomes\/delete/)).toHaveLength(1);
});

test('a phone that wakes shows the changes of another phone', async ({ page, platform }) => {
  await platform.signIn(page, 'ravi');
  await openHomes(page);
  const home = (name: RegExp) => shown(page).getByRole('button', { name });
  await expect(home(/Entered home: Hill Cottage Default/)).toBeVisible();
  // Sent as the same user, as another phone of theirs would do it. The page hears nothing of
  // either change until it wakes.
  await platform.ask('ravi', 'users/me', { default_home: 'lake-house' }, 'PUT');
  await platform.ask('asha', 'homes/myhomes', { home: 'lake-house', display_name: 'Lake Inn' });
  await platform.post('phone', { resume: true });
  // The anchors matter: "Lake Inn" is now the default but not entered, and "Hill Cottage" is still
  // entered but no longer the default. A new default does not move the user.
  await expect(home(/^Lake Inn Default/)).toBeVisible();
  await expect(home(/Entered home: Hill Cottage$/)).toBeVisible();
});

test('a phone that reconnects shows the changes of another phone', async ({ page, platform }) => {
  platform.expectLog(/ERR_|WebSocket/);
  await platform.signIn(page);
  await page.getByRole('tab', { name: 'Settings' }).click();
  await button(page, 'Rooms').click();
  await expect(button(page, 'Bedroom')).toBeVisible();
  // The room is renamed while the phone is offline, so the change cannot reach it as it happens.
  // No resume follows: reconnecting alone has to bring the new name.
  await platform.post('phone', { wifi: null });
  await platform.ask('asha', 'rooms/myroom', {
    room: 'bedroom',
    name: 'Den',
    room_type: 'Bedroom',
  });
  await platform.post('phone', { wifi: { ssid: 'Lake House' } });
  await expect(button(page, 'Den')).toBeVisible();
});

test('the phone’s back button closes dialogs, navigates back and leaves the application', async ({
  page,
  platform,
}) => {
  // Each press undoes one layer: the first closes the dialog, the second leaves the list for the
  // settings, the third leaves the application.
  const goBack = () => platform.post('phone', { back: true });
  await platform.signIn(page);
  await openHomes(page);
  await button(page, 'Tap to join an existing Home').click();
  const modal = page.getByRole('dialog', { name: 'Join Home' });
  await expect(modal).toBeVisible();
  await goBack();
  await expect(modal).toHaveCount(0);
  await expect(shown(page).getByText('All your registered homes')).toBeVisible();
  await goBack();
  await expect(page).toHaveURL(/app\/settings$/);
  // Checked before the third press, so that an exit sent too early is not mistaken for the
  // expected one.
  expect(await platform.sent('phone', 'exit')).toEqual([]);
  await goBack();
  await expect.poll(() => platform.sent('phone', 'exit')).toHaveLength(1);
  await expect(page).toHaveURL(/app\/settings$/);
});
