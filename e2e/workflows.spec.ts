/*
 * Browser tests that drive the workflow pages as one signed-in user and compare what the page
 * shows with what the simulated platform stores. The helpers open the Workflows list, fill pickers
 * and sheets, and wait for each to close before the next step. Changes by a second phone go
 * through platform.ask as 'ravi', while faults, sensor reports and clock moves go through
 * platform.post. Results are read back from platform.world() or from the requests the cloud
 * received. Faults and held answers have to be set up before the click that meets them.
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
  test,
  tile,
  title,
  toast,
  dismissLoader,
} from './app.ts';
import type { Platform } from './app.ts';

const hourMs = 3_600_000;
/**
 * A string name matches any group whose name contains it, and the locator is evaluated anew at
 * each use. A stored locator such as "above 30" therefore finds nothing once the threshold has
 * changed.
 */
const trigger = (page: Page, name: string | RegExp) => shown(page).getByRole('group', { name });
const action = (page: Page, number: number) => tile(page, `Action ${number}`);
/**
 * Matches the whole label, so that 'Switch' or 'ON' cannot hit a longer option. It waits until the
 * option is gone because picks often follow one another, and the next one must not search a sheet
 * that is still closing.
 */
const pick = async (page: Page, option: string) => {
  const choice = page
    .locator('ion-action-sheet')
    .getByRole('button', { name: option, exact: true });
  await choice.click();
  await expect(choice).toHaveCount(0);
};
/**
 * Loads the world on each call, so the state is current. An unknown name yields undefined despite
 * the assertion, and the caller then fails when it reads a field.
 */
const device = async (platform: Platform, name: string) =>
  (await platform.world()).devices.find(({ device_name }) => device_name === name)!;

async function openWorkflows(page: Page, platform: Platform, user = 'asha') {
  await platform.signIn(page, user);
  await page.getByRole('tab', { name: 'Scenes' }).click();
  await shown(page).locator('ion-segment-button', { hasText: 'Workflows' }).click();
}

/**
 * Expects the stored trigger to be above 30 still: a test that changes the threshold beforehand
 * cannot use this. Waiting for the trigger ensures that the page has loaded before the test
 * changes data from another phone.
 */
async function openWorkflow(page: Page, platform: Platform) {
  await openWorkflows(page, platform);
  await shown(page).getByText('Hot Days').click();
  await expect(trigger(page, 'When temperature is above 30')).toBeVisible();
}

/** Another phone deletes a device. */
const remove = (platform: Platform, id: string) =>
  platform.ask('ravi', 'userdevices/userdevice/delete', { id });

/** Selects a time like "10:30 PM" in a time picker. */
async function setTime(page: Page, label: string, time: string) {
  await shown(page).getByRole('button', { name: label }).click();
  const clock = page.locator('ion-datetime');
  // The time is split at the colon and the space, and each part belongs to the wheel at its index:
  // "10:30 PM" gives 10, 30 and PM for wheels 0, 1 and 2.
  for (const [wheel, part] of time.split(/[: ]/).entries()) {
    await clock.locator('ion-picker-column').nth(wheel).getByText(part, { exact: true }).click();
  }
  await clock.getByRole('button', { name: 'Okay' }).click();
  await expect(clock).toHaveCount(0);
  // The button's name includes the chosen time, which proves that the picker passed its value to
  // the form.
  await expect(button(page, `${label} ${time}`)).toBeVisible();
}

/**
 * Starts on the list and ends after the form is submitted, where the first sheet for a trigger is
 * about to open. Callers continue with pick.
 */
async function createWorkflow(page: Page, room: string) {
  await button(page, 'Add').click();
  await shown(page).getByRole('textbox', { name: 'Name' }).fill('Nights');
  await choose(page, 'Room', room);
  await setTime(page, 'Starts At', '10:30 PM');
  await setTime(page, 'Ends At', '10:30 PM');
  // Equal start and end times are not accepted, so Next stays disabled until the end is moved to
  // 6:30 AM.
  await expect(button(page, 'Next')).toBeDisabled();
  await setTime(page, 'Ends At', '6:30 AM');
  // The second click must not create a second workflow. The tests that call this count the
  // creation requests.
  await button(page, 'Next').dblclick();
}

/** Moves the threshold by this many steps; a new one starts at 1. */
async function setValue(page: Page, steps: number) {
  const value = page.locator('page-trigger-value-sheet');
  // From the initial 1, 19 steps give 20. With 0 steps the sheet is only confirmed, which suits a
  // slider that the test has already moved itself.
  for (let step = 0; step < steps; step++) await value.getByRole('slider').press('ArrowRight');
  await value.getByRole('button', { name: 'Okay' }).click();
  await expect(value).toHaveCount(0);
}

test('a workflow runs at night when it gets dark, sends a notification, and is edited, paused and deleted', async ({
  page,
  platform,
}) => {
  // Starts at noon, since dusk would trigger the workflow.
  const startTime = new Date().setHours(36, 0, 0, 0);
  // Hour 36 rolls over to noon of the next day, so the clock moves forward whatever the time of
  // the run: at 15:00 it advances 21 hours.
  await platform.post('clock', { advanceMs: startTime - Date.now() });
  await openWorkflows(page, platform);
  await createWorkflow(page, 'Kitchen');
  await pick(page, 'Light');
  await pick(page, 'below');
  await setValue(page, 19);
  await expect(button(page, '20 lux')).toBeVisible();
  await button(page, 'Save').click();
  // Saving the trigger while its first action is incomplete leads to that action instead of
  // sending anything.
  await answerDialog(page, 'Okay', 'Save Action 1 and proceed');
  await choose(page, 'Action Type', 'Switch Action');
  // An action without a switch cannot be saved; the button is only usable after the room and the
  // switch are chosen.
  await expect(button(page, 'Save Action')).toBeDisabled();
  await choose(page, 'Room', 'Living Room');
  await choose(page, 'Switch', 'Fan');
  await shown(page).getByRole('switch').click();
  await button(page, 'Save Action').click();
  await button(page, 'Add Action').click();
  await choose(page, 'Action Type', 'Get a Notification');
  // The tags have to appear literally in the trigger's description below, which shows that the
  // text is not rendered as markup.
  await shown(page).getByLabel('Notification Title').fill('<b>Dark</b>');
  await shown(page).getByLabel('Notification Message').fill('Mind the step');
  await button(page, 'Save Action').click();
  await button(page, 'Save').dblclick();

  const darkTrigger = trigger(page, 'When light is below 20');
  await expect(darkTrigger).toContainText('Turn ON Fan in Living Room');
  await expect(darkTrigger).toContainText('saying, "<b>Dark</b>"');
  expect(await platform.sent('cloud', 'workflows/new_group')).toHaveLength(1);
  // The pattern ends with $ to leave out new_group. Taking the rest of the list as well checks
  // that the double click on Save sent one request.
  const [made, ...others] = await platform.sent('cloud', 'workflows/new$');
  expect(others).toEqual([]);
  // Times are sent as hours times 100 plus minutes: 10:30 PM becomes 22 * 100 + 30 = 2230, and
  // 6:30 AM becomes 630. The threshold travels as a string.
  expect(made!.body).toMatchObject({
    wd_id: 'a4cf12000007',
    workflow: { w_type: 'light_below', trigger_value: '20', starts_at: 2230, ends_at: 630 },
  });

  // Outside its hours nothing happens; after midnight it runs.
  platform.expectLog(/401/);
  const { wd_id } = await device(platform, 'Kitchen Sensors');
  // Sends the brightness as text, then moves the clock two seconds so that the platform can act on
  // it before the test reads the result.
  const report = async (lux: number) => {
    await platform.post('report', { device: wd_id, payload: { sns: { lux: [{ v: `${lux}` }] } } });
    await platform.post('clock', { advanceMs: 2000 });
  };
  const fan = async () => (await device(platform, 'Living Room Board')).state.switch!.relays[1];
  // It is just past noon, outside 22:30 to 6:30, so 10 lux must not switch the fan although it is
  // below 20.
  await report(10);
  expect(await fan()).toBe(0);
  await report(300);
  // Noon plus 13 hours is 1 AM, within hours that span midnight. The report of 300 before the 12
  // makes the light fall below 20 inside those hours.
  await platform.post('clock', { advanceMs: 13 * hourMs });
  await report(300);
  await report(12);
  expect(await fan()).toBe(1);

  await darkTrigger.getByRole('button', { name: 'Workflow Execution History' }).click();
  const runs = shown(page).locator('ui-run-history ion-item', { has: page.locator('time') });
  // The pattern is not in an array, so the check also fails if there is more than one run. \s
  // accepts the narrow space that browsers may put before AM.
  await expect(runs).toHaveText(/1:00\sAM/);
  await runs.click();
  await expect(shown(page)).toContainText('below 20');
  await expect(shown(page)).toContainText('12');
  // One mark for each of the two actions, the switch and the notification.
  await expect(shown(page).getByRole('img', { name: 'Done' })).toHaveCount(2);
  await expect(shown(page)).toContainText('Turn ON Fan in Living Room');
  // The event was opened from the history, so each Close goes back one page: first from the event,
  // then from the history.
  for (const name of ['Workflow Event', 'Workflow']) {
    await expect(title(page)).toHaveText(name);
    await button(page, 'Close').click();
  }

  // "Back" skips the form that created the workflow.
  await expect(title(page)).toHaveText('Workflow');
  await shown(page).locator('ion-back-button').click();
  await shown(page).getByText('Nights').click();
  // The page has an Edit button for the workflow and one for its trigger; the first belongs to the
  // workflow.
  await button(page, 'Edit').first().click();
  await shown(page).getByRole('textbox', { name: 'Name' }).fill('Dark Nights');
  await setTime(page, 'Ends At', '7:30 AM');
  await button(page, 'Save').click();
  await expect(toast(page, 'Saved!!')).toBeVisible();

  // The wait begins before the click so that a fast answer is not missed. The button can change
  // before the cloud has answered, and the reports below must not arrive until the trigger is
  // disabled there.
  const disabled = page.waitForResponse(/v1\/workflows$/);
  await darkTrigger.getByRole('button', { name: 'Disable' }).click();
  await expect(darkTrigger.getByRole('button', { name: 'Enable' })).toBeVisible();
  await disabled;
  // Repeats the fall from 300 to below 20 that ran the workflow before. The one run found is the
  // earlier one.
  await report(300);
  await report(10);
  expect(
    (await platform.world()).runs.filter(({ w_type }) => w_type === 'light_below'),
  ).toHaveLength(1);
  await darkTrigger.getByRole('button', { name: 'Delete' }).click();
  await answerDialog(page, 'Delete');
  await expect(button(page, 'Add Trigger')).toBeVisible();

  await shown(page).getByText('Delete Workflow').click();
  await answerDialog(page, 'Delete');
  await expect(toast(page, 'WorkFlow Deleted!')).toBeVisible();
  // An array requires exactly one item, so only the stored workflow may be left.
  await expect(shown(page).locator('ion-item')).toHaveText([/Hot Days/]);
});

test('going back from a new workflow does not create it again, and its editor closes', async ({
  page,
  platform,
}) => {
  await openWorkflows(page, platform);
  await createWorkflow(page, 'Study');
  await pick(page, 'Gas');
  await pick(page, 'Detected');
  await expect(shown(page)).toContainText('No devices supporting gas sensor are added in room.');
  // The condition can be chosen again by its button after a room turns out to have no suitable
  // sensor.
  await button(page, 'gas').click();
  await pick(page, 'Switch');
  await pick(page, 'OFF');
  // Cancelling at the choice of a device leaves the trigger's editor and shows the new workflow
  // without triggers.
  await pick(page, 'Cancel');
  await expect(button(page, 'Add Trigger')).toBeVisible();
  await page.goBack();
  await expect(shown(page)).toContainText('Nights');
  // Looks in the whole page, not only in the visible part, so a form left hidden in the navigation
  // stack would be found.
  await expect(page.locator('page-create-workflow')).toHaveCount(0);
  // Without $ the pattern also covers new_group. The single request is the creation of the
  // workflow, as no trigger was saved.
  expect(await platform.sent('cloud', 'workflows/new')).toHaveLength(1);
});

test('refused and unanswered requests change nothing', async ({ page, platform }) => {
  platform.expectLog(/500|409/);
  await openWorkflow(page, platform);
  const first = trigger(page, 'When temperature is above 30');
  // Affects POST requests, so loading the list by GET still works. One call refuses one request:
  // further down, a second attempt at the same save succeeds.
  const refuse = (path: string) =>
    platform.post('fault', { path, method: 'POST', status: 500, body: { err: 'Full' } });

  await refuse('workflows');
  await first.getByRole('button', { name: 'Disable' }).click();
  await answerDialog(page, 'Okay', 'Full');
  // The button still offers Disable, so the page shows the state that the cloud kept.
  await expect(first.getByRole('button', { name: 'Disable' })).toBeVisible();
  await refuse('workflows/delete');
  await first.getByRole('button', { name: 'Delete' }).click();
  await answerDialog(page, 'Delete');
  await answerDialog(page, 'Okay', 'Full');
  await expect(first).toBeVisible();

  // A device has one trigger of each type.
  await button(page, 'Add Trigger').click();
  await pick(page, 'Temperature');
  await pick(page, 'below');
  // Confirms the initial value 1 without moving the slider. It is refused, so the lower bound
  // itself is not allowed.
  await page.locator('page-trigger-value-sheet').getByRole('button', { name: 'Okay' }).click();
  await answerDialog(page, 'Okay', 'Invalid Temperature, It must be in between 1 and 50');
  await button(page, 'Select').click();
  // 1 plus 40 steps is 41. That is within the sensor's range but conflicts with the existing
  // trigger above 30, which is reported only on saving.
  await setValue(page, 40);
  await choose(page, 'Action Type', 'Scene Action');
  await choose(page, 'Scene', 'Movie Night');
  await button(page, 'Save Action').click();
  await button(page, 'Save').click();
  await answerDialog(page, 'Okay', 'temperature below 30 is accepted');
  await button(page, '41 ℃').click();
  const slider = page.locator('page-trigger-value-sheet').getByRole('slider');
  // 21 steps down from 41 give 20, and setValue with 0 steps then confirms it.
  for (let step = 0; step < 21; step++) await slider.press('ArrowLeft');
  await setValue(page, 0);
  await refuse('workflows/new');
  await button(page, 'Save').click();
  await answerDialog(page, 'Okay', 'Full');
  // After the refusal the editor is still open with its action, so closing it offers to save, and
  // this time the request succeeds.
  await expect(action(page, 1)).toContainText('Play the scene Movie Night');
  await button(page, 'Close').click();
  await answerDialog(page, 'Save');
  await expect(trigger(page, 'When temperature is below 20')).toBeVisible();

  // Another phone deletes a trigger while its editor is open.
  await first.getByRole('button', { name: 'Edit' }).click();
  // The first stored workflow is the trigger above 30; the one created in this test comes after
  // it.
  const { _id: workflow_id, device_id } = (await platform.world()).workflows[0]!;
  await platform.ask('ravi', 'workflows/delete', { workflow_id, device_id });
  await button(page, 'Close').click();
  await answerDialog(page, 'Discard');
  await expect(first).toHaveCount(0);
});

test('deleted devices are marked, kept as stored, and can be removed', async ({
  page,
  platform,
}) => {
  await openWorkflow(page, platform);
  const first = trigger(page, 'When temperature is above 30');
  await first.getByRole('button', { name: 'Edit' }).click();
  await button(page, 'Add Action').click();
  await choose(page, 'Action Type', 'Regulate/Dimmer Action');
  await choose(page, 'Room', 'Bedroom');
  await choose(page, 'Switch', 'Bedroom Fan');
  // The level must not be kept for another action type.
  await shown(page).getByRole('slider').press('ArrowRight');
  // Changes the type after a level was set. The saved action must be a plain switch action with
  // the value 0, as the switch was not touched.
  await choose(page, 'Action Type', 'Switch Action');
  await choose(page, 'Switch', 'Bedroom Fan');
  await button(page, 'Save Action').click();
  await expect(action(page, 2)).toContainText('Turn OFF Bedroom Fan in Bedroom');
  await button(page, 'Save').click();
  await expect(first).toContainText('Turn OFF Bedroom Fan');
  const actions = async () => (await platform.world()).workflows[0]!.w_actions;
  // Kept as a snapshot, including the reference to the device that is about to be deleted, for
  // comparison after the next save.
  const stored = await actions();
  expect(stored[1]).toMatchObject({ type: 'switch', switch_value: 0 });

  const { _id } = await device(platform, 'Bedroom Dimmer');
  await remove(platform, _id);
  // Leaving and reopening the page loads the devices again, and the trigger then marks the deleted
  // one.
  await shown(page).locator('ion-back-button').click();
  await shown(page).getByText('Hot Days').click();
  await expect(first).toContainText('no longer in the home');
  await first.getByRole('button', { name: 'Edit' }).click();
  await button(page, 'Save').click();
  await expect(page.locator('page-new-trigger')).toHaveCount(0);
  // Saving without changes must not drop or rewrite the action whose device is gone.
  expect(await actions()).toEqual(stored);

  // The trigger must remain removable when the sensor device is gone too, so that no entry is
  // stuck in the list.
  await remove(platform, (await device(platform, 'Kitchen Sensors'))._id);
  await first.getByRole('button', { name: 'Delete' }).click();
  await answerDialog(page, 'Delete');
  await expect(first).toHaveCount(0);
  expect((await platform.world()).workflows).toEqual([]);
});

test('an open trigger takes over another phone’s changes, and asks for a new sensor if its own is deleted', async ({
  page,
  platform,
}) => {
  await openWorkflow(page, platform);
  const { _id: workflow_id, device_id } = (await platform.world()).workflows[0]!;
  const w_actions = [{ type: 'scene', scene_id: 'movie-night', sceneName: 'Movie Night' }];
  // Sends just the given fields, as another phone would while this one has the trigger open.
  const change = (workflow: object) =>
    platform.ask('ravi', 'workflows', { workflow_id, device_id, workflow });
  // Matches any temperature trigger because the threshold changes from 30 to 33 during the test.
  const edit = () =>
    trigger(page, /^When temp/)
      .getByRole('button', { name: 'Edit' })
      .click();
  await edit();
  await button(page, '30 ℃').click();
  await setValue(page, 3);
  // Both phones have now changed the value, 33 here and 40 there, but only the other phone changed
  // the actions. On saving, this user's value wins and the other's actions are taken over.
  await change({ trigger_value: '40', w_actions });
  await button(page, 'Save').click();
  await expect(trigger(page, 'When temperature is above 33')).toContainText('Movie Night');
  expect((await platform.world()).workflows).toMatchObject([{ trigger_value: '33', w_actions }]);

  await edit();
  const { _id: lamp } = await device(platform, 'Study Lamp');
  const switchTrigger = { w_type: 'switch_equal', trigger_value: 1, sensor_no: 1 };
  // Moves the same trigger to another device and type. Resuming the app makes the open editor load
  // it.
  await platform.ask('ravi', 'workflows', {
    workflow_id,
    device_id: lamp,
    workflow: switchTrigger,
  });
  await platform.post('phone', { resume: true });
  await expect(button(page, 'Study Lamp in Study')).toBeVisible();
  await remove(platform, lamp);
  await platform.post('phone', { resume: true });
  await expect(toast(page, 'This device is no longer in the home.')).toBeVisible();
  // Only the sensor is missing: the actions stay in the editor and are saved with the new switch.
  await button(page, 'Select').click();
  await pick(page, 'Porch Light in Garden');
  await button(page, 'Save').click();
  await expect(trigger(page, /Porch Light/)).toContainText('Movie Night');

  const gone = trigger(page, /^When/).getByText(
    'The device of this trigger is no longer in the home.',
  );
  // The message must be absent before the deletion; otherwise its later appearance would prove
  // nothing.
  await expect(gone).toHaveCount(0);
  await remove(platform, (await device(platform, 'Porch Light'))._id);
  await platform.post('phone', { resume: true });
  await expect(gone).toBeVisible();
});

test('a workflow finds its switch in the room to which it was moved', async ({
  page,
  platform,
}) => {
  const { _id: id, switch_appliances } = await device(platform, 'Study Lamp');
  const switchAction = {
    type: 'switch',
    switch_no: 1,
    switch_value: 1,
    device: id,
    room_id: 'study',
  };
  const { _id: workflow_id, device_id } = (await platform.world()).workflows[0]!;
  // The action still names the study while the lamp is moved to the kitchen below, so the page has
  // to find the room through the device.
  const w_actions = [{ ...switchAction, switch_appliance: switch_appliances[0]!._id }];
  await platform.ask('ravi', 'workflows', { workflow_id, device_id, workflow: { w_actions } });
  await platform.ask('ravi', 'userdevices/userdevice', { id, room_id: 'kitchen' });
  await openWorkflow(page, platform);
  const first = trigger(page, 'When temperature is above 30');
  await expect(first).toContainText('Turn ON Study Lamp in Kitchen');
  await first.getByRole('button', { name: 'Edit' }).click();
  await action(page, 1).getByRole('button', { name: 'Edit' }).click();
  await expect(action(page, 1)).not.toContainText('No switches available');
  await button(page, 'Save Action').click();

  // The phone's back button asks as well.
  const back = () => platform.post('phone', { back: true });
  await back();
  await expect(dialog(page)).toContainText('Discard Changes?');
  await answerDialog(page, 'Save');
  await expect(page.locator('page-new-trigger')).toHaveCount(0);
  const saved = (await platform.world()).workflows[0]!.w_actions;
  // Saving replaces the old room in the action with the device's present one and leaves its other
  // fields as they were.
  expect(saved).toMatchObject([{ ...switchAction, room_id: 'kitchen' }]);
});

test('a late deletion does not close another workflow’s page, but a deleted workflow’s page closes', async ({
  page,
  platform,
}) => {
  const times = { home_id: 'lake-house', room_id: 'kitchen', starts_at: 900, ends_at: 1800 };
  for (const name of ['First', 'Second'])
    await platform.ask('ravi', 'workflows/new_group', { ...times, name });
  await openWorkflows(page, platform);
  await shown(page).getByText('First').click();
  // Must be in place before Delete is confirmed. The loader is then dismissed by hand, so the user
  // can leave while the request is pending.
  const release = await holdAnswer(page, /delete_group/);
  await shown(page).getByText('Delete Workflow').click();
  await answerDialog(page, 'Delete');
  await dismissLoader(page);
  await shown(page).locator('ion-back-button').click();
  await shown(page).getByText('Second').click();
  // The answer for First arrives while Second is open. Its Edit button must still work, and the
  // form must hold Second's name.
  await release();
  await button(page, 'Edit').click();
  await expect(shown(page).getByRole('textbox', { name: 'Name' })).toHaveValue('Second');

  const world = await platform.world();
  const { _id: group } = world.workflow_groups.find(({ name }) => name === 'Second')!;
  // The other phone changes the end and this one only the name. The saved workflow must have both,
  // so a save may not send back the old end.
  await platform.ask('ravi', 'workflows/edit_group', { group, ends_at: 2000 });
  await shown(page).getByRole('textbox', { name: 'Name' }).fill('Third');
  await button(page, 'Save').click();
  await expect(toast(page, 'Saved!!')).toBeVisible();
  const kept = (await platform.world()).workflow_groups.find(({ _id }) => _id === group);
  expect(kept).toMatchObject({ name: 'Third', ends_at: 2000 });

  // After the deletion the resumed app asks for a workflow that no longer exists, and the browser
  // logs the 404.
  platform.expectLog(/404/);
  await platform.ask('ravi', 'workflows/delete_group', { group });
  await platform.post('phone', { resume: true });
  await expect(toast(page, 'This workflow was deleted.')).toBeVisible();
  await expect(shown(page)).toContainText('Hot Days');
  await expect(shown(page)).not.toContainText('Third');
});

test('in a home with five hundred devices a switch is selected by its room', async ({
  page,
  platform,
}) => {
  // Runs before sign-in so that the app loads the large home from the beginning.
  await platform.post('reset', { devices: 500 });
  await openWorkflow(page, platform);
  await button(page, 'Add Trigger').click();
  await pick(page, 'Switch');
  await pick(page, 'ON');
  // Here a room is asked for before the switch. In the small home the switches are offered at
  // once, as the test of a lost answer shows.
  await pick(page, 'Study');
  await pick(page, 'Study Lamp in Study');
  await expect(button(page, 'Study Lamp in Study')).toBeVisible();
});

test('a trigger is created once although the answer is lost, with the workflow’s current hours', async ({
  page,
  platform,
}) => {
  await openWorkflow(page, platform);
  await button(page, 'Add Trigger').click();
  await pick(page, 'Switch');
  await pick(page, 'ON');
  // The option's full label also names the room, and pick needs an exact label, so this one is
  // matched by a pattern.
  await page
    .locator('ion-action-sheet')
    .getByRole('button', { name: /Porch Light/ })
    .click();
  await choose(page, 'Action Type', 'Scene Action');
  await choose(page, 'Scene', 'Movie Night');
  await button(page, 'Save Action').click();
  const hours = { starts_at: 2000, ends_at: 600 };
  // The page was loaded with the old hours. The new trigger must carry 2000 and 600, so the app
  // has to read the workflow again before creating it.
  await platform.ask('ravi', 'workflows/edit_group', { group: 'hot-days', ...hours });
  platform.expectLog(/ERR_EMPTY_RESPONSE/);
  // The request is carried out but gets no answer. The app has to discover the trigger instead of
  // sending it again, which the empty rest of the requests confirms.
  await platform.post('fault', { path: 'workflows/new', lost: true });
  await button(page, 'Save').click();
  await expect(trigger(page, /Porch Light/)).toHaveCount(1);
  const [made, ...others] = await platform.sent('cloud', 'workflows/new');
  expect(made!.body).toMatchObject({ workflow: hours });
  expect(others).toEqual([]);
});

test('two phones change the condition and the actions of a trigger, and both changes are kept', async ({
  page,
  platform,
}) => {
  await openWorkflow(page, platform);
  const first = trigger(page, 'When temperature is above 30');
  await first.getByRole('button', { name: 'Edit' }).click();
  await button(page, 'Add Action').click();
  await choose(page, 'Action Type', 'Scene Action');
  await choose(page, 'Scene', 'Movie Night');
  await button(page, 'Save Action').click();
  const { _id: workflow_id, device_id } = (await platform.world()).workflows[0]!;
  const workflow = { trigger_value: '28' };
  await platform.ask('ravi', 'workflows', { workflow_id, device_id, workflow });
  await button(page, 'Save').click();
  await expect(trigger(page, 'When temperature is above 28')).toContainText('Movie Night');
  // The value comes from the other phone, and the list holds the stored action followed by the one
  // added here.
  expect((await platform.world()).workflows[0]).toMatchObject({
    ...workflow,
    w_actions: [{ sceneName: 'Good Night' }, { sceneName: 'Movie Night' }],
  });

  // What the user changes while the newest trigger is loaded is not saved with it.
  await trigger(page, 'When temperature is above 28').getByRole('button', { name: 'Edit' }).click();
  await button(page, '28 ℃').click();
  await setValue(page, 1);
  // Holds the loading that Save starts. The value is 29 when Save is clicked and becomes 34 while
  // the answer is held, but 29 must be stored.
  const release = await holdAnswer(page, /workflows\?workflow_group_id/);
  await button(page, 'Save').click();
  await button(page, '29 ℃').click();
  await setValue(page, 5);
  await release();
  await expect(trigger(page, 'When temperature is above 29')).toBeVisible();
});
