/*
 * These tests create, edit, pause and delete the schedules of switches, dimmers, lights, curtains
 * and air conditioners, and check that they run. They open a device's list of schedules and fill
 * in the form with the time picker's initial value, and some then advance the simulator's clock by
 * a day and read the device's state. Others hold answers, inject failures or let another user
 * change the same schedule, to check that the page and the cloud agree in the end. Changes are
 * confirmed through the simulated world, because the page alone does not prove that a request has
 * arrived.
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
  dismissLoader,
} from './app.ts';
import type { Platform } from './app.ts';

test.use({ contextOptions: { reducedMotion: 'reduce' } });

/**
 * 24 × 60 × 60 × 1000 milliseconds: advancing by this much passes every time of day once.
 */
const day = 86_400_000;
const row = (page: Page, text: string | RegExp) =>
  shown(page).locator('ion-item', { hasText: text });
/**
 * With more than one schedule in the list this matches several switches, and callers must then
 * choose with `first()` or `last()`.
 */
const toggle = (page: Page) => shown(page).getByRole('switch');
/**
 * The world is fetched on each call, so an earlier result does not follow later changes.
 */
const heater = async (platform: Platform) =>
  (await platform.world()).devices.find(({ device_name }) => device_name === 'Water Heater')!;

/** Takes the time picker's initial value, which is the phone's time: 7:30. */
async function takePresentTime(page: Page) {
  await page.clock.setFixedTime(new Date().setHours(7, 30, 0, 0));
  await shown(page).getByRole('button', { name: 'Schedule Time' }).click();
  await page.locator('ion-datetime').getByRole('button', { name: 'Okay' }).click();
  // The clock is released only after the picker has closed, so that it cannot take over another
  // time than 7:30.
  await expect(page.locator('ion-datetime')).toHaveCount(0);
  await page.clock.setSystemTime(Date.now());
}

/**
 * Without a room, the device is looked for directly on the Devices tab. Otherwise the room's tile
 * is opened first.
 */
async function openSchedules(page: Page, platform: Platform, name: string, room = '') {
  await platform.signIn(page);
  await page.getByRole('tab', { name: 'Devices' }).click();
  if (room) await tile(page, room).locator('.ring').click();
  await tile(page, name).getByRole('button', { name: 'Settings' }).click();
  await row(page, 'Switch can be scheduled').click();
  await expect(title(page)).toHaveText('All Schedules');
}

test('a schedule is created, runs, is paused and deleted', async ({ page, platform }) => {
  await openSchedules(page, platform, 'Water Heater');
  await expect(shown(page)).toContainText('No schedules yet!');
  await button(page, 'Create Schedule').click();
  // The button that opens the form and the one that submits it have the same name. The locator is
  // resolved at each use, so from here on it means the form's button, which stays disabled until a
  // time is chosen.
  const create = button(page, 'Create Schedule');
  await expect(create).toBeDisabled();
  await takePresentTime(page);
  // The other five days are already ticked, so these two clicks lead to all seven in the request
  // below. The schedule then runs within a day, whatever the day of the test.
  for (const name of ['Saturday', 'Sunday']) {
    await shown(page).getByRole('checkbox', { name }).click();
  }
  await create.dblclick();
  await expect(toast(page, 'Schedule Added')).toBeVisible();
  await expect(title(page)).toHaveText('All Schedules');
  await expect(row(page, 'Water Heater: Turn ON')).toHaveCount(1);
  // `others` must be empty: the double click may send only one request.
  const [made, ...others] = await platform.sent('cloud', 'schedules/create');
  expect(others).toEqual([]);
  expect(made!.body).toMatchObject({
    homeId: 'lake-house',
    days: [0, 1, 2, 3, 4, 5, 6],
    isRepeat: true,
    switch_state: 1,
  });

  // It runs within the next day.
  platform.expectLog(/401/);
  await platform.post('clock', { advanceMs: day });
  expect((await heater(platform)).state.switch!.relays).toEqual([1]);
  await row(page, 'Turn ON').getByRole('button').click();
  await expect(row(page, 'Repeats')).toContainText('Su M T W Th F Sa');
  await button(page, 'Schedule History').click();
  // Only items with a time are runs; other items in the history are left out.
  const runs = shown(page).locator('ui-run-history ion-item', { has: page.locator('time') });
  // `\s` accepts any kind of space before AM, not just the ordinary one.
  await expect(runs).toHaveText(/7:30\sAM\s*On/);
  await runs.click();
  await expect(dialog(page)).toContainText('The action was successfully executed');
  await answerDialog(page, 'Okay');
  await expect(dialog(page)).toHaveCount(0);
  await button(page, 'Close').click();
  await shown(page).locator('ion-back-button').click();

  // A paused schedule does not run.
  await toggle(page).click();
  await expect(toggle(page)).not.toBeChecked();
  // The toggle on the page may change before the cloud has saved the state, so the world is polled
  // before the clock moves on.
  await expect.poll(async () => (await platform.world()).schedules.at(-1)!.isActive).toBe(false);
  const runsSoFar = (await platform.world()).runs.length;
  await platform.post('clock', { advanceMs: day });
  const { runs: all, schedules } = await platform.world();
  // Only the runs added since the pause are looked at, and of those only the ones of this
  // schedule, since others may run during the same day.
  expect(all.slice(runsSoFar).filter(({ of }) => of === schedules.at(-1)!._id)).toEqual([]);

  await row(page, 'Turn ON').getByRole('button').click();
  await button(page, 'Delete Schedule').click();
  await expect(dialog(page)).toContainText('This deletes the schedule made for the switch');
  await answerDialog(page, 'Delete');
  await expect(shown(page)).toContainText('No schedules yet!');
  // The schedule that existed before the test must survive the deletion.
  expect((await platform.world()).schedules.map(({ _id }) => _id)).toEqual(['porch-at-dusk']);
});

test('after a failed request the toggle is reset and the schedule kept', async ({
  page,
  platform,
}) => {
  await openSchedules(page, platform, 'Porch Light', 'Garden');
  platform.expectLog(/500/);
  for (const path of ['schedules/triggerActive', 'schedules/delete']) {
    // Each path fails once with the text `Full`, which the error dialog shows for the deletion.
    await platform.post('fault', { path, status: 500, body: { err: 'Full' } });
  }
  await toggle(page).click();
  await answerDialog(page, 'Okay');
  await expect(dialog(page)).toHaveCount(0);
  // The refused change is undone on the page, so the toggle shows again what the cloud has.
  await expect(toggle(page)).toBeChecked();

  await row(page, '6:30 PM').getByRole('button').click();
  await button(page, 'Delete Schedule').click();
  await answerDialog(page, 'Delete');
  // The filter picks the error by its text, even if the confirmation dialog is still closing.
  await dialog(page).filter({ hasText: 'Full' }).getByRole('button').click();
  // A failed deletion leaves the schedule's page open, and the list behind it still has the entry.
  await expect(title(page)).toHaveText('Schedule');
  await shown(page).locator('ion-back-button').click();
  await expect(row(page, '6:30 PM')).toHaveCount(1);

  // Somebody else has deleted the schedule.
  await row(page, '6:30 PM').getByRole('button').click();
  // The page still shows the schedule when it is deleted elsewhere, so its own deletion is
  // answered with 404. The user gets what was wanted, and therefore a short message and not an
  // error dialog.
  await platform.ask('ravi', 'schedules/delete', { scheduleId: 'porch-at-dusk' });
  platform.expectLog(/404/);
  await button(page, 'Delete Schedule').click();
  await answerDialog(page, 'Delete');
  await expect(toast(page, 'This schedule was deleted.')).toBeVisible();
  await expect(shown(page)).toContainText('No schedules yet!');
  // Only one message.
  await expect(page.locator('ion-toast')).toHaveCount(0);
  await expect(dialog(page)).toHaveCount(0);
});

test('a dimmer’s schedule sets a level and can be edited, and no second one is created at the same time', async ({
  page,
  platform,
}) => {
  await openSchedules(page, platform, 'Bedroom Fan', 'Bedroom');
  await button(page, 'Create Schedule').click();
  await takePresentTime(page);
  await choose(page, 'Action Type', 'Regulate/Dimmer Action');
  // One key press brings the slider to level 2, as the new row shows.
  await shown(page).getByRole('slider').press('ArrowRight');
  await button(page, 'Create Schedule').click();
  await expect(row(page, 'Bedroom Fan: Regulate/Dim 2')).toBeVisible();

  await button(page, 'Create Schedule').click();
  await takePresentTime(page);
  await button(page, 'Create Schedule').click();
  // The second schedule has the same time as the first. It is refused without a request, so the
  // count below stays at 1.
  await expect(toast(page, 'Schedule at 07:30 already exists')).toBeVisible();
  expect(await platform.sent('cloud', 'schedules/create')).toHaveLength(1);
  // The refusal leaves the form open, so it has to be closed by hand.
  await shown(page).locator('ion-back-button').click();

  await row(page, 'Regulate/Dim 2').getByRole('button').click();
  await button(page, 'Edit').click();
  await expect(shown(page)).toContainText('Dimmer Value');
  await shown(page).getByRole('slider').press('ArrowRight');
  // Turning repetition off also clears the days: the request has an empty list, and the page shows
  // `None`.
  await shown(page).getByText('Repeat Schedule').click();
  await button(page, 'Save Schedule').click();
  await expect(toast(page, 'Schedule Edited Successfully!')).toBeVisible();
  await expect(row(page, 'Dimmer')).toContainText('3');
  await expect(row(page, 'Repeats')).toContainText('None');
  const [edit] = await platform.sent('cloud', 'schedules/edit');
  // The slider's level is converted for the request: level 3, reached by a second key press, is
  // sent as 99.
  expect(edit!.body).toMatchObject({ dimm_value: 99, days: [], isRepeat: false, isActive: true });
});

test('the history loads more on scrolling, and a failure can be reported', async ({
  page,
  platform,
}) => {
  await openSchedules(page, platform, 'Porch Light', 'Garden');
  await row(page, '6:30 PM').getByRole('button').click();
  await button(page, 'Schedule History').click();
  const runs = shown(page).locator('ui-run-history ion-item', { has: page.locator('time') });
  // The first load brings 20 runs; the rest of the 45 come only with scrolling.
  await expect(runs).toHaveCount(20);
  await runs.last().scrollIntoViewIfNeeded();
  await expect
    .poll(async () => {
      // Scrolling is part of the polling, because one movement may load only a part of the
      // remaining runs.
      await page.mouse.wheel(0, 5000);
      return runs.count();
    })
    .toBe(45);

  // Among the failed runs this is the second, with a cause other than that of the newest entry,
  // which is opened below.
  await runs.filter({ hasText: 'Failed' }).nth(1).click();
  await expect(dialog(page)).toContainText('Device is not connected');
  await answerDialog(page, 'Okay');
  await expect(dialog(page)).toHaveCount(0);
  await runs.first().click();
  await expect(dialog(page)).toContainText('Internal Server Error');
  await answerDialog(page, 'Report');
  // The dialog closes, so that the ticket is visible.
  await expect(page.locator('page-schedule-history')).toHaveCount(0);
});

test('a curtain is opened by a schedule', async ({ page, platform }) => {
  await platform.signIn(page);
  await page.getByRole('tab', { name: 'Devices' }).click();
  await tile(page, 'Bedroom').locator('.ring').click();
  await tile(page, 'Bedroom Curtain').getByRole('button', { name: 'Schedules' }).click();
  await expect(shown(page)).toContainText('No schedules yet!');
  await button(page, 'Create Schedule').click();
  await takePresentTime(page);
  await shown(page).getByText('Repeat Schedule').click();
  // A time alone is not enough for a curtain: the button stays disabled until an action is chosen.
  await expect(button(page, 'Create Schedule')).toBeDisabled();
  await choose(page, 'Curtain Action', 'Open');
  await button(page, 'Create Schedule').click();
  await expect(row(page, 'Open Curtain')).toBeVisible();
  await platform.post('clock', { advanceMs: day });
  const curtain = (await platform.world()).devices.find(
    ({ device_name }) => device_name === 'Bedroom Curtain',
  );
  // Position 100 means open, as in the action chosen above.
  expect(curtain!.state.curt).toEqual({ pos: 100 });

  // The form closes when another phone has deleted the curtain.
  await button(page, 'Create Schedule').click();
  await expect(title(page)).toHaveText('Create Schedule');
  await platform.ask('ravi', 'userdevices/userdevice/delete', { id: curtain!._id });
  // The application notices the deletion when the phone resumes, and only then closes the form.
  await platform.post('phone', { resume: true });
  await expect(toast(page, 'This device is no longer in the home.')).toBeVisible();
  // The list of schedules belongs to the deleted curtain, so it is closed too, and the user is
  // back in the room.
  await expect(title(page)).toHaveText('Bedroom');
});

test('editing a schedule that another phone has paused keeps it paused, and says so', async ({
  page,
  platform,
}) => {
  const schedule = async () =>
    (await platform.world()).schedules.find(({ _id }) => _id === 'porch-at-dusk');
  await openSchedules(page, platform, 'Porch Light', 'Garden');
  await row(page, '6:30 PM').getByRole('button').click();
  await button(page, 'Edit').click();
  const pause = { scheduleId: 'porch-at-dusk', isActive: false };
  // The form was opened while the schedule was still active, so it does not know about the pause.
  await platform.ask('ravi', 'schedules/triggerActive', pause);
  await shown(page).getByRole('checkbox', { name: 'Sunday' }).click();
  // The click on Sunday has not been saved yet, so these are still the old days, to compare with
  // after saving.
  const days = (await schedule())!.days;
  await button(page, 'Save Schedule').click();
  await expect(toast(page, 'It is off and will not run until it is turned on')).toBeVisible();
  expect((await schedule())!.isActive).toBe(false);
  expect((await schedule())!.days).not.toEqual(days);

  await button(page, 'Edit').click();
  await platform.ask('ravi', 'schedules/delete', { scheduleId: 'porch-at-dusk' });
  // The form refers to a schedule that is gone. Saving must not create it anew, and both the form
  // and the schedule's page close.
  await button(page, 'Save Schedule').click();
  await expect(toast(page, 'This schedule was deleted.')).toBeVisible();
  await expect(title(page)).toHaveText('All Schedules');
  await expect(shown(page)).toContainText('No schedules yet!');
});

test('a schedule that is edited and turned off while the cloud is slow is edited and off', async ({
  page,
  platform,
}) => {
  const schedule = async () => (await platform.world()).schedules[0]!;
  await openSchedules(page, platform, 'Porch Light', 'Garden');
  await row(page, '6:30 PM').getByRole('button').click();
  await button(page, 'Edit').click();
  await shown(page).getByRole('checkbox', { name: 'Sunday' }).click();
  const { days } = await schedule();
  // The edit takes three seconds, which leaves time to return to the list and use the toggle while
  // it is pending.
  await platform.post('fault', { path: 'schedules/edit', holdMs: 3000 });
  await button(page, 'Save Schedule').click();
  await dismissLoader(page);
  await button(page, 'Close').click();
  await shown(page).locator('ion-back-button').click();
  // Only the last of these taps counts.
  for (const isActive of [false, true, false]) {
    await toggle(page).click();
    await expect(toggle(page)).toBeChecked({ checked: isActive });
  }
  await expect.poll(async () => (await schedule()).isActive).toBe(false);
  // Both changes must survive. An edit also carries `isActive`, so a late one could otherwise turn
  // the schedule on again.
  expect((await schedule()).days).not.toEqual(days);
  expect(await platform.sent('cloud', 'schedules/triggerActive')).toHaveLength(1);
  await expect(toggle(page)).not.toBeChecked();
});

test('a light’s schedules name their colours, and are switched independently', async ({
  page,
  platform,
}) => {
  const { _id: UDid, switch_appliances } = (await platform.world()).devices.find(
    ({ device_name }) => device_name === 'Bedside Light',
  )!;
  // The id of the light's first appliance goes with the device's id, since a schedule refers to
  // both.
  const { _id: id } = switch_appliances[0]!;
  const common = {
    homeId: 'lake-house',
    UDid,
    id,
    days: [1],
    mins: 0,
    isRepeat: true,
    isActive: true,
  };
  // In `#2040ff` red is 32, green 64 and blue 255. The page names the colour Blue instead of
  // showing its code.
  const color = { act_type: 'color', actionType: 'colorAction', color_value: '#2040ff', hour: 7 };
  const white = { act_type: 'brightness', actionType: 'brightnessAction', hour: 8 };
  await platform.ask('ravi', 'schedules/create', { ...common, ...color });
  await platform.ask('ravi', 'schedules/create', {
    ...common,
    ...white,
    brightness_value: '153.00',
  });
  await openSchedules(page, platform, 'Bedside Light', 'Bedroom');
  await expect(row(page, '7:00 AM')).toContainText('Bedside Light: Set Color Blue');
  await expect(row(page, '8:00 AM')).toContainText('Bedside Light: Set White 60%');

  // The first toggle's answer is held while the second is used, so the second must not wait for
  // it.
  const release = await holdAnswer(page, /schedules\/triggerActive/);
  await toggle(page).first().click();
  await toggle(page).last().click();
  await expect
    .poll(async () => (await platform.world()).schedules.map(({ isActive }) => isActive))
    .toEqual([true, false, false]);
  await release();
  await expect(toggle(page).first()).not.toBeChecked();
  await expect(toggle(page).last()).not.toBeChecked();
});

test('an air conditioner is scheduled in its last mode, at a temperature that its codes have', async ({
  page,
  platform,
}) => {
  await platform.signIn(page);
  await tabButton(page, 'Remotes').click();
  await tile(page, 'Living Room AC').getByRole('button').first().click();
  // The mode is changed on the remote first, so the new form must start with HEAT and not with a
  // fixed default.
  await button(page, 'Mode').click();
  await expect(shown(page)).toContainText('HEAT');
  await button(page, 'Schedule').click();
  await button(page, 'Create Schedule').click();
  await takePresentTime(page);
  // The action is switched to on, which the simulated appliance confirms below with `power_set`.
  await shown(page).getByRole('switch', { name: 'Action' }).click();
  await expect(row(page, 'Mode')).toContainText('HEAT');
  await choose(page, 'Temperature', '18');
  await button(page, 'Save Schedule').click();
  await expect(toast(page, 'Schedule Created')).toBeVisible();
  await row(page, '7:30 AM').getByRole('button').click();
  await expect(row(page, 'Mode')).toContainText('HEAT');

  platform.expectLog(/401/);
  await platform.post('clock', { advanceMs: day });
  // The schedule's run has sent the temperature and the mode together with the power.
  expect(await platform.applianceState('codeset-ac')).toMatchObject({
    power_set: 'ON',
    temp_set: 18,
    mode_set: 'HEAT',
  });
});

test('an air conditioner’s schedule uses its current codes, and is created once although the answer is lost', async ({
  page,
  platform,
}) => {
  await platform.signIn(page);
  await tabButton(page, 'Remotes').click();
  await tile(page, 'Living Room AC').getByRole('button').first().click();
  await button(page, 'Schedule').click();
  await expect(title(page)).toHaveText('All Schedules');
  // The list of schedules stays open in the Remotes tab while the code set changes, so the form
  // opened later must not use the codes from before.
  await tabButton(page, 'Home').click();
  await platform.ask('ravi', 'ir_appliances/myapps', {
    id: 'ac',
    remote_codeset: 'codeset-ac-limits',
  });
  await tabButton(page, 'Remotes').click();
  await button(page, 'Create Schedule').click();
  await takePresentTime(page);
  platform.expectLog(/ERR_EMPTY_RESPONSE/);
  // The request is carried out, but its answer never arrives. The page must find out that the
  // schedule exists instead of reporting a failure.
  await platform.post('fault', { path: 'schedules/create', lost: true });
  await button(page, 'Save Schedule').click();
  await expect(toast(page, 'Schedule Created')).toBeVisible();
  await expect(row(page, '7:30 AM')).toHaveCount(1);
  const [made, ...others] = await platform.sent('cloud', 'schedules/create');
  expect(made!.body).toMatchObject({ ir_appliance_id: 'ac', type: 3, func: 'POWER OFF' });
  // No second request may be sent after the lost answer, as it could create a duplicate.
  expect(others).toEqual([]);
});

test.describe('in another time zone', () => {
  // The browser's zone is Lisbon within this group only, so it differs from the zone that the
  // account gets below.
  test.use({ timezoneId: 'Europe/Lisbon' });

  test('times name the zone of the own home', async ({ page, platform }) => {
    // The route must be set before signing in, when the account is loaded. The real answer is
    // fetched and only its time zone replaced, so the other fields stay valid.
    await page.route(/users\/me$/, async (route) => {
      const response = await route.fetch();
      const account = (await response.json()) as object;
      await route.fulfill({ response, json: { ...account, timezone: 'Asia/Dubai' } });
    });
    await openSchedules(page, platform, 'Porch Light', 'Garden');
    await row(page, 'Porch Light: Turn ON').getByRole('button').click();
    // The label uses the last part of `Asia/Dubai`.
    await expect(shown(page)).toContainText('Time in Dubai');
    await button(page, 'Edit').click();
    await expect(button(page, 'Save Schedule')).toBeVisible();
    await expect(shown(page)).toContainText('Time in Dubai');

    // The zone of another user's home is unknown.
    const handover = { new_user: 'ravi@debrom.example', home_id: 'lake-house' };
    // The home now belongs to another user, so the zone of the signed-in account no longer says
    // anything about it.
    await platform.ask('asha', 'homes/change_prim_user', handover);
    // The settings load the list of homes.
    await tabButton(page, 'Settings').click();
    await tabButton(page, 'Devices').click();
    // The form has stayed open in its tab during the change. Waiting for its button makes sure
    // that the missing label is not just a page that has yet to appear.
    await expect(button(page, 'Save Schedule')).toBeVisible();
    await expect(shown(page)).not.toContainText('Time in Dubai');
  });
});
