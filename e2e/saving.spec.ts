/*
 * Checks that saving works on the newest record, not on the copy a page loaded earlier. The tests
 * open a form through the helpers below, change the same data as another phone with platform.ask
 * or break a request with platform.post, and then press the save button. The order matters: the
 * form must be open before the outside change, or the page would simply load the new state.
 * Results are read from platform.world or the recorded requests as well as from the page.
 */
import type { Page } from '@playwright/test';
import {
  button,
  choose,
  dismissLoader,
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

const row = (page: Page, text: string | RegExp) =>
  shown(page).locator('ion-item', { hasText: text });
const name = (page: Page) => shown(page).getByRole('textbox').first();
/**
 * Reads the platform's data afresh at every call, so a device added during a test is found. A
 * wrong name gives undefined despite the assertion and fails where the result is used.
 */
const device = async (platform: Platform, wanted: string) =>
  (await platform.world()).devices.find(({ device_name }) => device_name === wanted)!;

/**
 * Ends in the scene's edit form, with the scene loaded but nothing changed yet.
 */
async function openScene(page: Page, scene: string) {
  await tabButton(page, 'Scenes').click();
  await shown(page).getByRole('button', { name: scene }).click();
  await button(page, 'View').click();
  await button(page, 'Edit').click();
}

/**
 * Waiting for Disable shows that the trigger has loaded, which the callers need before they change
 * it elsewhere or break its list.
 */
async function openWorkflow(page: Page) {
  await tabButton(page, 'Scenes').click();
  await shown(page).locator('ion-segment-button', { hasText: 'Workflows' }).click();
  await shown(page).getByText('Hot Days').click();
  await expect(button(page, 'Disable')).toBeVisible();
}

async function openSchedules(page: Page) {
  await tabButton(page, 'Devices').click();
  await tile(page, 'Garden').locator('.ring').click();
  await tile(page, 'Porch Light').getByRole('button', { name: 'Settings' }).click();
  await row(page, 'Switch can be scheduled').click();
  await expect(row(page, '6:30 PM')).toBeVisible();
}

/** Takes the initial value of the time field: the given time today. */
async function takeTime(page: Page, hour: number, minute: number) {
  // setHours returns milliseconds, so 21 and 15 freeze the page's clock at 21:15 today, and the
  // field cannot move on to the next minute while it is being opened.
  await page.clock.setFixedTime(new Date().setHours(hour, minute, 0, 0));
  await shown(page).getByRole('button', { name: 'Schedule Time' }).click();
  await page.locator('ion-datetime').getByRole('button', { name: 'Okay' }).click();
  // The picker must have closed, and so taken its value, before the clock is changed again.
  await expect(page.locator('ion-datetime')).toHaveCount(0);
  // Date.now() runs in the test process, not in the page, so it gives the real time to return to.
  await page.clock.setSystemTime(Date.now());
}

/**
 * One kind of record for the shared test below, which is declared once per entry of edits.
 */
interface Edit {
  of: string;
  /** The list that contains the newest record, and where the edit is sent. */
  list: string;
  /**
   * May equal list, as for a trigger, where loading and saving differ just in their method. That
   * is why the test breaks GET and counts POST.
   */
  path: string;
  /**
   * Brings the page to where save can be pressed with a change pending. For a trigger, opening the
   * workflow is enough, because pressing Disable is itself the edit.
   */
  fill: (page: Page) => Promise<void>;
  save: string;
}

const edits: Edit[] = [
  {
    of: 'a scene',
    list: 'scenes/get',
    path: 'scenes/edit',
    async fill(page) {
      await openScene(page, 'Good Night');
      await name(page).fill('Late');
    },
    save: 'Save Scene',
  },
  {
    of: 'a schedule',
    list: 'schedules/get',
    path: 'schedules/edit',
    async fill(page) {
      await openSchedules(page);
      await row(page, '6:30 PM').getByRole('button').click();
      await button(page, 'Edit').click();
      await shown(page).getByRole('checkbox', { name: 'Sunday' }).click();
    },
    save: 'Save Schedule',
  },
  {
    of: 'a workflow',
    list: 'workflows/get_groups',
    path: 'workflows/edit_group',
    async fill(page) {
      await openWorkflow(page);
      await button(page, 'Edit').first().click();
      await expect(title(page)).toHaveText('Edit Workflow');
      await name(page).fill('Late');
    },
    save: 'Save',
  },
  {
    of: 'a trigger',
    list: 'workflows',
    path: 'workflows',
    fill: openWorkflow,
    save: 'Disable',
  },
  {
    of: 'a group of lights',
    list: 'group_control/groups',
    path: 'group_control/edit',
    // Relies on the group named Evening, which the test creates before signing in.
    async fill(page) {
      await tabButton(page, 'Devices').click();
      await button(page, 'Group Control').click();
      await button(page, 'Edit').click();
      await button(page, 'Edit Evening').click();
      await name(page).fill('Late');
    },
    save: 'Save',
  },
];

for (const { of, list, path, fill, save } of edits)
  test(`an edit of ${of} is not sent without its newest record`, async ({ page, platform }) => {
    // Takes the first two switches of the board as members of the group; the board's own id is
    // needed beside each switch.
    const [fan, lamp] = (await device(platform, 'Living Room Board')).switch_appliances;
    const { _id: ud_id } = await device(platform, 'Living Room Board');
    const devices = [fan!, lamp!].map(({ _id }) => ({ ud_id, switch_appliance: _id }));
    const group = { name: 'Evening', group_type: 'toggle', devices, home_id: 'lake-house' };
    // Done for every entry, though just the group entry opens it, and before signing in so that
    // the page loads it with the rest.
    await platform.ask('asha', 'group_control/new', group);
    await platform.signIn(page);
    await fill(page);
    platform.expectLog(/500/);
    // Set after fill, which needs the list to load. The high count keeps repeated attempts failing
    // too, so a retry cannot rescue the save.
    await platform.post('fault', { path: list, method: 'GET', status: 500, times: 99 });
    await button(page, save).click();
    await expect(toast(page, 'so nothing was saved')).toBeVisible();
    // The button must be usable again, so that the user can retry without losing the edit.
    await expect(button(page, save)).toBeEnabled();
    // The leading slash and the $ keep other paths out: for a trigger, workflows/edit_group does
    // not match.
    const sent = await platform.sent('cloud', `/${path}$`);
    expect(sent.filter(({ method }) => method === 'POST')).toEqual([]);
  });

test('editing a scene drops only actions whose device was deleted', async ({ page, platform }) => {
  // Turns the stored actions into readable text, such as 'ac POWER_ON' or 'Porch Light'. An action
  // whose device no longer exists becomes 'deleted', so one that was wrongly kept shows up in the
  // comparison.
  const names = async () => {
    const { scenes, devices } = await platform.world();
    const { actions } = scenes.find(({ sceneName }) => sceneName === 'Cool')!;
    return actions.map((action) =>
      action.actionType === 'irAction'
        ? `${String(action.ir_appliance)} ${String(action.ir_action)}`
        : (devices.find(({ _id }) => _id === action.UDid)?.device_name ?? 'deleted'),
    );
  };
  // Builds an action that turns on the first switch of the named device, with the ids the platform
  // has for it now.
  const turn = async (lamp: string) => {
    const { _id: UDid, wd_id, room, switch_appliances } = await device(platform, lamp);
    const { _id: switch_appliance_id, switch_no } = switch_appliances[0]!;
    const kind = { actionType: 'switchAction', act_type: 'switch', switch_state: 1 };
    return { UDid, device: wd_id, room_id: room, switch_appliance_id, switch_no, ...kind };
  };
  const { _id: UDid, wd_id } = (await platform.world()).devices[0]!;
  const cool = { UDid, device: wd_id, room_id: 'living-room', ir_appliance_id: 'ac' };
  const press = { ...cool, actionType: 'irAction', ir_appliance: 'ac', ir_action: 'POWER_ON' };
  const scene = { homeId: 'lake-house', sceneName: 'Cool', isActive: true, no_of_apps: 2 };
  const actions = [press, await turn('Porch Light')];
  const { sceneId } = (await platform.ask('ravi', 'scenes/create', { ...scene, actions })) as {
    sceneId: string;
  };
  // Unpairs the ac without deleting any device, so its action must still be there after both
  // saves.
  await platform.ask('ravi', 'ir_appliances/myapps', { id: 'ac', paired_ud: null });
  await platform.signIn(page);
  await openScene(page, 'Cool');
  await row(page, 'Edit Appliances').click();
  await expect(row(page, 'Garden')).toContainText('Porch Light');

  // Another phone adds a device and uses it in the scene; this one cannot load the list of devices.
  const { wd_id: id, cs } = (await platform.world()).devices.find(
    ({ device_type }) => device_type === 'QUEX_1_US',
  )!;
  const place = { home: 'lake-house', room: 'study' };
  await platform.ask('ravi', 'userdevices/new', { device: id, cs, name: 'New Lamp', ...place });
  // The stored scene now has three actions, while the open form knows of two.
  const more = [...actions, await turn('New Lamp')];
  await platform.ask('ravi', 'scenes/edit', { ...scene, sceneId, actions: more });
  platform.expectLog(/500/);
  await platform.post('fault', { path: 'userdevices/mydevices', status: 500 });
  await button(page, 'Save Edits').click();
  await expect(toast(page, 'Scene Edited!!')).toBeVisible();
  // New Lamp is missing from the device list this page loaded earlier, and the newer list fails to
  // load. Not knowing a device must not count as its deletion, so three actions remain. Sorting
  // takes their order out of the comparison.
  expect((await names()).sort()).toEqual(['New Lamp', 'Porch Light', 'ac POWER_ON']);

  await openScene(page, 'Cool');
  await row(page, 'Edit Appliances').click();
  // The id has to be read first; after the deletion the device can no longer be found by name.
  const { _id: porch } = await device(platform, 'Porch Light');
  await platform.ask('ravi', 'userdevices/userdevice/delete', { id: porch });
  await button(page, 'Save Edits').click();
  await expect(title(page)).toHaveText('Scenes');
  // This time the device is really gone, so its action is dropped and the other two stay.
  expect((await names()).sort()).toEqual(['New Lamp', 'ac POWER_ON']);
});

test('a scene exists once when it is created again after a lost response', async ({
  page,
  platform,
}) => {
  const create = async () => {
    await button(page, 'Add').click();
    await button(page, 'Scene').click();
    await button(page, 'Party Scene').click();
    await button(page, 'Next').click();
    await shown(page).getByRole('button', { name: 'Study' }).click();
    await shown(page).getByRole('checkbox', { name: 'Study Lamp' }).click();
    await button(page, 'OK').click();
    await button(page, 'Create').click();
  };
  await platform.signIn(page);
  await tabButton(page, 'Scenes').click();
  await expect(shown(page).getByRole('button', { name: 'Good Night' })).toBeVisible();
  platform.expectLog(/ERR_EMPTY_RESPONSE|500/);
  // The platform carries out the request but the browser gets no answer, so the scene exists
  // without the page knowing.
  await platform.post('fault', { path: 'scenes/create', lost: true });
  // Also stops the page from looking up whether the scene was created, which leaves it with
  // nothing better to say than that no answer came.
  await page.route(/scenes\/get/, (route) => route.fulfill({ status: 500 }));
  await create();
  await expect(toast(page, 'No answer came.')).toBeVisible();
  await shown(page).locator('ion-back-button').click();
  await expect(title(page)).toHaveText('New Scene');
  await shown(page).locator('ion-back-button').click();
  await expect(title(page)).toHaveText('Scenes');
  await expect(shown(page).getByRole('button', { name: 'Party Scene' })).toHaveCount(0);
  await page.unroute(/scenes\/get/);
  // With the list available again, the same steps must find the stored scene and report success.
  await create();
  await expect(toast(page, 'Scene Created')).toBeVisible();
  // One request over both attempts proves that the second did not send a duplicate.
  expect(await platform.sent('cloud', 'scenes/create')).toHaveLength(1);
});

test('two phones cannot schedule a switch for the same minute', async ({ page, platform }) => {
  await platform.signIn(page);
  await openSchedules(page);
  await button(page, 'Create Schedule').click();
  await takeTime(page, 21, 15);
  // Leaves out the id so that the copy becomes a new schedule for the same switch.
  const { _id, ...schedule } = (await platform.world()).schedules[0]!;
  expect(_id).toBe('porch-at-dusk');
  // The other phone takes 21:15 after this form has chosen it, so the clash is not visible in what
  // the page loaded.
  await platform.ask('ravi', 'schedules/create', { ...schedule, hour: 21, mins: 15 });
  await button(page, 'Create Schedule').click();
  await expect(toast(page, 'Schedule at 21:15 already exists')).toBeVisible();
  // The original schedule and the other phone's make two; a third would mean the refused one was
  // stored.
  expect((await platform.world()).schedules).toHaveLength(2);
});

test('disabling a trigger keeps the device that another phone has chosen', async ({
  page,
  platform,
}) => {
  await platform.signIn(page);
  await openWorkflow(page);
  const { _id: device_id } = await device(platform, 'Study Lamp');
  const workflow = { w_type: 'switch_equal', trigger_value: 1, sensor_no: 1 };
  // Changes the trigger's device while this page still holds the old one.
  await platform.ask('ravi', 'workflows', { workflow_id: 'too-warm', device_id, workflow });
  await button(page, 'Disable').click();
  await expect(button(page, 'Enable')).toBeVisible();
  // Sending back the whole old trigger would restore the former device. The array must also match
  // in length, so the trigger was not stored twice.
  expect((await platform.world()).workflows).toMatchObject([{ device_id, enabled: false }]);
});

test('a trigger whose lamp was deleted can be corrected, and closed while it is saved', async ({
  page,
  platform,
}) => {
  await platform.signIn(page);
  await openWorkflow(page);
  await tile(page, 'When temperature is above 30').getByRole('button', { name: 'Edit' }).click();
  await button(page, 'Add Action').click();
  await choose(page, 'Action Type', 'Switch Action');
  await choose(page, 'Room', 'Study');
  await choose(page, 'Switch', 'Study Lamp');
  await button(page, 'Save Action').click();
  const { _id: id } = await device(platform, 'Study Lamp');
  await platform.ask('ravi', 'userdevices/userdevice/delete', { id });
  await button(page, 'Save').click();
  await expect(toast(page, 'This device is no longer in the home.')).toBeVisible();

  // The refused save leaves the form open, and choosing another device must be enough to correct
  // it.
  await choose(page, 'Room', 'Garden');
  await choose(page, 'Switch', 'Porch Light');
  await button(page, 'Save Action').click();
  // Holds back the answer to the save until bringAnswer is called, which gives time to close the
  // form in between.
  const bringAnswer = await holdAnswer(page, /workflows$/);
  // Loading the newest trigger has an overlay of its own.
  const asked = page.waitForRequest(/workflows$/);
  // The wait for the request is already set up; starting it after the click could miss a request
  // sent at once.
  await button(page, 'Save').click();
  await asked;
  // The overlay would otherwise cover the Close button.
  await dismissLoader(page);
  await button(page, 'Close').click();
  await expect(page.locator('page-new-trigger')).toHaveCount(0);
  await bringAnswer();
  // The form was gone when the answer came, yet the list behind it must show the new device.
  await expect(tile(page, 'When temperature is above 30')).toContainText('Porch Light');
});
