/*
 * Exercises the list of remotes, an opened remote, the custom remote, the dashboard's shortcuts,
 * and the settings for remotes and default appliances. Tests mostly sign in through openRemotes or
 * openSettings, change data past the page with platform.ask or disturb it with faults, and then
 * compare the display with the platform's world and recorded requests. Where an open page has to
 * take over such a change, the test wakes the phone or switches tabs. The television's volume is a
 * recurring measure of whether a key press has arrived: the first press brings it to 11.
 */
import type { Page } from '@playwright/test';
import {
  answerDialog,
  button,
  choose,
  dialog,
  expect,
  holdAnswer,
  shown,
  tabButton,
  test,
  tile,
  title,
  toast,
} from './app.ts';
import type { Platform } from './app.ts';

/**
 * Switching the device's connections takes this bare id, while pairings use it with 'ud-' in
 * front.
 */
const blaster = 'a4cf12000009';
const tileButton = (page: Page, name: string) => tile(page, name).getByRole('button');
/**
 * The name matches as a part of the button's name, regardless of case, so it has to be specific
 * enough to leave one button for a click.
 */
const row = (page: Page, name: string) => shown(page).getByRole('button', { name });

/**
 * The state belongs to the codeset and not to one appliance. A second television with the same
 * codeset therefore changes the same volume.
 */
const volume = async (platform: Platform) => (await platform.applianceState('codeset-tv')).volume;

async function openRemotes(page: Page, platform: Platform) {
  await platform.signIn(page);
  await tabButton(page, 'Remotes').click();
  await expect(title(page)).toHaveText('Remotes');
}

/** Opens the list of remotes in the settings. */
async function openSettings(page: Page, platform: Platform) {
  await platform.signIn(page);
  await tabButton(page, 'Settings').click();
  // The settings' list and the tab's list have the same heading. Waiting for 'Settings' in between
  // ensures that the row is looked up on the right page.
  await expect(title(page)).toHaveText('Settings');
  await row(page, 'Remotes').click();
  await expect(title(page)).toHaveText('Remotes');
}

test('keys are sent over the cloud, and over the LAN without it', async ({ page, platform }) => {
  await openRemotes(page, platform);
  await tileButton(page, 'Living Room TV').click();
  await button(page, 'Volume Up').click();
  await expect.poll(() => volume(platform)).toBe(11);
  // Nothing has reached the blaster directly, so this press went over the cloud.
  expect(await platform.sent('device', '/custom/ir')).toEqual([]);

  // The cloud becomes unreachable while the remote is open.
  platform.expectLog(/ERR_|WebSocket|broker/);
  await platform.post('power', { cloud: false, broker: false });
  await page.getByRole('button', { name: 'Go to Offline Mode' }).click();
  // The tab still has the television's remote open, so the key can be pressed without opening the
  // tile again.
  await tabButton(page, 'Remotes').click();
  await button(page, 'Volume Up').click();
  await expect.poll(() => volume(platform)).toBe(12);

  // The application starts without the cloud, with its cached remotes.
  await page.goto(`${platform.url}/app/remotes`);
  await expect(button(page, 'GO ONLINE')).toBeVisible();
  // Adding a remote is not offered offline. For the same reason, the return of this button serves
  // below as the sign that the application is online.
  await expect(button(page, 'Add Remote')).toBeHidden();
  await tileButton(page, 'Living Room TV').click();
  await button(page, 'Volume Up').click();
  await expect.poll(() => volume(platform)).toBe(13);
  const lanRequests = await platform.sent('device', '/custom/ir');
  // Three presses were made, but two entries are expected: the one to 11 used the cloud, those to
  // 12 and 13 used the LAN.
  expect(lanRequests).toMatchObject([{ status: 200 }, { status: 200 }]);
  await page.goBack();

  // The application reconnects by itself.
  await platform.post('power', { cloud: true, broker: true });
  // The application reconnects in its own time and without a tap, so this check gets 15 seconds.
  await expect(button(page, 'Add Remote')).toBeVisible({ timeout: 15_000 });
});

test('an unreachable blaster is marked, and found again', async ({ page, platform }) => {
  const television = tile(page, 'Living Room TV');
  // A locator is evaluated anew at each use, so the same constant can check the tile before,
  // during and after the loss.
  const unreachableIcon = television.getByRole('img', { name: 'Unreachable' });
  await openRemotes(page, platform);
  await expect(unreachableIcon).toBeHidden();
  platform.expectLog(/ERR_/);
  // Both ways have to fail. A blaster that has merely lost the broker can still be reached over
  // the LAN.
  await platform.post('power', { devices: { [blaster]: { broker: false, lan: false } } });
  await expect(unreachableIcon).toBeVisible();
  await tileButton(page, 'Living Room TV').click();
  await expect(dialog(page)).toContainText('Unable to Communicate');
  // The dialog appears in place of the remote, and the page has not left the list.
  expect(page.url()).toMatch(/remotes$/);
  // Restores the LAN while the dialog is still open, so that its Retry finds the blaster and
  // removes the mark.
  await platform.post('power', { devices: { [blaster]: { lan: true } } });
  await answerDialog(page, 'Retry');
  await expect(unreachableIcon).toBeHidden();
});

test('an appliance without a blaster is paired with one, and its remote opens', async ({
  page,
  platform,
}) => {
  // Created without a pairing, and in another room than the blaster, so that both the pairing and
  // the move can be observed.
  await platform.ask('asha', 'ir_appliances/new', {
    home: 'lake-house',
    name: 'Old TV',
    type: 'TV',
    room: 'study',
    remote_codeset: 'codeset-tv',
  });
  await openRemotes(page, platform);
  await shown(page).locator('ion-segment-button', { hasText: 'Study' }).click();
  // One tile is left, so the selected segment limits the list to the appliances of its room.
  await expect(shown(page).getByRole('group')).toHaveCount(1);
  await tileButton(page, 'Old TV').click();
  await dialog(page).getByText('Living Room Blaster in Living Room').click();
  await answerDialog(page, 'Select');
  await button(page, 'Volume Up').click();
  await expect.poll(() => volume(platform)).toBe(11);
  const { ir_appliances } = await platform.world();
  // Pairing also moves the appliance: it was created in the study and now has the blaster's room.
  expect(ir_appliances.at(-1)).toMatchObject({
    room_id: 'living-room',
    paired_ud: `ud-${blaster}`,
  });
});

test('what runs by itself follows an air conditioner to its new blaster', async ({
  page,
  platform,
}) => {
  const ask = (path: string, body: object) => platform.ask('ravi', path, body);
  const home = 'lake-house';
  // The blaster that the schedule, the scene, the routine and the workflow refer to at first. The
  // air conditioner is then paired with another one, and the references have to follow.
  const old = { UDid: 'ud-a4cf12000001', device: 'a4cf12000001' };
  const action = { ...old, actionType: 'irAction', ir_appliance_id: 'ac' };
  const time = { hour: 22, mins: 0, days: [1] };
  // Removes the pairing, so that a tap on the tile asks for a blaster. What is created next still
  // names the old one.
  await ask('ir_appliances/myapps', { id: 'ac', paired_ud: null });
  await ask('schedules/create', {
    ...action,
    ...time,
    homeId: home,
    isActive: false,
    ir_state: true,
    power_set: 'ON',
    func: 'TEMP UP',
    temp_set: 24,
  });
  const actions = [{ ...action, ir_action: 'POWER_OFF' }];
  await ask('scenes/create', { homeId: home, sceneName: 'Leaving', isActive: false, actions });
  const routine = { ...time, homeId: home, scheduleSceneName: 'Cool Nights', isActive: true };
  // Each action of a routine has its own time, so the time is given for the routine and again
  // within its action.
  await ask('scheduleScenes/create', { ...routine, actions: [{ ...actions[0], ...time }] });
  // A workflow names the blaster by the 'ud-' id alone, in its device field. The other three hold
  // both forms of the id, which is why the expected values below differ.
  const trigger = {
    w_group: 'hot-days',
    w_type: 'temp_above',
    trigger_value: 28,
    sensor_no: 0,
    w_actions: [{ type: 'ir', ir_appliance: 'ac', ir_action: 'POWER ON', device: old.UDid }],
  };
  await ask('workflows/new', { device_id: 'ud-a4cf12000007', workflow: trigger });

  await openRemotes(page, platform);
  platform.expectLog(/500|ERR_EMPTY/);
  // Lets one of the four updates fail. The other three must be carried out nevertheless, and the
  // failed one has to be reported by name.
  await platform.post('fault', { path: 'scheduleScenes/edit', status: 500 });
  // The pairing reaches the platform but its answer is lost. The page must still go on to update
  // what depends on the appliance.
  await platform.post('fault', { path: 'ir_appliances/myapps', method: 'POST', lost: true });
  await tileButton(page, 'Living Room AC').click();
  await dialog(page).getByText('Living Room Blaster in Living Room').click();
  await answerDialog(page, 'Select');
  await expect(dialog(page)).toContainText('could not be updated. Open and save them again: Cool');
  await answerDialog(page, 'Okay');
  await expect(title(page)).toHaveText('Living Room AC');

  const now = { UDid: `ud-${blaster}`, device: blaster };
  const { schedules, scenes, scheduleScens, workflows } = await platform.world();
  // The schedule moves to the new blaster but stays switched off, with its temperature and day
  // unchanged.
  expect(schedules.at(-1)).toMatchObject({ ...now, isActive: false, temp_set: 24, days: [1] });
  expect(scenes.at(-1)).toMatchObject({
    sceneName: 'Leaving',
    isActive: false,
    user: { _id: 'ravi' },
    actions: [{ ...now, ir_appliance_id: 'ac', ir_action: 'POWER_OFF' }],
  });
  // The routine whose update failed still points to the old blaster.
  expect(scheduleScens.at(-1)!.actions).toMatchObject([old]);
  expect(workflows.at(-1)).toMatchObject({
    trigger_value: 28,
    enabled: true,
    w_actions: [{ ir_appliance: 'ac', device: now.UDid }],
  });

  // The user does what the message says.
  await tabButton(page, 'Scenes').click();
  await shown(page).getByRole('button', { name: 'Cool Nights' }).click();
  await button(page, 'View').click();
  await button(page, 'Edit').click();
  // Nothing is edited before saving. Opening and saving the routine is enough to give its action
  // the new blaster.
  await button(page, 'Save Scene').click();
  await expect
    .poll(async () => (await platform.world()).scheduleScens.at(-1)!.actions)
    .toMatchObject([now]);
});

test('a home has one custom remote, also after quick taps', async ({ page, platform }) => {
  // Opens the keys of an appliance, taps the given ones and closes the list again. A tap toggles a
  // key, so picking a selected key removes it. The modal has to be gone before the next row can be
  // tapped.
  const pick = async (appliance: string, ...keys: string[]) => {
    await row(page, appliance).click();
    for (const key of keys) await page.getByRole('checkbox', { name: key, exact: true }).click();
    await page.getByRole('button', { name: 'Close' }).click();
    await expect(page.locator('ion-modal')).toHaveCount(0);
  };
  const custom = () => tileButton(page, 'Custom Remote').click();
  await openRemotes(page, platform);
  await custom();
  await expect(title(page)).toHaveText('Select a Remote');
  await pick('Living Room TV', 'VOLUME UP');
  await pick('Living Room AC', 'POWER ON');
  // Opens and closes the list without selecting a key, which must not add anything to the remote.
  await pick('Set Top Box');
  platform.expectLog(/500/);
  // The first attempt to save fails. The second one follows without selecting the keys again, so
  // the selection has to survive the error.
  await platform.post('fault', { path: 'ir_appliances/customirremote/new', status: 500 });
  await button(page, 'Save').click();
  await answerDialog(page, 'Okay');
  const created = await holdAnswer(page, /customirremote\/new$/);
  const sent = page.waitForRequest(/customirremote\/new$/);
  await button(page, 'Save').click();
  await sent;
  // Set up after the creation has been requested and before it is answered, so that it catches the
  // reload of the custom remote that follows. Until answered is called, the page knows of no
  // custom remote.
  const answered = await holdAnswer(page, /customirremote\?home=[\w-]+$/);
  await created();
  await expect(title(page)).toHaveText('Remotes');

  // The list that contains the new remote has not arrived yet.
  await custom();
  // A quick tap must not open the selection again, as that could create a second custom remote.
  // The page waits on the list instead.
  expect(page.url()).toMatch(/remotes$/);
  await answered();
  // No further tap on the tile is needed: once the list has arrived, the earlier tap opens the
  // remote.
  await button(page, 'Volume Up').click();
  await expect.poll(() => volume(platform)).toBe(11);
  await button(page, 'Power On').click();
  // Keys of an air conditioner are sent with a flag of their own, also from the custom remote.
  await expect
    .poll(async () => (await platform.sent('cloud', 'ircustom')).at(-1)?.body)
    .toMatchObject({ ir_app: 'ac', func: 'POWER ON', is_ac: true });

  await button(page, 'Edit').click();
  const picked = shown(page).locator('ui-row', { hasText: 'Living Room TV' });
  await expect(picked).toContainText('VOLUME UP');
  // The volume key was selected before, so this tap removes it, while the menu key is added.
  await pick('Living Room TV', 'VOLUME UP', 'MENU');
  await pick('Set Top Box', 'CHANNEL UP');
  await button(page, 'Save').click();
  await expect(button(page, 'Menu')).toBeVisible();
  await expect(button(page, 'Volume Up')).toBeHidden();
  // The television has a key of that name, too.
  await button(page, 'Channel Up').click();
  const channelOf = async (codeset: string) => (await platform.applianceState(codeset)).channel;
  // Waits for the set-top box to change before the television is read. Channel 2 on the one and
  // still 1 on the other show that the key went to the appliance it was picked from.
  await expect.poll(() => channelOf('codeset-set-top-box')).toBe(2);
  expect(await channelOf('codeset-tv')).toBe(1);
  // The list has one entry, so editing changed the existing custom remote and did not add another.
  expect((await platform.world()).custom_remotes).toMatchObject([
    {
      buttons: [
        { irapp: 'tv', keys: [{ name: 'MENU' }] },
        { irapp: 'ac', keys: [{ name: 'POWER ON' }] },
        { irapp: 'set-top-box', keys: [{ name: 'CHANNEL UP' }] },
      ],
    },
  ]);
});

test('changes of two phones to the custom remote are merged', async ({ page, platform }) => {
  await openRemotes(page, platform);
  await tileButton(page, 'Custom Remote').click();
  await expect(title(page)).toHaveText('Select a Remote');
  await row(page, 'Living Room TV').click();
  await page.getByRole('checkbox', { name: 'MENU' }).click();
  await page.getByRole('button', { name: 'Close' }).click();
  const buttons = [{ irapp: 'tv', keys: [{ name: 'POWER' }] }];
  const other = { home_id: 'lake-house', name: '', buttons };
  // Creates the home's custom remote past the page, which is still editing a new one of its own.
  await platform.ask('asha', 'ir_appliances/customirremote/new', other);
  await button(page, 'Save').click();
  await expect(title(page)).toHaveText('Remotes');
  // Saving joins both selections in one remote: the page's MENU comes first, then the POWER of the
  // other phone.
  expect((await platform.world()).custom_remotes).toMatchObject([
    { buttons: [{ irapp: 'tv', keys: [{ name: 'MENU' }, { name: 'POWER' }] }] },
  ]);

  await tileButton(page, 'Custom Remote').click();
  await expect(button(page, 'Menu')).toBeVisible();
  await platform.ask('asha', 'ir_appliances/myapps', { id: 'tv', name: 'Old TV' });
  await platform.post('phone', { resume: true });
  // The open custom remote takes over the new name of the appliance without being closed.
  await expect(shown(page).getByRole('heading', { name: 'Old TV' })).toBeVisible();
  // Keys of an appliance that another phone has deleted cannot be saved.
  await button(page, 'Edit').click();
  await row(page, 'Living Room AC').click();
  await page.getByRole('checkbox', { name: 'POWER ON' }).click();
  // The appliance disappears while its keys are being selected. Saving is then refused, and its
  // row is removed from the selection.
  await platform.ask('asha', 'ir_appliances/myapps/delete', { id: 'ac' });
  await page.getByRole('button', { name: 'Close' }).click();
  await button(page, 'Save').click();
  await expect(toast(page, 'This remote is no longer in the home.')).toBeVisible();
  await expect(row(page, 'Living Room AC')).toHaveCount(0);
});

test('a remote without a type and a guide that hangs do not affect the other remotes', async ({
  page,
  platform,
}) => {
  await platform.ask('asha', 'ir_appliances/new', {
    home: 'lake-house',
    name: 'Odd',
    type: 'Lamp',
  });
  // Removes the type on the way to the page, so the platform's own record stays complete. The
  // route must exist before the page loads its appliances.
  await page.route(/ir_appliances\/myapps/, async (route) => {
    const response = await route.fetch();
    const answer = (await response.json()) as { appliances: { name: string; type?: string }[] };
    for (const one of answer.appliances) if (one.name === 'Odd') delete one.type;
    await route.fulfill({ response, json: answer });
  });
  // The promise is not settled, so the request for the guide stays open without an answer or an
  // error.
  await page.route(/channelMeta/, () => new Promise(() => undefined));
  await openRemotes(page, platform);
  await expect(tile(page, 'Odd')).toBeVisible();

  await tileButton(page, 'Set Top Box').click();
  // Tapped while the set-top box may still be waiting for its guide. The television has to open,
  // and the pending request must not take its place.
  await tileButton(page, 'Living Room TV').click();
  await expect(title(page)).toHaveText('Living Room TV');
  await button(page, 'Volume Up').click();
  await expect.poll(() => volume(platform)).toBe(11);
  await page.goBack();
  // The set-top box also works as a plain remote.
  await tileButton(page, 'Set Top Box').click();
  await button(page, 'Record').click();
  await expect
    .poll(() => platform.applianceState('codeset-set-top-box'))
    .toMatchObject({ recording: true });
});

test('an open remote is updated with the home', async ({ page, platform }) => {
  const change = (body: object) => platform.ask('asha', 'ir_appliances/myapps', body);
  const wake = () => platform.post('phone', { resume: true });
  await openRemotes(page, platform);
  await tileButton(page, 'Living Room TV').click();
  await button(page, 'Volume Up').click();
  await expect.poll(() => volume(platform)).toBe(11);
  await change({ id: 'tv', name: 'Old TV', remote_codeset: 'codeset-tv-toggling' });
  await wake();
  await expect(title(page)).toHaveText('Old TV');
  // The new name can appear before the new codes are in use, so an early press may still send the
  // old ones. The block is repeated until the latest request has the expected protocol.
  await expect(async () => {
    await button(page, 'Volume Up').click();
    const last = (await platform.sent('cloud', 'ircustom')).at(-1);
    expect(last?.body).toMatchObject({ protocol: 101 });
  }).toPass();
  // Returning from another tab refreshes it, even within a minute.
  await tabButton(page, 'Home').click();
  // The remote changes while another tab is displayed. The phone is not woken here, so the switch
  // of tabs has to load the change.
  await change({ id: 'tv', name: 'New TV', remote_codeset: 'codeset-sony-tv-1' });
  await tabButton(page, 'Remotes').click();
  await expect(title(page)).toHaveText('New TV');
  await platform.ask('asha', 'ir_appliances/myapps/delete', { id: 'tv' });
  await wake();
  // An open remote that has been deleted closes with a message and returns to the list.
  await expect(toast(page, 'This remote is no longer in the home.')).toBeVisible();
  await expect(title(page)).toHaveText('Remotes');
  await expect(tile(page, 'New TV')).toBeHidden();
});

test('the dashboard shows the remote shortcuts that the cloud has accepted', async ({
  page,
  platform,
}) => {
  // An exact match keeps 'POWER' from also finding keys whose names merely contain it.
  const box = (name: string) => page.getByRole('checkbox', { name, exact: true });
  await platform.signIn(page);
  await button(page, 'Add Remote Shortcuts').click();
  await expect(title(page)).toHaveText('Select a Remote');
  await row(page, 'Living Room TV').click();
  await expect(box('POWER')).toBeChecked();
  platform.expectLog(/500|ERR_EMPTY/);
  // The answer is lost, but the platform has stored the shortcut. The box therefore has to stay
  // ticked.
  await platform.post('fault', { path: 'usershortcuts/new', lost: true });
  await box('MENU').click();
  await expect(box('MENU')).toBeChecked();
  // This request is refused, so the box has to return to ticked once the error has been answered.
  await platform.post('fault', { path: 'usershortcuts/delete', status: 500 });
  await box('POWER').click();
  await answerDialog(page, 'Okay');
  await expect(box('POWER')).toBeChecked();
  await page.getByRole('button', { name: 'Done' }).click();
  await page.goBack();
  // Both are displayed: the new shortcut was accepted in spite of the lost answer, and the removal
  // of the old one was not.
  for (const name of ['POWER', 'MENU'])
    await expect(row(page, `${name} Living Room TV`)).toBeVisible();
});

test('a renamed, moved or deleted remote is updated everywhere', async ({ page, platform }) => {
  await openSettings(page, platform);
  await row(page, 'Living Room TV').click();
  await button(page, 'Edit').click();
  // There is nothing to save until the name or the room has been changed.
  await expect(button(page, 'Update IR Appliance')).toBeDisabled();
  await shown(page).getByRole('textbox', { name: 'IR Appliance Name' }).fill('Old TV');
  await choose(page, 'Room', 'Study');
  await button(page, 'Update IR Appliance').click();
  await expect(title(page)).toHaveText('Old TV');
  await expect(shown(page).locator('ui-row', { hasText: 'Room' }).last()).toContainText('Study');
  await tabButton(page, 'Remotes').click();
  await expect(tile(page, 'Old TV')).toContainText('Study');

  await tabButton(page, 'Settings').click();
  // The tab still shows the remote's own page, so it can be deleted there without searching for it
  // again.
  await button(page, 'Delete Remote').click();
  await answerDialog(page, 'Delete');
  await expect(title(page)).toHaveText('Remotes');
  // Waits for another remote first. A list that is still empty would also pass the check that the
  // deleted one is hidden.
  await expect(row(page, 'Set Top Box')).toBeVisible();
  await expect(row(page, 'Old TV')).toBeHidden();
  await tabButton(page, 'Remotes').click();
  await expect(tile(page, 'Set Top Box')).toBeVisible();
  await expect(tile(page, 'Old TV')).toBeHidden();
});

test('the schedules of a remote are deleted with it', async ({ page, platform }) => {
  await platform.ask('asha', 'schedules/create', {
    homeId: 'lake-house',
    UDid: `ud-${blaster}`,
    actionType: 'irAction',
    days: [1],
    ir_appliance_id: 'ac',
    ir_state: true,
    hour: 22,
    mins: 0,
    isActive: true,
  });
  await openSettings(page, platform);
  await row(page, 'Living Room AC').click();
  await button(page, 'Delete Remote').click();
  await answerDialog(page, 'Delete');
  await expect(title(page)).toHaveText('Remotes');
  const { schedules, ir_appliances } = await platform.world();
  // The schedule created above is gone, while the one that does not belong to the remote is kept.
  expect(schedules.map(({ _id }) => _id)).toEqual(['porch-at-dusk']);
  expect(ir_appliances.map(({ _id }) => _id)).not.toContain('ac');
});

test('a list that failed is loaded again on a tap', async ({ page, platform }) => {
  const failed = () => shown(page).getByText('This could not be loaded. Tap to try again.');
  // The dashboard loads the same list.
  const fail = () =>
    platform.post('fault', { path: 'ir_appliances/myapps', status: 500, times: 2 });
  platform.expectLog(/500/);
  // Set before signing in, because the dashboard takes one of the two failures and the tab the
  // other. The tap on the message is then the first request to succeed.
  await fail();
  await openRemotes(page, platform);
  await failed().click();
  await expect(tile(page, 'Living Room TV')).toBeVisible();

  // The settings show the cached list, so a failed refresh is no error.
  await fail();
  await tabButton(page, 'Settings').click();
  await row(page, 'Remotes').click();
  await expect(row(page, 'Living Room TV')).toBeVisible();
});

test('default appliances can be saved only after they are loaded', async ({ page, platform }) => {
  const update = button(page, 'Update');
  await platform.signIn(page);
  // The tabs and the dashboard load the account as well.
  const asked = async () => (await platform.sent('cloud', 'users/me$')).length;
  // Waits until both loads at the start have been made. One of them could otherwise take the
  // failure that is meant for the page with the defaults.
  await expect.poll(asked).toBe(2);
  await tabButton(page, 'Settings').click();
  await button(page, 'Profile Settings').click();
  platform.expectLog(/500/);
  await platform.post('fault', { path: 'users/me', status: 500 });
  await row(page, 'Defaults').click();
  await shown(page).getByText('This could not be loaded').click();
  // Counting starts at 0, so this is the second choice on the page, which is stored as the default
  // TV.
  await shown(page).getByRole('button', { name: 'Select' }).nth(1).click();
  await dialog(page).getByText('Living Room TV in Living Room').click();
  await answerDialog(page, 'Ok');
  await update.click();
  await expect(page.getByText('Edit successful')).toBeVisible();
  // Loading and saving use the same path. Keeping the bodies of PUT requests alone makes the
  // result a list of the saves in their order.
  const saved = async () =>
    (await platform.sent('cloud', 'users/me$')).flatMap(({ method, body }) =>
      method === 'PUT' ? [body] : [],
    );
  const defaults = { default_appliances: { tv: 'tv', stb: null, ac: null } };
  expect(await saved()).toEqual([defaults]);

  // Deleted past the page, which still offers the appliance in its list.
  await platform.ask('asha', 'ir_appliances/myapps/delete', { id: 'ac' });
  await shown(page).getByRole('button', { name: 'Select' }).last().click();
  await dialog(page).getByText('Living Room AC in Living Room').click();
  await answerDialog(page, 'Ok');
  await update.click();
  await expect(toast(page, 'This remote is no longer in the home.')).toBeVisible();
  await expect(button(page, 'Default AC Select')).toBeVisible();
  // The refused choice has been reset, so this save sends the former defaults again. Two equal
  // entries also show that the refused attempt sent no PUT.
  await update.click();
  await expect.poll(saved).toEqual([defaults, defaults]);

  // Choices of another phone are kept.
  const others = { tv: 'tv', stb: 'set-top-box', ac: null };
  // Selects a set-top box on another phone, which this page has not been told about.
  await platform.ask('asha', 'users/me', { default_appliances: others }, 'PUT');
  await button(page, 'Remove Living Room TV').click();
  await update.click();
  // The page changes the television to null and keeps the set-top box from the other phone. Saving
  // therefore starts from the latest version and not from the one loaded with the page.
  await expect
    .poll(async () => (await saved()).at(-1))
    .toEqual({ default_appliances: { ...others, tv: null } });

  // No method is given, so the failure hits the load that precedes the save. It is reported by a
  // toast without a dialog.
  await platform.post('fault', { path: 'users/me', status: 500 });
  await button(page, 'Remove Set Top Box').click();
  await update.click();
  await expect(toast(page, 'The latest version could not be loaded')).toBeVisible();
  await expect(dialog(page)).toHaveCount(0);

  platform.expectLog(/409/);
  const body = { head: 'Not now', message: 'The account is being moved.' };
  // Limited to PUT, so that the load before it succeeds and the save itself is refused. In this
  // case the dialog shows the message of the platform's answer.
  await platform.post('fault', { path: 'users/me', method: 'PUT', status: 409, body });
  await update.click();
  await answerDialog(page, 'Okay', 'The account is being moved.');
});
