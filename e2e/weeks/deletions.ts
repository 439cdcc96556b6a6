/*
 * Removes or moves a record while a screen still shows it or has just left it, then checks that
 * the screens catch up and that neighbouring records stay intact. Preparation mostly goes through
 * platform.ask, which acts for a named user, while the behaviour under test is driven by taps. Two
 * scenarios hold back the answer to a deletion, open another record, and release the answer there.
 * Others change data behind an open page and then wake the phone or advance the clock so that the
 * page notices.
 */
import type { Page } from '@playwright/test';
import {
  answerDialog,
  button,
  choose,
  dismissLoader,
  expect,
  holdAnswer,
  segment,
  shown,
  tapInModal,
  title,
  toast,
} from '../app.ts';
import { openRoomSection } from '../device-setup.ts';
import { row } from './household.ts';
import type { Scenario, Household } from './household.ts';

/**
 * Leaves the page on the scene's details, where Edit and Delete are available. The segment is
 * tapped each time because the Scenes tab may still show the workflows.
 */
async function viewScene(home: Household, page: Page, name: string) {
  await home.openTab(page, 'Scenes');
  await segment(page, 'Scenes').click();
  await shown(page).getByRole('button', { name }).click();
  await button(page, 'View').click();
  await expect(title(page)).toHaveText(/Details/);
}

/**
 * Waiting for Add Trigger ensures that the workflow itself is open before the caller taps on. The
 * name is matched as part of a text, so it must not occur elsewhere on the visible list.
 */
async function openWorkflow(home: Household, page: Page, name: string) {
  await home.openTab(page, 'Scenes');
  await segment(page, 'Workflows').click();
  await shown(page).getByText(name).click();
  await expect(button(page, 'Add Trigger')).toBeVisible();
}

/** Deletions and moves update all screens and do not affect other records. */
export const deletions: Scenario[] = [
  {
    day: 5,
    title: 'a scene is deleted late while Asha edits the next one, until Ravi deletes that',
    run: async (home) => {
      const { asha, ravi, platform } = home;
      // Borrowing the actions of an existing scene gives the new scenes valid content without
      // repeating device ids here.
      const { actions } = (await platform.world()).scenes.find(({ _id }) => _id === 'good-night')!;
      const more = { homeId: 'lake-house', no_of_apps: 1, isActive: true, actions };
      for (const sceneName of ['Lunch', 'Supper'])
        await platform.ask('ravi', 'scenes/create', { ...more, sceneName });
      await viewScene(home, asha, 'Lunch');
      // The hold must be in place before Delete is tapped, or the answer could slip through.
      // Dismissing the loader then lets Asha leave while the deletion is still pending.
      const release = await holdAnswer(asha, /scenes\/delete/);
      await button(asha, 'Delete').click();
      await answerDialog(asha, 'Delete', 'This deletes the scene');
      await dismissLoader(asha);
      await viewScene(home, asha, 'Supper');
      // The answer about Lunch arrives while Supper is open. If it closed the current page or
      // replaced the current scene, the Edit tap or the check of the name field would fail.
      await release();
      await button(asha, 'Edit').click();
      const name = shown(asha).getByRole('textbox', { name: 'Scene Name' });
      await expect(name).toHaveValue('Supper');

      await viewScene(home, ravi, 'Supper');
      await button(ravi, 'Delete').click();
      await answerDialog(ravi, 'Delete', 'This deletes the scene');
      await expect(title(ravi)).toHaveText('Scenes');
      platform.expectLog(/status of 404/);
      // Asha's form still holds a scene that Ravi has removed. Saving it must neither recreate it
      // nor keep her on the form, hence the check for Dinner as well as the old names.
      await name.fill('Dinner');
      await button(asha, 'Save Scene').click();
      await expect(toast(asha, 'This scene was deleted.')).toBeVisible();
      await expect(title(asha)).toHaveText('Scenes');
      await expect(shown(asha)).not.toContainText(/Lunch|Supper|Dinner/);
    },
  },
  {
    day: 6,
    title:
      'a workflow is deleted late, and Asha’s new trigger belongs to the workflow she has opened since',
    run: async (home) => {
      const { asha, platform } = home;
      const times = { home_id: 'lake-house', room_id: 'kitchen', starts_at: 900, ends_at: 1800 };
      for (const name of ['Mornings', 'Evenings'])
        await platform.ask('ravi', 'workflows/new_group', { ...times, name });
      await openWorkflow(home, asha, 'Mornings');
      // As with the scenes, the answer is held from before the tap, so that Asha can be in the
      // second workflow when the first one's deletion completes.
      const release = await holdAnswer(asha, /delete_group/);
      await shown(asha).getByText('Delete Workflow').click();
      await answerDialog(asha, 'Delete', 'Delete Workflow?');
      await dismissLoader(asha);
      await openWorkflow(home, asha, 'Evenings');
      await button(asha, 'Add Trigger').click();
      // The options are matched exactly, because a role name otherwise also matches any longer
      // name that contains it.
      const pick = async (option: string) => {
        const sheet = asha.locator('ion-action-sheet');
        await sheet.getByRole('button', { name: option, exact: true }).click();
      };
      await pick('Light');
      await pick('below');
      await asha.locator('page-trigger-value-sheet').getByRole('slider').press('ArrowRight');
      await tapInModal(asha, 'Okay');
      // The trigger is chosen but not yet saved, which is the moment when a late answer could
      // still change the workflow it will be saved to.
      await release();
      await choose(asha, 'Action Type', 'Get a Notification');
      await shown(asha).getByLabel('Notification Title').fill('Dark');
      await shown(asha).getByLabel('Notification Message').fill('Mind the step');
      await button(asha, 'Save Action').click();
      await button(asha, 'Save').click();
      await expect(shown(asha)).toContainText('saying, "Dark"');
      // The group's id is assigned by the platform, so it is looked up by name. The last workflow
      // in the list is taken as the newest, which relies on new records being appended.
      const { workflow_groups } = await platform.world();
      const { _id: group } = workflow_groups.find(({ name }) => name === 'Evenings')!;
      const newest = async () => (await platform.world()).workflows.at(-1);
      await expect.poll(newest).toMatchObject({ w_group: group });
      // Evenings is removed here, since the scenario itself deleted only Mornings.
      await platform.ask('ravi', 'workflows/delete_group', { group });
    },
  },
  {
    day: 6,
    title: 'Ravi moves a lamp to the study, and its NFC tag and workflow still work',
    run: async (home) => {
      const { asha, ravi, platform } = home;
      const { _id: device, switch_appliances } = await home.findDevice('Bedroom Dimmer');
      const switch_appliance = switch_appliances[0]!._id;
      const { _id: workflow_id, device_id, w_actions } = (await platform.world()).workflows[0]!;
      // The action records the bedroom on purpose. It is stored before the move and not rewritten
      // afterwards, so the later check shows whether the old room misleads the app.
      const switchAction = {
        type: 'switch',
        switch_no: 1,
        switch_value: 1,
        device,
        room_id: 'bedroom',
      };
      // Sends a complete list of actions, so the existing ones must be passed along with a new
      // one. The same helper puts the original list back at the end.
      const edit = (actions: object[]) =>
        platform.ask('ravi', 'workflows', {
          workflow_id,
          device_id,
          workflow: { w_actions: actions },
        });
      await edit([...w_actions, { ...switchAction, switch_appliance }]);

      await home.openSettingsList(ravi, 'Devices');
      await openRoomSection(ravi, 'Bedroom');
      await row(ravi, 'Bedroom Dimmer').click();
      await button(ravi, 'Edit').click();
      await choose(ravi, 'Room', 'Study');
      await tapInModal(ravi, 'Update Details');
      await expect(row(ravi, /^\s*Room/)).toContainText('Study');

      // Like a tag written before the move, this still names the bedroom, although the lamp is now
      // in the study. The tap must succeed all the same.
      const tag = { app: 'debrom', switch_id: switch_appliance, room_id: 'bedroom' };
      await home.sendPhoneEvent(asha, { nfc: { ...tag, switch_status: 1 } });
      const screen = asha.locator('page-nfc-screen').last();
      await expect(screen.locator('h2')).toHaveText('Success!');
      // Any value other than zero counts as on here, so the check does not depend on the relay
      // reading exactly 1.
      expect((await home.findDevice('Bedroom Dimmer')).state.switch!.relays[0]).toBeTruthy();
      await home.closeModals(asha);
      await openWorkflow(home, asha, 'Hot Days');
      // The stored action says bedroom, so Study can appear only if the room is taken from where
      // the lamp is now.
      await expect(shown(asha)).toContainText('Turn ON Reading Light in Study');
      // The workflow and the lamp's room are both put back, because later scenarios use the same
      // household.
      await edit(w_actions);
      await platform.ask('ravi', 'userdevices/userdevice', { id: device, room_id: 'bedroom' });
    },
  },
  {
    day: 7,
    title: 'Asha deletes a room and a home that Ravi has open',
    run: async (home) => {
      const { asha, ravi, platform } = home;
      const room = { home: 'lake-house', name: 'Attic', room_type: 'other' };
      await platform.ask('asha', 'rooms/new', room);
      await home.openTab(ravi, 'Devices');
      // The room was created behind Ravi's back, and waking his phone lets it pick up the new list
      // before he opens the room.
      await home.wake(ravi);
      await home.openRoom(ravi, 'Attic');
      await home.openSettingsList(asha, 'Rooms');
      await row(asha, 'Attic').click();
      await button(asha, 'Delete Room').click();
      await answerDialog(asha, 'Delete', 'this deletes the room');
      await expect(title(asha)).toHaveText('Rooms');
      // Ravi is still inside the Attic. On waking, his phone must explain the loss and lead him
      // back to Devices, not leave him in a room that is gone.
      await home.wake(ravi);
      await expect(toast(ravi, 'This room is no longer in the home.')).toBeVisible();
      await expect(title(ravi)).toHaveText('Devices');

      await platform.ask('asha', 'homes/new', { display_name: 'Boat' });
      const { homes } = await platform.world();
      const { _id } = homes.find(({ display_name }) => display_name === 'Boat')!;
      await platform.ask('asha', 'homes/add_user_to_home', {
        home: _id,
        user: 'ravi@debrom.example',
      });
      // Both phones need the home's page open before the deletion, since the scenario is about
      // what happens to a page whose home disappears.
      await home.both(async (page) => {
        await home.openTab(page, 'Home');
        await home.wake(page);
        await home.openSettingsList(page, 'Homes');
        await row(page, 'Boat').click();
        await expect(title(page)).toHaveText('Boat');
      });
      // Her token does not include the new home yet.
      platform.expectLog(/status of 403.*(myhomes|mydevices)/);
      await button(asha, 'Delete Home').click();
      await answerDialog(asha, 'Delete', 'Delete');
      await expect(title(asha)).toHaveText('Homes');
      // Asha's phone has already left the page through her own action. Ravi's learns of the
      // deletion only now, and must return to the list of homes.
      await home.wake(ravi);
      await expect(toast(ravi, 'This home is no longer one of yours')).toBeVisible();
      await expect(title(ravi)).toHaveText('Homes');
    },
  },
  {
    day: 7,
    title: 'Asha’s phone removes a request that she has answered on her tablet',
    run: async (home) => {
      const { asha, platform } = home;
      await home.openSettingsList(asha, 'Homes');
      await row(asha, 'Lake House').click();
      await row(asha, 'Users').click();
      await row(asha, 'Noor Haddad').click();
      await expect(button(asha, 'Approve User')).toBeVisible();
      const answered = { req_id: 'noor-asks', status: 'deleted' };
      // Answering through the platform as Asha plays the part of her tablet. The phone keeps
      // showing Approve User until it refreshes.
      await platform.ask('asha', 'homes/my_home_join_requests', answered);
      // No tap follows, so the passing of time alone has to bring the phone to notice the answer,
      // close the page and drop the row.
      await home.advanceHours(10);
      await expect(toast(asha, 'This request was answered or withdrawn')).toBeVisible();
      await expect(title(asha)).toHaveText('Users');
      await expect(row(asha, 'Noor Haddad')).toHaveCount(0);
    },
  },
];
