/*
 * Drives the room settings pages in a browser and checks both what they show and what reached the
 * platform. The tests sign in through the platform fixture, mostly by way of openRooms, act on the
 * page with the helpers of app.ts, then read the recorded requests or the stored data. Changes by
 * another phone are made with platform.ask while a page is open, and failures are arranged with
 * platform.post before the press that should meet them.
 */
import { answerDialog, button, choose, expect, shown, test, title, toast } from './app.ts';
import type { Page } from '@playwright/test';
import type { Platform } from './app.ts';

/**
 * Serves the list of rooms, a single room's page, where the rows are its name and type, and the
 * list of homes, so what a row means depends on the page shown.
 */
const rows = (page: Page) => shown(page).locator('ui-row');

/** Ionic may put a disabled copy beside a focused field. */
const name = (page: Page) =>
  shown(page).getByRole('textbox', { name: 'Room Name', disabled: false });

/**
 * The user decides which home is listed: asha starts with five rooms, ravi with Hall. Waiting for
 * the first row means later steps start from a loaded list, so this would time out in a home
 * without rooms.
 */
async function openRooms(page: Page, platform: Platform, user = 'asha') {
  await platform.signIn(page, user);
  await page.goto(`${platform.url}/app/settings/DisplayRoomsPage`);
  await expect(rows(page).first()).toBeVisible();
}

test('a room is created, renamed, changed in type and deleted', async ({ page, platform }) => {
  await openRooms(page, platform);
  // An array makes toHaveText check the number and order of the rows too, so an extra or missing
  // room fails here.
  await expect(rows(page)).toHaveText(['Living Room', 'Kitchen', 'Bedroom', 'Study', 'Garden']);
  await expect(shown(page)).toContainText('Rooms in Lake House');

  await button(page, 'Create Room').click();
  await expect(title(page)).toHaveText('Create Room');
  await name(page).fill('Attic');
  // A name alone is not enough; the button stays disabled until a type is chosen as well.
  await expect(button(page, 'Create Room')).toBeDisabled();
  await choose(page, 'Room Type', 'Living Room');
  // These names leave the button enabled and are refused on pressing it. 'Attic 2' fails for its
  // digit, and three spaces count as empty.
  const invalidNames = [
    ['Attic 2', 'Room Name CAN NOT contain numbers(0-9) and special chaacters(_ ~ * etc)'],
    ['   ', 'Room Name Cannot Be Empty!'],
  ] as const;
  for (const [invalidName, text] of invalidNames) {
    await name(page).fill(invalidName);
    await button(page, 'Create Room').click();
    await expect(toast(page, text)).toBeVisible();
  }
  // Read before the valid name is submitted, so an empty list proves that neither refused press
  // sent a request.
  expect(await platform.sent('cloud', 'rooms/new')).toEqual([]);
  await name(page).fill('Attic');
  // The second click of the pair must not create a second room; the single body expected below
  // proves it.
  await button(page, 'Create Room').dblclick();
  await expect(toast(page, 'Room Added')).toBeVisible();
  await expect(rows(page).last()).toHaveText('Attic');
  const created = await platform.sent('cloud', 'rooms/new');
  expect(created.map(({ body }) => body)).toEqual([
    { name: 'Attic', home: 'lake-house', _id: 'lake-house', room_type: 'Living Room' },
  ]);

  await rows(page).last().click();
  await expect(rows(page)).toHaveText([/Room Name.*Attic/, /Room Type.*Living Room/]);
  await button(page, 'Edit').click();
  // A locator is looked up again at each use, so this one still works after the edit form is
  // closed and reopened.
  const update = button(page, 'Update Room');
  await expect(update).toBeDisabled();
  // Clearing the name counts as a change, which enables the button that was disabled for the
  // untouched form; the refusal then comes as a toast.
  await name(page).fill('');
  await update.click();
  await expect(toast(page, 'Room Name Cannot Be Empty!')).toBeVisible();
  // The title follows the field while typing, before anything is saved. Closing drops the draft,
  // so the title goes back to Attic.
  await name(page).fill('Library');
  await expect(title(page)).toHaveText('Edit Library');
  await button(page, 'Close').click();
  await expect(title(page)).toHaveText('Attic');

  await button(page, 'Edit').click();
  await name(page).fill('Loft');
  await choose(page, 'Room Type', 'study');
  await update.click();
  await expect(toast(page, 'Successfully Edited')).toBeVisible();
  await expect(rows(page)).toHaveText([/Room Name.*Loft/, /Room Type.*study/]);

  await button(page, 'Delete Room').click();
  await expect(page.locator('ion-alert')).toContainText('this deletes the room and all devices');
  // Double-clicked for the same reason as Create Room: one delete request must result, as counted
  // at the end.
  await page.locator('ion-alert').getByRole('button', { name: 'Delete' }).dblclick();
  await expect(toast(page, 'Room Deleted')).toBeVisible();
  await expect(rows(page)).toHaveText(['Living Room', 'Kitchen', 'Bedroom', 'Study', 'Garden']);
  expect(await platform.sent('cloud', 'rooms/myroom/delete')).toHaveLength(1);
});

test('the Devices tab updates renamed rooms and removes deleted ones', async ({
  page,
  platform,
}) => {
  const tab = (tabName: string) => page.getByRole('tab', { name: tabName }).click();
  // The comma picks the button whose label continues after the room's name, apart from other
  // buttons in the same group.
  const openInDevices = (room: string) =>
    shown(page)
      .getByRole('group', { name: room })
      .getByRole('button', { name: `${room},` })
      .click();
  await platform.signIn(page);
  await tab('Devices');
  // Leaves the Devices tab on the page of this room while Settings renames it.
  await openInDevices('Study');
  await expect(title(page)).toHaveText('Study');

  await tab('Settings');
  await shown(page).getByText('Rooms', { exact: true }).click();
  await rows(page).filter({ hasText: 'Study' }).click();
  await button(page, 'Edit').click();
  await name(page).fill('Library');
  await button(page, 'Update Room').click();
  await expect(toast(page, 'Successfully Edited')).toBeVisible();
  await tab('Devices');
  await openInDevices('Library');
  await expect(title(page)).toHaveText('Library');

  // The Settings tab still has the renamed room open, so Delete Room can be pressed without
  // finding it again.
  await tab('Settings');
  await button(page, 'Delete Room').click();
  await answerDialog(page, 'Delete');
  await expect(toast(page, 'Room Deleted')).toBeVisible();
  await tab('Devices');
  // The Devices tab had the deleted room's page open and must now be back at its list.
  await expect(title(page)).toHaveText('Devices');
  // Waiting for Kitchen first gives the next check its meaning: a list that has not loaded would
  // also contain no Library.
  await expect(shown(page).getByRole('group', { name: 'Kitchen' })).toBeVisible();
  await expect(shown(page).getByRole('group', { name: 'Library' })).toHaveCount(0);
});

test('only rooms of the current home are listed, and an unknown room type is kept', async ({
  page,
  platform,
}) => {
  await openRooms(page, platform, 'ravi');
  await expect(rows(page)).toHaveText(['Hall']);

  await page.goto(`${platform.url}/app/settings/RegisterHomePage`);
  await rows(page).filter({ hasText: 'Lake House' }).click();
  await rows(page).filter({ hasText: 'Tap to control' }).click();
  await answerDialog(page, 'Enter Home');
  // Wait for the switch of homes to finish; loading another page earlier could cut it short.
  await expect(page).toHaveURL(/app\/home$/);
  await page.goto(`${platform.url}/app/settings/DisplayRoomsPage`);
  await rows(page).filter({ hasText: 'Kitchen' }).click();
  await button(page, 'Edit').click();
  await name(page).fill('Galley');
  await button(page, 'Update Room').click();
  await expect(title(page)).toHaveText('Galley');
  const [sent] = await platform.sent('cloud', 'rooms/myroom$');
  // Just the name was edited, so the type must go back exactly as it was stored.
  expect(sent?.body).toEqual({ room: 'kitchen', name: 'Galley', room_type: 'Kitchen' });
});

test('a room keeps the changes of another phone, and shows them when the phone wakes', async ({
  page,
  platform,
}) => {
  await openRooms(page, platform);
  await rows(page).filter({ hasText: 'Study' }).click();
  await button(page, 'Edit').click();
  await choose(page, 'Room Type', 'hall');
  // The other phone changes name and type while this form holds a new type. The saved room must
  // combine them: Den from the other phone, hall from here, since the name was not touched on this
  // page.
  await platform.ask('asha', 'rooms/myroom', { room: 'study', name: 'Den', room_type: 'study' });
  await button(page, 'Update Room').click();
  await expect(toast(page, 'Successfully Edited')).toBeVisible();
  await expect(rows(page)).toHaveText([/Room Name.*Den/, /Room Type.*hall/]);

  await platform.ask('asha', 'rooms/myroom/delete', { room: 'study' });
  // Nothing is pressed here; waking alone must make the page find out that its room is gone.
  await platform.post('phone', { resume: true });
  await expect(toast(page, 'This room is no longer in the home')).toBeVisible();
  await expect(title(page)).toHaveText('Rooms');

  // Without waking, the page notices it by the refusal.
  platform.expectLog(/404/);
  await rows(page).filter({ hasText: 'Kitchen' }).click();
  await platform.ask('asha', 'rooms/myroom/delete', { room: 'kitchen' });
  await button(page, 'Delete Room').click();
  await answerDialog(page, 'Delete');
  await answerDialog(page, 'Okay', 'This room is no longer in the home');
  await expect(rows(page)).toHaveText(['Living Room', 'Bedroom', 'Garden']);
});

test('after a reload a room can still be created, and a room’s page closes', async ({
  page,
  platform,
}) => {
  await openRooms(page, platform);
  await button(page, 'Create Room').click();
  await expect(title(page)).toHaveText('Create Room');
  // A reload clears what the app held in memory, so the form must work from a fresh start.
  await page.reload();
  await name(page).fill('Attic');
  await choose(page, 'Room Type', 'other');
  await button(page, 'Create Room').click();
  await rows(page).filter({ hasText: 'Attic' }).click();
  await expect(title(page)).toHaveText('Attic');
  await page.reload();
  await expect(page).toHaveURL(/app\/settings$/);
});

test('a room is deleted only without locks and cameras, and after the schedules of its devices', async ({
  page,
  platform,
}) => {
  // Asks the platform's own data, so a page that merely hides the room cannot satisfy the check.
  const garden = async () => (await platform.world()).rooms.some(({ _id }) => _id === 'garden');
  const remove = async () => {
    await button(page, 'Delete Room').click();
    await answerDialog(page, 'Delete', 'this deletes the room');
  };
  await openRooms(page, platform);
  await rows(page).filter({ hasText: 'Garden' }).click();
  await remove();
  await answerDialog(page, 'Okay', 'Move or delete these first: Garden Camera');
  await platform.ask('asha', 'userdevices/userdevice/delete', { id: 'ud-a4cf12000016' });

  platform.expectLog(/500/);
  // Fails one step of the deletion per round. The room must survive both, since removing it first
  // would leave schedules behind for devices without a room. A fault has to be used up by its
  // round, or the next attempt would stop at the same step.
  for (const path of ['userdevices/mydevices', 'schedules/delete']) {
    await platform.post('fault', { path, status: 500 });
    await remove();
    if (path === 'schedules/delete') await answerDialog(page, 'Okay', 'Internal Server Error');
    else await expect(toast(page, 'The latest version could not be loaded')).toBeVisible();
    expect(await garden()).toBe(true);
  }
  await remove();
  await expect(toast(page, 'Room Deleted')).toBeVisible();
  expect(await garden()).toBe(false);
  // The one schedule at the start belongs to Porch Light in the Garden, so deleting that room must
  // leave none.
  expect((await platform.world()).schedules).toEqual([]);
});
