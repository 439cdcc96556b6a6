/*
 * Scenarios in which two people create, change and run scenes, schedules and workflows, often
 * while the other one edits the same thing. Most steps go through the app's screens; some go
 * straight to the platform as a named user, to prepare data or to restore it. The results are then
 * read from the platform's world, because a screen could show a change that was not stored. The
 * scenarios share one home, so they undo changes that would disturb later ones, such as an extra
 * schedule.
 */
import type { Page } from '@playwright/test';
import {
  answerDialog,
  button,
  choose,
  expect,
  segment,
  setClock,
  switchButton,
  shown,
  tile,
  title,
  toast,
} from '../app.ts';
import { row } from './household.ts';
import type { Scenario, Household } from './household.ts';

/** Opens the schedules of a switch, from its tile in a room or on the Devices tab. */
async function openSchedules(home: Household, page: Page, name: string, room = '') {
  // An empty room, the default, leads through the Devices tab instead.
  if (room) await home.openRoom(page, room);
  else await home.openTab(page, 'Devices');
  await tile(page, name).getByRole('button', { name: 'Settings' }).click();
  await row(page, 'Switch can be scheduled').click();
  await expect(title(page)).toHaveText('All Schedules');
}

const item = (page: Page, text: string | RegExp) =>
  shown(page).locator('ion-item', { hasText: text });

/**
 * Leaves the page in the scene's editor with nothing changed yet. Edits made from here are a draft
 * of this page until Save Scene or Save Edits is pressed.
 */
async function editScene(home: Household, page: Page, name: string) {
  await home.openTab(page, 'Scenes');
  // The Workflows segment may still be selected from an earlier scenario, and the scene cards are
  // under this one.
  await segment(page, 'Scenes').click();
  await shown(page).getByRole('button', { name }).click();
  await button(page, 'View').click();
  await button(page, 'Edit').click();
}

/** Opens the living room's actions of the edited scene, and adds the fan. */
async function addFan(page: Page) {
  await item(page, 'Edit Appliances').click();
  await shown(page).getByRole('button', { name: 'Living Room' }).click();
  // The click toggles the checkbox, so the fan must not be part of the scene yet. The exact name
  // keeps out other appliances whose names merely contain "Fan".
  await shown(page).getByRole('checkbox', { name: 'Fan', exact: true }).click();
}

/** Scenes, schedules and workflows. */
export const automations: Scenario[] = [
  {
    day: 6,
    title: 'Asha sets a schedule to 7:30 PM, which hangs, then to 8:30 PM, and it runs only then',
    run: async (home) => {
      const { asha, platform } = home;
      const { schedules } = await platform.world();
      // The id is taken off, so that the rest can serve as the body of a new schedule.
      const { _id, ...porch } = schedules.find((one) => one._id === 'porch-at-dusk')!;
      expect(_id).toBeTruthy();
      // The copy runs daily at 17:30, which the list shows as 5:30 PM. Saving changes just the
      // hour, so "7" gives 7:30 PM and "8" gives 8:30 PM.
      const time = { hour: 17, mins: 30, days: [0, 1, 2, 3, 4, 5, 6], isActive: true };
      const body = { ...porch, ...time };
      const { scheduleId } = (await platform.ask('ravi', 'schedules/create', body)) as {
        scheduleId: string;
      };
      const save = async (hour: string) => {
        await button(asha, 'Edit').click();
        await shown(asha)
          .getByRole('button', { name: /^Schedule Time/ })
          .click();
        await setClock(asha, hour, 'PM');
        await button(asha, 'Save Schedule').click();
      };
      await openSchedules(home, asha, 'Porch Light', 'Garden');
      await shown(asha).getByText('5:30 PM').click();
      const list = /schedules\/get/;
      // A handler that neither answers nor continues the request leaves it pending, so the save
      // that needs this list hangs.
      await asha.route(list, () => undefined);
      // The wait starts together with the save; started afterwards, it could miss the request.
      // Once it ends, the save to 7:30 PM is known to be stuck at reading the list.
      await Promise.all([asha.waitForRequest(list), save('7')]);
      await button(asha, 'Close').click();
      await asha.unroute(list);
      // The list can be read again, so this save completes while the first one must stay without
      // effect.
      await save('8');
      await expect(shown(asha)).toContainText('8:30 PM');
      // 21:00 is past both 19:30 and 20:30, so a run at either time would be recorded by now.
      await home.advanceToTime(21);
      const runs = (await platform.world()).runs.filter((run) => run.of === scheduleId);
      const hours = runs.map(({ action_time }) => new Date(String(action_time)).getHours());
      // A first save that had still gone through would add a 19, and the original time a 17.
      expect(hours).toEqual([20]);
      // Without this the copy would go on switching the porch light on later days.
      await platform.ask('ravi', 'schedules/delete', { scheduleId });
    },
  },
  {
    day: 8,
    title:
      'Ravi selects another device for a trigger, Asha pauses and resumes it, and it still runs',
    run: async (home) => {
      const { asha, ravi, platform } = home;
      // The original trigger is kept for the last step, which puts it back.
      const { _id: workflow_id, ...before } = (await platform.world()).workflows[0]!;
      const select = (device_id: string, workflow: object) =>
        platform.ask('ravi', 'workflows', { workflow_id, device_id, workflow });
      const runs = async () =>
        (await platform.world()).runs.filter((run) => run.of === workflow_id).length;
      const { _id: porch, state } = await home.findDevice('Porch Light');
      await home.openTab(asha, 'Scenes');
      await segment(asha, 'Workflows').click();
      await shown(asha).getByText('Hot Days').click();
      await expect(button(asha, 'Disable')).toBeVisible();
      // The trigger changes while Asha already has the workflow open, so her Disable and Enable
      // below must not bring back the old device.
      await select(porch, { w_type: 'switch_equal', trigger_value: 1, sensor_no: 1 });
      // Each pair is the button to press and the one that must replace it. Waiting for the second
      // shows that the change has arrived before the next press.
      for (const [name, next] of [
        ['Disable', 'Enable'],
        ['Enable', 'Disable'],
      ] as const) {
        await button(asha, name).click();
        await expect(button(asha, next)).toBeVisible();
      }
      // Counted after the pause and resume, so that just the switching below can add a run.
      const earlierRuns = await runs();
      await home.openRoom(ravi, 'Garden');
      const isOn = state.switch!.relays[0] === 1;
      // One press leaves the light's original state and the other returns to it. Whether it goes
      // off, on, off or on, off, on, it turns on exactly once, hence one more run.
      for (const on of [!isOn, isOn]) {
        await switchButton(ravi, 'Porch Light').click();
        await expect(switchButton(ravi, 'Porch Light')).toHaveAttribute('aria-pressed', `${on}`);
      }
      // 0.01 hours are 36 seconds, which gives the workflow time to run.
      await home.advanceHours(0.01);
      expect(await runs()).toBe(earlierRuns + 1);
      const { device_id, w_type, trigger_value, sensor_no } = before;
      await select(device_id, { w_type, trigger_value, sensor_no });
    },
  },
  {
    day: 13,
    title:
      'Asha cannot save a scene while its list fails, and then keeps the name that Ravi has set',
    run: async (home) => {
      const { asha, ravi, platform } = home;
      // The failed list below makes the browser log an error, which would otherwise count as
      // unexpected and fail the scenario.
      platform.expectLog(/status of 500/);
      const scene = async () =>
        (await platform.world()).scenes.find(({ _id }) => _id === 'movie-night')!;
      // The number of actions before either edit; the checks below compare with it.
      const { length } = (await scene()).actions;
      await editScene(home, asha, 'Movie Night');
      await addFan(asha);
      await button(asha, 'OK').click();
      // Asha's editor stays open with the old name and the unsaved fan while Ravi renames the
      // scene.
      await editScene(home, ravi, 'Movie Night');
      await shown(ravi).getByRole('textbox', { name: 'Scene Name' }).fill('Cinema');
      await button(ravi, 'Save Scene').click();
      await expect(toast(ravi, 'Scene Edited!!')).toBeVisible();
      const list = /scenes\/get/;
      // The route is set on Asha's page alone, and after Ravi has saved.
      await asha.route(list, (route) => route.fulfill({ status: 500 }));
      await button(asha, 'Save Edits').click();
      await expect(toast(asha, 'so nothing was saved')).toBeVisible();
      // The failed save must not have stored the fan either.
      expect((await scene()).actions).toHaveLength(length);
      await asha.unroute(list);
      // The same draft is saved again without adding the fan a second time, so it has to survive
      // the failure.
      await button(asha, 'Save Edits').click();
      await expect(toast(asha, 'Scene Edited!!')).toBeVisible();
      // Asha's editor was opened under the name "Movie Night". "Cinema" together with one more
      // action shows that her save kept Ravi's change and added her own.
      expect(await scene()).toMatchObject({ sceneName: 'Cinema' });
      expect((await scene()).actions).toHaveLength(length + 1);
    },
  },
  {
    day: 13,
    title: 'Ravi starts a routine later, and Asha’s new action before that start is not saved',
    run: async (home) => {
      const { asha, ravi, platform } = home;
      await editScene(home, asha, 'Wake Up');
      await addFan(asha);
      // The new action is offered at the routine's start, 6:30 AM, and is moved to 7:30 AM. That
      // is valid until Ravi moves the start to 8:30 AM.
      await button(asha, 'Fan 6:30 AM').click();
      await setClock(asha, '7', 'AM');
      await button(asha, 'OK').click();
      await editScene(home, ravi, 'Wake Up');
      await button(ravi, 'Schedule Time 06:30 AM').click();
      await setClock(ravi, '8', 'AM');
      await button(ravi, 'Save Scene').click();
      await expect(toast(ravi, 'Scene Edited!!')).toBeVisible();
      // Asha's page was opened with the old start, yet the save has to compare 7:30 with the new
      // one and refuse.
      await button(asha, 'Save Edits').click();
      const text = 'Fan in Living Room: Time must be after the trigger time 08:30 AM';
      await answerDialog(asha, 'Okay', text);
      const [routine] = (await platform.world()).scheduleScens;
      // An array in toMatchObject must match in length too, so this also proves that the fan was
      // not stored as a second action.
      expect(routine).toMatchObject({ hour: 8, actions: [{ hour: 8, mins: 30 }] });
      // Closes the editor.
      await home.openTab(asha, 'Scenes');
    },
  },
  {
    day: 11,
    title: 'Asha edits a one-time schedule after it has run, and reads that it is off',
    run: async (home) => {
      const { asha, platform } = home;
      // Reads the last schedule of the world, so no other schedule may be added while this
      // scenario runs.
      const made = async () => (await platform.world()).schedules.at(-1)!;
      await openSchedules(home, asha, 'Water Heater');
      await button(asha, 'Create Schedule').click();
      await shown(asha).getByRole('button', { name: 'Schedule Time' }).click();
      // Accepts the time that the picker proposes. Its value does not matter, because the 25 hours
      // below pass every time of day.
      await asha.locator('ion-datetime').getByRole('button', { name: 'Okay' }).click();
      // This turns repeating off, which makes it a one-time schedule.
      await shown(asha).getByText('Repeat Schedule').click();
      await button(asha, 'Create Schedule').click();
      await expect(toast(asha, 'Schedule Added')).toBeVisible();
      expect(await made()).toMatchObject({ isRepeat: false, isActive: true });
      await home.advanceHours(25);
      // The heater being on shows that the schedule has run.
      expect((await home.findDevice('Water Heater')).state.switch!.relays).toEqual([1]);
      await item(asha, 'Turn ON').getByRole('button').click();
      await button(asha, 'Edit').click();
      // Repeating is turned on again and needs a day, here Monday. The schedule nevertheless stays
      // off after its run, which the toast tells Asha.
      await shown(asha).getByText('Repeat Schedule').click();
      await shown(asha).getByRole('checkbox', { name: 'Monday' }).click();
      await button(asha, 'Save Schedule').click();
      await expect(toast(asha, 'It is off and will not run until')).toBeVisible();
      expect(await made()).toMatchObject({ isRepeat: true, isActive: false });
      // The schedule is deleted and the heater switched off, so that neither carries over to the
      // following days.
      await button(asha, 'Delete Schedule').click();
      await answerDialog(asha, 'Delete', 'This deletes the schedule');
      await expect(shown(asha)).toContainText('No schedules yet!');
      await home.openTab(asha, 'Devices');
      await switchButton(asha, 'Water Heater').click();
      await expect(switchButton(asha, 'Water Heater')).toHaveAttribute('aria-pressed', 'false');
    },
  },
  {
    day: 12,
    title: 'the schedules of the bedside light name their colours',
    run: async (home) => {
      const { ravi, platform } = home;
      const { _id: UDid, switch_appliances } = await home.findDevice('Bedside Light');
      // A schedule names the device by UDid and the appliance on it by id; the light's first
      // appliance is used.
      const common = { homeId: 'lake-house', UDid, id: switch_appliances[0]!._id, isRepeat: true };
      const colour = { act_type: 'color', actionType: 'colorAction', color_value: '#2040ff' };
      const time = { days: [1], hour: 7, mins: 0, isActive: true };
      await platform.ask('asha', 'schedules/create', { ...common, ...colour, ...time });
      await openSchedules(home, ravi, 'Bedside Light', 'Bedroom');
      // The list must give the name "Blue" for the value #2040ff set above.
      await item(ravi, 'Set Color Blue').getByRole('button').click();
      await button(ravi, 'Delete Schedule').click();
      await answerDialog(ravi, 'Delete', 'This deletes the schedule');
      await expect(shown(ravi)).toContainText('No schedules yet!');
    },
  },
  {
    day: 12,
    title: 'pressing Enter in a scene’s name does not save the scene',
    run: async (home) => {
      const { ravi, platform } = home;
      const edits = async () => (await platform.sent('cloud', 'scenes/edit')).length;
      const before = await edits();
      await home.openTab(ravi, 'Scenes');
      await shown(ravi).getByRole('button', { name: 'Good Night' }).click();
      await button(ravi, 'View').click();
      await button(ravi, 'Edit').click();
      const name = shown(ravi).getByRole('textbox', { name: 'Scene Name' });
      await name.fill('Sleep Well');
      await name.press('Enter');
      // Enter takes the focus from the field and does nothing else: the editor remains usable
      // below, and the number of edits sent stays the same.
      await expect(name).not.toBeFocused();
      await item(ravi, 'Edit Appliances').click();
      await expect(item(ravi, 'Bedroom')).toContainText('Bedside Light');
      expect(await edits()).toBe(before);
      // Leaving the tab drops the draft, so the card must still have its old name.
      await home.openTab(ravi, 'Scenes');
      await expect(shown(ravi).getByRole('button', { name: 'Good Night' })).toBeVisible();
    },
  },
  {
    day: 12,
    title: 'the back button asks Asha before her changes to a workflow are discarded',
    run: async (home) => {
      const { asha, platform } = home;
      const actions = async () => (await platform.world()).workflows[0]!.w_actions;
      const before = await actions();
      // Sends the phone's back button as an event, as opposed to pressing a button on the page.
      const back = () => home.sendPhoneEvent(asha, { back: true });
      await home.openTab(asha, 'Scenes');
      await shown(asha).locator('ion-segment-button', { hasText: 'Workflows' }).click();
      await shown(asha).getByText('Hot Days').click();
      const trigger = shown(asha).getByRole('group', { name: 'When temperature is above 30' });
      await trigger.getByRole('button', { name: 'Edit' }).click();
      await expect(asha.locator('page-new-trigger')).toBeVisible();
      await tile(asha, 'Action 1').getByRole('button', { name: 'Edit' }).click();
      await choose(asha, 'Scene', 'Movie Night');
      // This changes the draft of the workflow; the platform's copy must remain as it was.
      await button(asha, 'Save Action').click();
      await back();
      await answerDialog(asha, 'Discard', 'Discard Changes?');
      await expect(asha.locator('page-new-trigger')).toHaveCount(0);
      // The action was switched to Movie Night in the draft, so "Good Night" shows that the page
      // is back to the stored one.
      await expect(trigger).toContainText('Good Night');
      expect(await actions()).toEqual(before);
    },
  },
];
