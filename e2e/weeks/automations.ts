import type { Page } from '@playwright/test';
import {
  answerDialog,
  button,
  choose,
  expect,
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
  if (room) await home.openRoom(page, room);
  else await home.openTab(page, 'Devices');
  await tile(page, name).getByRole('button', { name: 'Settings' }).click();
  await row(page, 'Switch can be scheduled').click();
  await expect(title(page)).toHaveText('All Schedules');
}

const item = (page: Page, text: string | RegExp) =>
  shown(page).locator('ion-item', { hasText: text });

/** Scenes, schedules and workflows. */
export const automations: Scenario[] = [
  {
    day: 11,
    title: 'Asha edits a one-time schedule after it has run, and reads that it is off',
    run: async (home) => {
      const { asha, platform } = home;
      const made = async () => (await platform.world()).schedules.at(-1)!;
      await openSchedules(home, asha, 'Water Heater');
      await button(asha, 'Create Schedule').click();
      await shown(asha).getByRole('button', { name: 'Schedule Time' }).click();
      await asha.locator('ion-datetime').getByRole('button', { name: 'Okay' }).click();
      await shown(asha).getByText('Repeat Schedule').click();
      await button(asha, 'Create Schedule').click();
      await expect(toast(asha, 'Schedule Added')).toBeVisible();
      expect(await made()).toMatchObject({ isRepeat: false, isActive: true });
      await home.advanceHours(25);
      expect((await home.findDevice('Water Heater')).state.switch!.relays).toEqual([1]);
      await item(asha, 'Turn ON').getByRole('button').click();
      await button(asha, 'Edit').click();
      await shown(asha).getByText('Repeat Schedule').click();
      await shown(asha).getByRole('checkbox', { name: 'Monday' }).click();
      await button(asha, 'Save Schedule').click();
      await expect(toast(asha, 'It is off and will not run until')).toBeVisible();
      expect(await made()).toMatchObject({ isRepeat: true, isActive: false });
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
      const common = { homeId: 'lake-house', UDid, id: switch_appliances[0]!._id, isRepeat: true };
      const colour = { act_type: 'color', actionType: 'colorAction', color_value: '#2040ff' };
      const time = { days: [1], hour: 7, mins: 0, isActive: true };
      await platform.ask('asha', 'schedules/create', { ...common, ...colour, ...time });
      await openSchedules(home, ravi, 'Bedside Light', 'Bedroom');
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
      await expect(name).not.toBeFocused();
      await item(ravi, 'Edit Appliances').click();
      await expect(item(ravi, 'Bedroom')).toContainText('Bedside Light');
      expect(await edits()).toBe(before);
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
      const back = () => home.sendPhoneEvent(asha, { back: true });
      await home.openTab(asha, 'Scenes');
      await shown(asha).locator('ion-segment-button', { hasText: 'Workflows' }).click();
      await shown(asha).getByText('Hot Days').click();
      const trigger = shown(asha).getByRole('group', { name: 'When temperature is above 30' });
      await trigger.getByRole('button', { name: 'Edit' }).click();
      await expect(asha.locator('page-new-trigger')).toBeVisible();
      await tile(asha, 'Action 1').getByRole('button', { name: 'Edit' }).click();
      await choose(asha, 'Scene', 'Movie Night');
      await button(asha, 'Save Action').click();
      await back();
      await answerDialog(asha, 'Discard', 'Discard Changes?');
      await expect(asha.locator('page-new-trigger')).toHaveCount(0);
      await expect(trigger).toContainText('Good Night');
      expect(await actions()).toEqual(before);
    },
  },
];
