/*
 * These Playwright tests drive the Scenes tab through its pages and then compare the outcome with
 * the simulated world that `platform.world()` returns. The helpers walk through the creation form,
 * the room list and the details page, and wait for the title, or for the closed sheet, on which
 * the next step relies. A change made through `platform.ask` bypasses the page, so it plays
 * another phone that edits or deletes while a form is open here. What was saved is read from the
 * world, and `platform.sent` shows how many requests it took. The steps of a test build on each
 * other: each helper starts on the page where the one before it ended.
 */
import type { Page } from '@playwright/test';
import type { Scene, World } from '../simulator/world.ts';
import {
  answerDialog,
  button,
  expect,
  holdAnswer,
  setClock,
  shown,
  test,
  title,
  toast,
  dismissLoader,
} from './app.ts';
import type { Platform } from './app.ts';

// The browser reports a preference for reduced motion, so animations that honour it do not hold up
// the steps.
test.use({ contextOptions: { reducedMotion: 'reduce' } });

/**
 * Without `exact`, Playwright matches any part of a name and ignores case, so `Fan` would also
 * find a box called `Bedroom Fan`.
 */
const box = (page: Page, name: string) => shown(page).getByRole('checkbox', { name, exact: true });
/**
 * A string matches any part of an item's text. If several items match, a click fails instead of
 * taking the first one, so the text must be specific enough for the page shown.
 */
const row = (page: Page, text: string | RegExp) =>
  shown(page).locator('ion-item', { hasText: text });
/**
 * Given an array, `toHaveText` on this locator checks the number and the order of the entries as
 * well as their texts.
 */
const timeline = (page: Page) => shown(page).locator('scenes-action-timeline li');

/**
 * The `!` only silences the compiler: an unknown name gives undefined, and reading its state then
 * throws.
 */
const deviceIn = (world: World, name: string) =>
  world.devices.find(({ device_name }) => device_name === name)!;

async function openScenes(page: Page, platform: Platform) {
  await platform.signIn(page);
  await page.getByRole('tab', { name: 'Scenes' }).click();
  await expect(title(page)).toHaveText('Scenes');
}

/**
 * The kind serves twice, as the label of the button and as the end of the new page's title, e.g.
 * `Routine` and `New Routine`.
 */
async function create(page: Page, kind: 'Scene' | 'Routine') {
  await button(page, 'Add').click();
  await button(page, kind).click();
  await expect(title(page)).toHaveText(`New ${kind}`);
}

/**
 * The title is checked first because callers come here straight after saving, when the form may
 * still be closing. The name may be a part of the button's text, and `/Details/` accepts the
 * details page of a scene as well as `Routine Details`.
 */
async function view(page: Page, name: string) {
  await expect(title(page)).toHaveText('Scenes');
  await shown(page).getByRole('button', { name }).click();
  await button(page, 'View').click();
  await expect(title(page)).toHaveText(/Details/);
}

/** Selects the actions in a room. */
async function selectInRoom(page: Page, room: string, choose: () => Promise<void>) {
  // `choose` runs while the room's own page is open, so its locators find only what that room
  // shows. Ending on `Rooms` lets the next call select in another room at once.
  await shown(page).getByRole('button', { name: room }).click();
  await expect(title(page)).toHaveText('Schedule Appliances');
  await choose();
  await button(page, 'OK').click();
  await expect(title(page)).toHaveText('Rooms');
}

/** Selects an action of a curtain or remote. */
async function selectAction(page: Page, item: string, option: string) {
  await row(page, item).locator('ion-select').click();
  await page.locator('ion-action-sheet').getByText(option, { exact: true }).click();
  // The next call uses the same page-wide locator, so a sheet that is still closing would be found
  // together with the new one.
  await expect(page.locator('ion-action-sheet')).toHaveCount(0);
}

test('a scene with a lamp, dimmer, curtain and remote is created, played, edited and deleted', async ({
  page,
  platform,
}) => {
  // The prefix `Film` finds the scene before and after its renaming. Despite the `!`, the result
  // is undefined once the scene is deleted, and the last line of the test relies on that.
  const made = async () =>
    (await platform.world()).scenes.find(({ sceneName }) => sceneName?.startsWith('Film'))!;
  await openScenes(page, platform);
  await create(page, 'Scene');
  await expect(button(page, 'Next')).toBeDisabled();
  // The keys are typed one by one, so each passes through the field's input handling. The digit,
  // the hyphen and the apostrophe are dropped: `F1ilm-Ti'me` ends up as `FilmTime`, the name that
  // is looked for below.
  await shown(page).getByRole('textbox', { name: 'Name' }).pressSequentially("F1ilm-Ti'me");
  await button(page, 'Next').click();
  await button(page, 'Create').click();
  // The refusal leaves the room list open, so the selection can continue from here.
  await expect(toast(page, 'Please Select atleast ONE appliance')).toBeVisible();

  await selectInRoom(page, 'Bedroom', async () => {
    for (const name of ['Reading Light', 'Bedroom Fan', 'Bedside Light', 'Bedroom Curtain']) {
      await box(page, name).click();
    }
    // The curtain has no switch and is left out of this loop. One click on each of the others ends
    // as ON in the timeline below.
    for (const name of ['Reading Light', 'Bedroom Fan', 'Bedside Light']) {
      await shown(page).getByRole('switch', { name }).click();
    }
    // One key press moves the level by one step, to the 66.7 that the device has after playing,
    // shown as `67 %` in the timeline.
    await shown(page).getByRole('slider').press('ArrowRight');
  });
  await selectInRoom(page, 'Living Room', async () => {
    // The name is part of the checkbox, also for a finger.
    await shown(page).getByText('Living Room AC', { exact: true }).tap();
    await expect(box(page, 'Living Room AC')).toBeChecked();
    await selectAction(page, 'Living Room AC', 'Power Off');
    // This must come before the TV is ticked, because the TV brings up the hint about its one key.
    await expect(shown(page)).not.toContainText('one key');
    await box(page, 'Living Room TV').click();
    // The hint tells what the same key does in the opposite case: the initial choice warns about a
    // TV that is already on, and `Power Off` about one that is already off.
    await expect(shown(page)).toContainText('already on, this turns it off');
    await selectAction(page, 'Living Room TV', 'Power Off');
    await expect(shown(page)).toContainText('already off, this turns it on');
    // Unticking removes the hint and also the action, so the timeline below has no entry for the
    // TV.
    await box(page, 'Living Room TV').click();
    await expect(shown(page)).not.toContainText('one key');
  });
  // The second click must not create a second scene, which is checked by the single request below.
  await button(page, 'Create').dblclick();
  await expect(toast(page, 'Scene Created')).toBeVisible();
  expect(await platform.sent('cloud', 'scenes/create')).toHaveLength(1);

  await shown(page).getByRole('button', { name: 'FilmTime' }).click();
  await button(page, 'Play').click();
  await expect(toast(page, 'Scene Activated')).toBeVisible();
  const world = await platform.world();
  expect(deviceIn(world, 'Bedroom Dimmer').state.switch).toMatchObject({ relays: [1, 1] });
  // With one digit the tolerance is 0.05, so two thirds, 66.667, passes: it differs from 66.7 by
  // about 0.033.
  expect(deviceIn(world, 'Bedroom Dimmer').state.switch!.dimmer).toBeCloseTo(66.7, 1);
  expect(deviceIn(world, 'Bedroom Curtain').state.curt).toEqual({ pos: 100 });

  await view(page, 'FilmTime');
  await expect(shown(page)).toContainText('by Asha Menon');
  await expect(timeline(page)).toHaveText([
    /OFF\s*Living Room AC\s*\(Living Room\)/,
    /ON\s*Reading Light\s*\(Bedroom\)/,
    /67 %\s*Bedroom Fan/,
    /ON\s*Bedroom Fan/,
    /ON\s*Bedside Light/,
    /OPEN\s*Bedroom Curtain\s*\(Bedroom\)/,
  ]);

  // Editing keeps everything else, even actions that the application cannot display.
  const before = await made();
  // Appliances are counted, not actions: the timeline has six entries, but the level and the
  // switch of Bedroom Fan belong to one appliance, which leaves 5.
  expect(before.no_of_apps).toBe(5);
  await button(page, 'Edit').click();
  const name = shown(page).getByRole('textbox', { name: 'Scene Name' });
  // `fill` replaces the whole value. The name contains markup on purpose: the heading checked
  // below must show the tags as plain text and not interpret them.
  await name.fill('Film & <b>Snacks</b>');
  // Enter closes the keyboard.
  await name.press('Enter');
  await expect(name).not.toBeFocused();
  await row(page, 'Edit Appliances').click();
  await expect(row(page, 'Bedroom')).toContainText(
    'Reading Light, Bedroom Fan, Bedside Light, Bedroom Curtain',
  );
  // Opening the list of appliances must not save anything yet, not even the name that was just
  // changed.
  expect(await platform.sent('cloud', 'scenes/edit')).toEqual([]);
  await button(page, 'Save Edits').click();
  await expect(toast(page, 'Scene Edited!!')).toBeVisible();
  const after = await made();
  // Taking `actions` from the saved scene itself removes them from this comparison, so it covers
  // all the other fields. The actions are compared separately, as their order may change.
  expect(after).toEqual({ ...before, sceneName: 'Film & <b>Snacks</b>', actions: after.actions });
  // Each action becomes a string, so that the lists can be sorted and compared whatever their
  // order. The order of the keys within an action still counts.
  const sorted = ({ actions }: Scene) => actions.map((action) => JSON.stringify(action)).sort();
  expect(sorted(after)).toEqual(sorted(before));
  await view(page, 'Snacks');
  await expect(shown(page).getByRole('heading', { level: 2 })).toHaveText('Film & <b>Snacks</b>');

  await button(page, 'Delete').click();
  // After Cancel the details page is still there, which the second click on Delete needs.
  await answerDialog(page, 'Cancel', 'This deletes the scene');
  await button(page, 'Delete').click();
  await answerDialog(page, 'Delete', 'This deletes the scene');
  await expect(title(page)).toHaveText('Scenes');
  await expect(shown(page)).not.toContainText('Snacks');
  expect(await made()).toBeUndefined();
});

test('a routine is created, runs on time and shows its history', async ({ page, platform }) => {
  // The new routine is the last in the list, after those that the world had before.
  const made = async () => (await platform.world()).scheduleScens.at(-1)!;
  await openScenes(page, platform);
  await create(page, 'Routine');
  await button(page, 'My Day').click();
  await expect(button(page, 'Next')).toBeDisabled();
  // The picker starts at the page's present time, so a frozen clock makes 7:30 its initial value.
  // Okay then accepts it without turning any wheel.
  await page.clock.setFixedTime(new Date().setHours(7, 30, 0, 0));
  await button(page, 'Trigger Time Select').click();
  await page.locator('ion-datetime').getByRole('button', { name: 'Okay' }).click();
  await expect(page.locator('ion-datetime')).toHaveCount(0);
  // `Date.now()` is evaluated in the test process, which the page's clock does not affect, so this
  // brings the page back to the real time.
  await page.clock.setSystemTime(Date.now());
  for (const day of ['Saturday', 'Sunday']) {
    await shown(page).getByRole('checkbox', { name: day }).click();
  }
  await button(page, 'Next').click();

  await selectInRoom(page, 'Bedroom', async () => {
    await box(page, 'Bedroom Curtain').click();
    // The curtain gets a second action, which also starts at 7:30, so two buttons have the same
    // name and `last()` takes the added one.
    await button(page, 'Add Bedroom Curtain').click();
    await button(page, 'Bedroom Curtain 7:30 AM').last().click();
    // Only the hour changes, so this means 6:30, an hour before the trigger. The refusal must
    // leave both actions at 7:30.
    await setClock(page, '6', 'AM');
    await answerDialog(page, 'Okay', 'Time must be after the trigger time 07:30 AM');
    await expect(button(page, 'Bedroom Curtain 7:30 AM')).toHaveCount(2);
    await button(page, 'Bedroom Curtain 7:30 AM').last().click();
    // This gives 9:30 PM, and the second action becomes the closing one. The first still opens the
    // curtain at 7:30.
    await setClock(page, '9', 'PM');
    await shown(page).locator('ion-select').last().click();
    await page.locator('ion-action-sheet').getByText('Close', { exact: true }).click();
  });
  await selectInRoom(page, 'Living Room', () => box(page, 'Ceiling Light').click());
  await button(page, 'Create').click();
  await expect(toast(page, 'Scene Created')).toBeVisible();

  // It runs within the next day.
  platform.expectLog(/401/);
  await platform.post('clock', { advanceMs: 86_400_000 });
  const { _id } = await made();
  // The world also records the runs of other schedules, so only those of this routine are kept.
  const runs = (await platform.world()).runs.filter(({ of }) => of === _id);
  const outcomes = runs.map(({ action_time, action, success }) => {
    const time = new Date(String(action_time));
    return [`${time.getHours()}:${time.getMinutes()}`, action, success].join(' ');
  });
  // The strings hold the time, the action and the success. They are sorted as text, which puts
  // `21:30` before `7:30`. `false` is the curtain closing, and both 7:30 runs are `true`: the
  // light turned on and the curtain opened.
  expect(outcomes.sort()).toEqual(['21:30 false true', '7:30 true true', '7:30 true true']);

  await view(page, 'My Day');
  await expect(shown(page)).toContainText('starts at : 7:30 AM');
  await expect(timeline(page)).toHaveText([
    /07:30\s*AM\s*ON\s*Ceiling Light\s*\(Living Room\)/,
    /07:30\s*AM\s*OPEN\s*Bedroom Curtain\s*\(Bedroom\)/,
    /9:30\s*PM\s*CLOSE\s*Bedroom Curtain/,
  ]);
  await button(page, 'Routine History').click();
  await expect(shown(page)).toContainText('Ceiling Light');
  await button(page, 'Close').click();
  await expect(title(page)).toHaveText('Routine Details');
});

test('editing a routine moves the actions at its start, and applies its days to all', async ({
  page,
  platform,
}) => {
  const routine = async () => (await platform.world()).scheduleScens[0];
  // The time is part of the button's name, so finding the button also checks the time that the
  // form shows.
  const time = (name: string) => shown(page).getByRole('button', { name: `Schedule Time ${name}` });
  // The world calls the id `_id`, while the edit request expects `scheduleSceneId`, so it is
  // renamed and kept out of `record`.
  const { _id: scheduleSceneId, actions, ...record } = (await routine())!;
  const { switch_appliances } = (await platform.world()).devices.find(
    ({ _id }) => _id === actions[0]!.UDid,
  )!;
  const { _id: switch_appliance_id, switch_no, name } = switch_appliances[1]!;
  // The second action copies the first one, but belongs to another switch of the same device and
  // runs at 7:00, half an hour after the start.
  const later = { ...actions[0]!, switch_appliance_id, switch_no, name, hour: 7, mins: 0 };
  const twoActions = { ...record, actions: [...actions, later], no_of_apps: 2 };
  // This is saved before the page signs in, so the application loads the routine with both
  // actions.
  await platform.ask('ravi', 'scheduleScenes/edit', { ...twoActions, scheduleSceneId });
  await openScenes(page, platform);
  await view(page, 'Wake Up');
  await button(page, 'Edit').click();
  await time('06:30 AM').click();
  // The start moves from 6:30 to 8:30. An action at the old start moves along, but the one at 7:00
  // does not and is now too early.
  await setClock(page, '8', 'AM');
  await shown(page).getByRole('checkbox', { name: 'Sunday' }).click();

  // The second action would run before the start time.
  await button(page, 'Save Scene').click();
  await answerDialog(page, 'Okay', 'Time must be after the trigger time 08:30 AM');
  await row(page, 'Edit Appliances').click();
  await button(page, 'Save Edits').click();
  // In the list of appliances the same rule applies, and the message also names the action that
  // breaks it.
  await answerDialog(
    page,
    'Okay',
    `${name} in Living Room: Time must be after the trigger time 08:30 AM`,
  );
  // Only the other phone has sent an edit.
  expect(await platform.sent('cloud', 'scheduleScenes/edit')).toHaveLength(1);
  // The form behind still has its unsaved changes, including the start at 8:30.
  await shown(page).locator('ion-back-button').click();

  await time('08:30 AM').click();
  // 5:30 is before 7:00, so the second action is valid again without being changed.
  await setClock(page, '5', 'AM');
  // The routine is turned off after the form was loaded. Saving must keep it off instead of
  // writing back the old state.
  await platform.ask('ravi', 'scheduleScenes/triggerActive', { scheduleSceneId, isActive: false });
  await button(page, 'Save Scene').click();
  await expect(toast(page, 'It is off and will not run until it is turned on')).toBeVisible();
  await expect(shown(page).getByRole('button', { name: 'Wake Up' })).toContainText('5:30 AM');
  const days = [0, 1, 2, 3, 4, 5];
  // The first action has followed the start to 5:30, and the second has kept 7:00. `toMatchObject`
  // also requires that there are exactly two actions, and both must have the routine's new days.
  expect(await routine()).toMatchObject({
    hour: 5,
    mins: 30,
    days,
    isActive: false,
    actions: [
      { hour: 5, mins: 30, days, switch_state: 1 },
      { hour: 7, mins: 0, days },
    ],
  });

  await view(page, 'Wake Up');
  await button(page, 'Delete').click();
  await answerDialog(page, 'Delete', 'This deletes the scene');
  await expect(title(page)).toHaveText('Scenes');
  await expect(shown(page)).not.toContainText('Wake Up');
  expect(await routine()).toBeUndefined();
});

test('a user who leaves while a scene is created finds it in the list', async ({
  page,
  platform,
}) => {
  await openScenes(page, platform);
  await create(page, 'Scene');
  await button(page, 'Party Scene').click();
  await button(page, 'Next').click();
  await selectInRoom(page, 'Study', () => box(page, 'Study Lamp').click());
  // The answer must be held before Create is clicked, or it could arrive before the user has left
  // the tab.
  const release = await holdAnswer(page, /scenes\/create/);
  await button(page, 'Create').click();
  await dismissLoader(page);
  await page.getByRole('tab', { name: 'Home' }).click();
  await expect(title(page)).toHaveText('Lake House');
  await release();
  await expect(toast(page, 'Scene Created')).toBeVisible();
  // The title is checked again after the message, because the late answer must not take the user
  // away from Home.
  await expect(title(page)).toHaveText('Lake House');
  await page.getByRole('tab', { name: 'Scenes' }).click();
  await expect(shown(page).getByRole('button', { name: 'Party Scene' })).toBeVisible();
  // The pages of the creation form must be gone from the document, and not just hidden behind the
  // list.
  await expect(page.locator('page-room-list')).toHaveCount(0);
});

test('editing a scene keeps the changes of another phone, and marks deleted devices', async ({
  page,
  platform,
}) => {
  const scene = async () =>
    (await platform.world()).scenes.find(({ _id }) => _id === 'good-night')!;
  const states = async () =>
    (await scene()).actions.map(({ switch_no, switch_state }) => [switch_no, switch_state]);
  await openScenes(page, platform);
  await view(page, 'Good Night');
  await button(page, 'Edit').click();
  await row(page, 'Edit Appliances').click();
  // This change exists only in the open form while the other phone saves its own edit below.
  await selectInRoom(page, 'Living Room', () => box(page, 'Fan').click());

  const { _id: sceneId, actions, ...record } = await scene();
  const [ceiling, ...otherActions] = actions;
  const changed = {
    ...record,
    sceneId,
    actions: [{ ...ceiling, switch_state: 1 }, ...otherActions],
  };
  await platform.ask('asha', 'scenes/edit', changed);
  await button(page, 'Save Edits').click();
  await expect(toast(page, 'Scene Edited!!')).toBeVisible();
  // The first pair has the other phone's state 1. Writing back the actions that the form had
  // loaded would have lost it.
  expect(await states()).toEqual([
    [1, 1],
    [2, 0],
    [3, 0],
    [1, 0],
  ]);

  const { _id: id } = deviceIn(await platform.world(), 'Bedside Light');
  await platform.ask('ravi', 'userdevices/userdevice/delete', { id });
  await view(page, 'Good Night');
  // The action of a deleted device stays in the scene, with a note in the place of its room.
  await expect(timeline(page).last()).toHaveText(/OFF\s*Bedside Light\s*\(no longer in the home\)/);
});

test('editing keeps the actions of remotes that cannot be loaded', async ({ page, platform }) => {
  const key = { UDid: 'ud-x', device: 'x', actionType: 'irAction', ir_appliance_id: 'ac' };
  const actions = [{ ...key, ir_appliance: 'ac', ir_action: 'POWER_ON', room_id: 'living-room' }];
  const homeId = 'lake-house';
  const newScene = { homeId, sceneName: 'Cool', no_of_apps: 1, isActive: true, actions };
  await platform.ask('ravi', 'scenes/create', newScene);
  platform.expectLog(/500/);
  // With 99 failures, later attempts to load the remotes fail too, so the application knows
  // nothing about this one during the whole test.
  await platform.post('fault', { path: 'ir_appliances/myapps', status: 500, times: 99 });
  await openScenes(page, platform);
  await view(page, 'Cool');
  await expect(shown(page)).toContainText('could not be loaded');
  await button(page, 'Edit').click();
  await row(page, 'Edit Appliances').click();
  await expect(shown(page)).toContainText('could not be loaded');
  await selectInRoom(page, 'Study', () => box(page, 'Study Lamp').click());
  await button(page, 'Save Edits').click();
  await expect(toast(page, 'Scene Edited!!')).toBeVisible();
  const saved = (await platform.world()).scenes.find(({ sceneName }) => sceneName === 'Cool')!;
  expect(saved.actions).toHaveLength(2);
  // The remote's action must come back with the same fields although the page could not show it.
  // The position does not matter; the other action is the Study Lamp.
  expect(saved.actions).toEqual(expect.arrayContaining(actions));
});

test('a late deletion does not close another scene’s page, but a deleted scene’s page closes', async ({
  page,
  platform,
}) => {
  await openScenes(page, platform);
  await view(page, 'Movie Night');
  // The deletion of Movie Night is answered only after another scene's page has been opened.
  const release = await holdAnswer(page, /scenes\/delete/);
  await button(page, 'Delete').click();
  await answerDialog(page, 'Delete', 'This deletes the scene');
  await dismissLoader(page);
  await shown(page).locator('ion-back-button').click();
  await view(page, 'Good Night');
  await release();
  // If the late answer had closed this page, there would be no Edit button to click.
  await button(page, 'Edit').click();
  // A locator is resolved anew at each use, so `name` also works for the form that is opened
  // later.
  const name = shown(page).getByRole('textbox', { name: 'Scene Name' });
  await expect(name).toHaveValue('Good Night');

  // Fields that this phone has not changed keep the other phone's values.
  const scene = async () => (await platform.world()).scenes.find(({ _id }) => _id === 'good-night');
  const { _id: sceneId, ...record } = (await scene())!;
  const changedScene = { ...record, sceneId, sceneName: 'Dark', actions: record.actions.slice(1) };
  await platform.ask('ravi', 'scenes/edit', changedScene);
  // Nothing was changed in this form, so saving must not bring back the old name or the action
  // that was removed.
  await button(page, 'Save Scene').click();
  await expect(toast(page, 'Scene Edited!!')).toBeVisible();
  expect(await scene()).toMatchObject({ sceneName: 'Dark', actions: changedScene.actions });

  await view(page, 'Dark');
  await button(page, 'Edit').click();
  await name.fill('Darker');
  await platform.ask('ravi', 'scenes/delete', { sceneId });
  await button(page, 'Save Scene').click();
  await expect(toast(page, 'This scene was deleted.')).toBeVisible();
  await expect(title(page)).toHaveText('Scenes');
  // `Dark` is also a part of `Darker`, so neither the saved nor the unsaved name may appear.
  await expect(shown(page)).not.toContainText('Dark');
});
