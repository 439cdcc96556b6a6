/*
 * Drives the colour controls of lights, light groups and a scene, and compares what the app shows
 * with what the platform's cloud received and stored. Some helpers open a screen as the user leo,
 * others read the platform's state or its record of requests. A test usually prepares a fault or a
 * change by another phone, operates the dialog, polls until the request has arrived, and then
 * checks that nothing unwanted was sent or shown. The order matters: a fault has to be posted
 * before the tap that it should hit.
 */
import type { Locator, Page } from '@playwright/test';
import {
  answerDialog,
  button,
  choose,
  dialog,
  dismissLoader,
  expect,
  modal,
  shown,
  tabButton,
  tapInModal,
  test,
  tile,
  title,
  toast,
} from './app.ts';
import type { Platform } from './app.ts';

const segment = (page: Page, name: string) =>
  modal(page).locator('ion-segment-button', { hasText: name });
/**
 * Without `exact`, the name would also match a longer one that contains it, such as the slider
 * 'Choose Color' of a scene.
 */
const wheel = (page: Page) => modal(page).getByRole('slider', { name: 'Color', exact: true });

async function openHall(page: Page, platform: Platform) {
  await platform.signIn(page, 'leo');
  await tabButton(page, 'Devices').click();
  await tile(page, 'Hall').getByRole('button', { name: 'Hall,' }).click();
  await expect(tile(page, 'Chandelier').locator('.dashed-ring')).toHaveCount(0);
}

async function openPicker(page: Page, light: string) {
  // `exact` picks the tile's main button, since the name of the button 'Power Night Light'
  // contains the light's name too.
  await tile(page, light).getByRole('button', { name: light, exact: true }).click();
  await expect(segment(page, 'Color')).toBeVisible();
}

/**
 * Takes a new snapshot of the platform on each call, so that a poll sees later changes. The `!`
 * only satisfies the type checker: for a name that is not there the result is undefined, and
 * reading its state throws.
 */
const deviceOf = async (platform: Platform, name: string) =>
  (await platform.world()).devices.find(({ device_name }) => device_name === name)!;
const colourOf = async (platform: Platform, name: string) =>
  (await deviceOf(platform, name)).state.color;

/** The control's position once it no longer moves. */
async function boundsOf(control: Locator) {
  // Playwright's hover waits until the element has stopped moving, while `boundingBox` does not
  // wait for that. Without the hover, a dialog that still slides in would give coordinates that
  // are wrong by the time the mouse uses them.
  await control.hover();
  return (await control.boundingBox())!;
}

/** The actions that reached the cloud, as "type value". */
const actions = async (platform: Platform) =>
  (await platform.sent('cloud', '^deviceevents/light_actions')).map(({ body }) => {
    const { type, value } = body as { type: string; value?: unknown };
    return `${type} ${String(value)}`;
  });

// The refusal is delayed by two seconds so that it arrives when the dialog has already been
// closed. The light is switched on first because the tile needs a colour in its style that a wrong
// update could replace.
test('a refused colour does not stay on the light’s tile', async ({ page, platform }) => {
  await openHall(page, platform);
  const lightTile = tile(page, 'Night Light');
  await lightTile.getByRole('button', { name: 'Power Night Light' }).click();
  await expect(lightTile).toHaveAttribute('style', /color/);
  const before = await lightTile.getAttribute('style');
  platform.expectLog(/500/);
  const lateRefusal = { path: 'deviceevents/light_actions', status: 500, delayMs: 2000 };
  await platform.post('fault', lateRefusal);
  await openPicker(page, 'Night Light');
  await wheel(page).press('ArrowRight');
  await expect.poll(() => actions(platform)).toHaveLength(1);
  await tapInModal(page, 'Close');
  await expect(page.locator('ion-modal')).toHaveCount(0);
  await answerDialog(page, 'Okay');
  expect(await lightTile.getAttribute('style')).toBe(before);
});

test('a dragged colour is sent once, and a colour from another phone is not sent back', async ({
  page,
  platform,
}) => {
  await openHall(page, platform);
  await openPicker(page, 'Night Light');
  const { x, y, width } = await boundsOf(wheel(page));
  // Maps 0 to the centre of the wheel and 1 to its right edge, using the width for both axes
  // because the wheel is round. With a width of 200, a radius of 0.4 gives x + 100 + 40 and y +
  // 100. The right edge is hue 0 at full saturation, hence the #ff0000 expected below.
  const at = (radius: number) => [x + width / 2 + (radius * width) / 2, y + width / 2] as const;
  await page.mouse.move(...at(0));
  await page.mouse.down();
  for (const radius of [0.2, 0.4, 0.6, 0.8, 1]) await page.mouse.move(...at(radius));
  await page.mouse.up();
  // Five moves in one press must lead to one action with the last colour. A late second one would
  // still be caught below, where the list without its first entry is compared.
  await expect.poll(() => actions(platform)).toEqual(['MQTT_TOPIC_COLOR_RGB #ff0000']);
  expect(await colourOf(platform, 'Night Light')).toMatchObject({ c: '#ff0000', wc: 0 });

  const { _id: ud_id } = await deviceOf(platform, 'Night Light');
  const sendAction = (type: string, value: unknown) =>
    platform.ask('leo', 'deviceevents/light_actions', { ud_id, type, value });
  await sendAction('MQTT_TOPIC_COLOR_RGB', '#00ffff');
  await expect(wheel(page)).toHaveAttribute('aria-valuetext', '180°, 100%');
  await sendAction('USE_WHITE_ONLY', 1);
  await expect(modal(page).getByRole('slider', { name: 'Brightness' })).toBeVisible();
  // Longer than the delay before a choice is sent.
  await page.waitForTimeout(1000);
  // Both remaining entries were sent by `sendAction` itself. If the app answered the other phone's
  // colour with one of its own, a third would follow them.
  expect((await actions(platform)).slice(1)).toEqual([
    'MQTT_TOPIC_COLOR_RGB #00ffff',
    'USE_WHITE_ONLY 1',
  ]);

  // Closed during that delay.
  await segment(page, 'Color').click();
  // The wheel still stands at #00ffff, hue 180. One key press adds 5°, which lowers green to 255 ×
  // 55/60 = 233.75, rounded to 234 or ea, so #00eaff must arrive although the dialog closes before
  // the delay has passed.
  await wheel(page).press('ArrowRight');
  await tapInModal(page, 'Close');
  await expect.poll(() => colourOf(platform, 'Night Light')).toMatchObject({ c: '#00eaff', wc: 0 });
});

test('the newest colour is applied although an older answer is lost', async ({
  page,
  platform,
}) => {
  await openHall(page, platform);
  await openPicker(page, 'Night Light');
  await segment(page, 'White').click();
  await expect.poll(() => colourOf(platform, 'Night Light')).toMatchObject({ wc: 1 });
  await segment(page, 'Color').click();
  await platform.post('fault', { path: 'deviceevents/light_actions', hang: true });
  await wheel(page).press('ArrowRight');
  // Opening the colours must not send anything.
  const [white, first] = ['USE_WHITE_ONLY 1', expect.stringContaining('COLOR_RGB')];
  await expect.poll(() => actions(platform)).toEqual([white, first]);
  // The first colour request gets no answer, yet the next must go out. Two quick presses are
  // expected to merge into one action, so the list grows from two entries to three.
  await wheel(page).press('ArrowRight');
  await wheel(page).press('ArrowRight');
  await expect.poll(() => actions(platform)).toEqual([white, first, first]);
  const { c } = (await colourOf(platform, 'Night Light'))!;
  expect(`MQTT_TOPIC_COLOR_RGB ${c}`).toBe((await actions(platform))[2]);
  await tapInModal(page, 'Close');
  await expect(modal(page)).toHaveCount(0);
  await page.waitForTimeout(1000);
  expect(await actions(platform)).toHaveLength(3);
});

test('a colour that the light refuses is reverted and never shown on its tile', async ({
  page,
  platform,
}) => {
  platform.expectLog(/424/);
  await openHall(page, platform);
  const { wd_id: device } = await deviceOf(platform, 'Night Light');
  const payload = { switch: { relays: [1] }, color: { c: '#00ff00', wc: 0 } };
  await platform.post('report', { device, payload });
  const icon = tile(page, 'Night Light').locator('.ring i');
  await expect(icon).toHaveCSS('color', 'rgb(0, 255, 0)');
  await openPicker(page, 'Night Light');
  await platform.post('fault', { path: 'deviceevents/light_actions', status: 424 });
  const before = (await wheel(page).getAttribute('aria-valuetext'))!;
  await wheel(page).press('ArrowRight');
  // Proves that the wheel moved before the refusal was shown. Without this step the comparison
  // after the dialog would also pass if the key press had done nothing.
  await expect(wheel(page)).not.toHaveAttribute('aria-valuetext', before);
  await answerDialog(page, 'Okay', 'Device Unreachable');
  await expect(wheel(page)).toHaveAttribute('aria-valuetext', before);

  await platform.post('fault', { path: 'deviceevents/light_actions', status: 424 });
  await wheel(page).press('ArrowRight');
  await tapInModal(page, 'Close');
  await answerDialog(page, 'Okay', 'Device Unreachable');
  await expect(modal(page)).toHaveCount(0);
  await expect(icon).toHaveCSS('color', 'rgb(0, 255, 0)');
});

test('the dial sends where the drag left its arc, and ignores touches beside it', async ({
  page,
  platform,
}) => {
  await openHall(page, platform);
  await openPicker(page, 'Chandelier');
  const dial = modal(page).getByRole('slider', { name: 'Temperature' });
  const { x, y, width } = await boundsOf(dial);
  // The bottom centre, ten pixels above the end of the square, lies beside the dial's arc. A click
  // there must send nothing, as the list checked later has room for the drag's action alone.
  const belowDial = [x + width / 2, y + width - 10] as const;
  await page.mouse.click(...belowDial);
  await page.mouse.move(x + 10, y + width / 2);
  await page.mouse.down();
  await page.mouse.move(...belowDial);
  // The drag starts near the middle of the left edge, crosses the bottom centre and ends near the
  // right edge, all in one press. One value, 2756, must be sent and must remain on the dial.
  await page.mouse.move(x + width - 10, y + width / 2);
  await page.mouse.up();
  await expect.poll(() => actions(platform)).toEqual(['MQTT_TOPIC_KELVIN K2756']);
  // A warm white must not close the dial.
  await expect.poll(() => colourOf(platform, 'Chandelier')).toMatchObject({ wc: 1 });
  await expect(dial).toHaveAttribute('aria-valuetext', '2756 K');
});

test('a new pattern is saved beside the existing ones, played and stopped', async ({
  page,
  platform,
}) => {
  await openHall(page, platform);
  await openPicker(page, 'Night Light');
  // Another phone saves a pattern and a mood while this dialog is open.
  const { switch_appliances } = await deviceOf(platform, 'Night Light');
  await platform.ask('leo', 'userdevices/switch', {
    id: switch_appliances[0]!._id,
    patterns: [{ name: 'Theirs', pattern: '#ff0000,500,#00ff00,500' }],
    moods: [{ name: 'Sea', color: '#0000ff' }],
  });
  // The cloud saves the following changes, but some answers are lost.
  platform.expectLog(/ERR_EMPTY_RESPONSE/);
  const loseAnswer = () =>
    platform.post('fault', { path: 'userdevices/switch', method: 'POST', lost: true });
  await tapInModal(page, 'Add Mood');
  await modal(page).getByRole('textbox', { name: 'Name' }).fill('Sun');
  await loseAnswer();
  await tapInModal(page, 'Save');
  // Sea came from the other phone after this dialog had opened, so a save that sent the dialog's
  // old list of moods would have removed it.
  await expect(modal(page).getByRole('group', { name: 'Moods' })).toHaveText('SeaSun');
  for (const name of ['Calm', 'Storm']) {
    await tapInModal(page, 'Create new Pattern');
    await expect(modal(page).locator('ion-title')).toHaveText('Create new Pattern');
    await tapInModal(page, 'Add Color');
    await expect(modal(page).getByRole('button', { name: 'Save Pattern' })).toBeDisabled();
    await tapInModal(page, '+ Add New Color');
    // The second colour starts at white, and ArrowUp raises its saturation to 5%: 255 × 0.95 =
    // 242.25 gives f2, the #fff2f2 in the pattern played later. The first colour stays #ffffff
    // because its wheel is not touched.
    await wheel(page).press('ArrowUp');
    await tapInModal(page, 'Add Color');
    await tapInModal(page, 'Save Pattern');
    await dialog(page).getByRole('textbox').fill(name);
    if (name === 'Calm') await loseAnswer();
    await answerDialog(page, 'Save');
    await expect(modal(page).locator('ion-title')).toHaveText('Choose Color');
  }
  const names = async () => {
    const { switch_appliances } = await deviceOf(platform, 'Night Light');
    return (switch_appliances[0]!.patterns as { name: string }[]).map(({ name }) => name);
  };
  // Calm must be listed once although its save got no answer, so repeating the save must not add
  // it twice.
  expect(await names()).toEqual(['Theirs', 'Calm', 'Storm']);

  await tapInModal(page, 'Storm');
  await expect(modal(page).getByRole('button', { name: 'Stop Pattern' })).toBeVisible();
  expect(await colourOf(platform, 'Night Light')).toMatchObject({ p: 1 });
  expect((await actions(platform)).at(-1)).toBe('SHOW_PATTERNS #ffffff,1000,#fff2f2,1000');
  await tapInModal(page, 'Stop Pattern');
  await expect(wheel(page)).toBeVisible();
  expect(await colourOf(platform, 'Night Light')).toMatchObject({ p: 0 });

  await modal(page).getByRole('button', { name: 'Edit' }).last().click();
  await tapInModal(page, 'Calm');
  await expect.poll(names).toEqual(['Theirs', 'Storm']);

  // The editor closes when the light is deleted.
  await tapInModal(page, 'Save');
  await tapInModal(page, 'Create new Pattern');
  await expect(page.locator('ion-modal')).toHaveCount(2);
  const { _id: id } = await deviceOf(platform, 'Night Light');
  await platform.ask('leo', 'userdevices/userdevice/delete', { id });
  await platform.post('phone', { resume: true });
  await expect(toast(page, 'This device is no longer in the home.')).toBeVisible();
  await expect(page.locator('ion-modal')).toHaveCount(0);
});

test('a group of lights gets one colour, and keeps its members when edited', async ({
  page,
  platform,
}) => {
  await platform.signIn(page, 'leo');
  await tabButton(page, 'Devices').click();
  await button(page, 'Group Control').click();
  await button(page, '+ Create a group').click();
  await shown(page).getByRole('textbox', { name: 'Group Name' }).fill('Evening');
  await choose(page, 'Switch Type', 'Color Lighting');
  await shown(page).getByRole('checkbox', { name: 'Chandelier' }).click();
  await button(page, 'Save').click();
  await expect(dialog(page)).toContainText('Minimum of 2 appliances are required');
  await answerDialog(page, 'Okay');
  await shown(page).getByRole('checkbox', { name: 'Night Light' }).click();
  await button(page, 'Save').click();

  await button(page, 'Evening').click();
  await expect(modal(page).getByText('Online Devices')).toBeHidden();
  await segment(page, 'Color').click();
  await tapInModal(page, 'Romantic');
  for (const name of ['Chandelier', 'Night Light'])
    await expect.poll(() => colourOf(platform, name)).toMatchObject({ c: '#ff3300' });
  await tapInModal(page, 'OFF');
  await expect
    .poll(async () => (await deviceOf(platform, 'Chandelier')).state.switch?.relays)
    .toEqual([0]);
  await tapInModal(page, 'Close');

  await button(page, 'Edit').click();
  await button(page, 'Edit Evening').click();
  for (const name of ['Chandelier', 'Night Light'])
    await expect(shown(page).getByRole('checkbox', { name })).toBeChecked();
  await button(page, 'Cancel').click();
  await button(page, 'Delete Evening').click();
  await expect(button(page, 'Evening')).toHaveCount(0);
  expect((await platform.world()).group_controls).toEqual([]);
});

/** Creates a group of both lights; `now` returns its current record. */
async function createGroup(platform: Platform, name: string) {
  const lights = await Promise.all(
    ['Chandelier', 'Night Light'].map((light) => deviceOf(platform, light)),
  );
  // A member consists of the device id and the id of the device's first switch appliance. The
  // array is returned too, so that a test can compare it with the stored members.
  const devices = lights.map(({ _id, switch_appliances }) => ({
    ud_id: _id,
    switch_appliance: switch_appliances[0]!._id,
  }));
  const home_id = lights[0]!.home;
  const record = { name, group_type: 'color', devices, home_id };
  const { _id } = (await platform.ask('leo', 'group_control/new', record)) as { _id: string };
  const findRecord = async () =>
    (await platform.world()).group_controls.find((one) => one._id === _id);
  return { _id, devices, findRecord };
}

async function openGroups(page: Page, platform: Platform) {
  await platform.signIn(page, 'leo');
  await tabButton(page, 'Devices').click();
  await button(page, 'Group Control').click();
}

test('a group with an unreachable light gets its colour, and says so once', async ({
  page,
  platform,
}) => {
  platform.expectLog(/424/);
  const { _id } = await createGroup(platform, 'Evening');
  const { wd_id } = await deviceOf(platform, 'Chandelier');
  // Cuts off both ways to the Chandelier, the broker and the local network, so that it counts as
  // unreachable.
  await platform.post('power', { devices: { [wd_id]: { broker: false, lan: false } } });
  await openGroups(page, platform);
  await button(page, 'Evening').click();
  await expect(modal(page).getByText('Evening')).toBeVisible();
  const [on, off] = ['ON', 'OFF'].map((name) => modal(page).getByRole('button', { name }));
  // OFF is checked first so that the change to ON can be traced to the report. One light that is
  // on is enough for the group to count as on.
  await expect(off!).toHaveAttribute('aria-pressed', 'true');
  const { wd_id: device } = await deviceOf(platform, 'Night Light');
  await platform.post('report', { device, payload: { switch: { relays: [1] } } });
  await expect(on!).toHaveAttribute('aria-pressed', 'true');

  await segment(page, 'Color').click();
  await tapInModal(page, 'Romantic');
  await answerDialog(page, 'Okay', 'Some devices are not connected');
  await expect.poll(() => colourOf(platform, 'Night Light')).toMatchObject({ c: '#ff3300' });
  await tapInModal(page, 'Party');
  await expect.poll(() => colourOf(platform, 'Night Light')).toMatchObject({ c: '#dd00ff' });
  // The Chandelier is still cut off, but the second colour must not bring up the dialog again. The
  // check follows the stored colour, so the command has taken effect on the other light by then.
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
  const party = await wheel(page).getAttribute('aria-valuetext');

  // Changes by another phone are shown when the group is closed.
  await platform.ask('leo', 'group_control/edit', { group_control_id: _id, name: 'Night' });
  await tapInModal(page, 'Close');
  await button(page, 'Night').click();
  await segment(page, 'Color').click();
  await expect(wheel(page)).toHaveAttribute('aria-valuetext', party!);
});

test('a group ends with the newest command, which waits for the one before', async ({
  page,
  platform,
}) => {
  const path = 'group_control';
  // The anchors keep paths such as `group_control/new`, used by `createGroup`, out of the count.
  const sent = async () => (await platform.sent('cloud', `^${path}$`)).length;
  await createGroup(platform, 'Evening');
  await openGroups(page, platform);
  await button(page, 'Evening').click();
  await segment(page, 'Color').click();
  await platform.post('fault', { path, holdMs: 2000 });
  await tapInModal(page, 'Romantic');
  // Romantic has to be at the cloud before Party is tapped; otherwise the app might send the newer
  // colour alone, and nothing would have to wait.
  await expect.poll(sent).toBe(1);
  await tapInModal(page, 'Party');
  await expect.poll(() => colourOf(platform, 'Night Light')).toMatchObject({ c: '#dd00ff' });
  expect(await sent()).toBe(2);

  const relays = async () => (await deviceOf(platform, 'Night Light')).state.switch?.relays;
  await platform.post('fault', { path, holdMs: 2000 });
  await tapInModal(page, 'ON');
  await dismissLoader(page);
  await tapInModal(page, 'OFF');
  // Two colours and two switch commands make four. If OFF did not wait, the held ON could be
  // carried out last and leave the light on.
  await expect.poll(sent).toBe(4);
  await expect.poll(relays).toEqual([0]);
});

test('renaming a group keeps members that this phone does not know', async ({ page, platform }) => {
  platform.expectLog(/500/);
  const [evening, dinner] = [
    await createGroup(platform, 'Evening'),
    await createGroup(platform, 'Dinner'),
  ];
  // Without its device list the app cannot look up the group's members, so it has to keep them as
  // the group's record gives them.
  await platform.post('fault', { path: 'userdevices/mydevices', status: 500, times: 9 });
  await platform.signIn(page, 'leo');
  await page.goto(`${platform.url}/app/rooms/GroupControlPage`);
  await button(page, 'Edit').click();
  await button(page, 'Edit Evening').click();
  await shown(page).getByRole('textbox', { name: 'Group Name' }).fill('Late');
  await button(page, 'Save').click();
  await button(page, 'Late').waitFor();
  expect(await evening.findRecord()).toMatchObject({ name: 'Late', devices: evening.devices });

  // The whole button belongs to its own group, also its edge.
  await button(page, 'Edit').click();
  const { width } = (await button(page, 'Delete Late').boundingBox())!;
  // Clicks two pixels inside the right edge: at a width of 80, x is 78. If a neighbouring button
  // covered that spot, Dinner could be deleted instead of Late.
  await button(page, 'Delete Late').click({ position: { x: width - 2, y: 5 } });
  await expect(button(page, 'Late')).toHaveCount(0);
  expect(await dinner.findRecord()).toBeDefined();
});

test('a group’s controls close when another phone deletes the group', async ({
  page,
  platform,
}) => {
  const { _id: group_control_id } = (await (await createGroup(platform, 'Evening')).findRecord())!;
  await platform.signIn(page, 'leo');
  await page.goto(`${platform.url}/app/rooms/GroupControlPage`);
  await button(page, 'Evening').click();
  await expect(segment(page, 'Color')).toBeVisible();
  await platform.ask('leo', 'group_control/delete', { group_control_id });
  await platform.post('phone', { resume: true });
  await expect(toast(page, 'This group was deleted.')).toBeVisible();
  await expect(page.locator('ion-modal')).toHaveCount(0);
});

test('a scene applies the colour that was chosen for a light', async ({ page, platform }) => {
  await platform.signIn(page);
  await tabButton(page, 'Scenes').click();
  await expect(title(page)).toHaveText('Scenes');
  await button(page, 'Add').click();
  await button(page, 'Scene').click();
  await shown(page).getByRole('textbox', { name: 'Name' }).pressSequentially('Sunset');
  await button(page, 'Next').click();
  await shown(page).getByRole('button', { name: 'Bedroom' }).click();
  await shown(page).getByRole('checkbox', { name: 'Bedside Light' }).click();
  await shown(page).getByRole('switch', { name: 'Bedside Light' }).click();
  await shown(page).locator('scenes-light-look ion-select').click();
  await page.locator('ion-action-sheet').getByText('Set Color', { exact: true }).click();
  await shown(page).locator('ui-light-row').click();
  const wheelButton = modal(page).getByRole('slider', { name: 'Choose Color' });
  // Two pixels from the left edge is hue 180 just short of full saturation. That leaves a red of
  // 03 where the edge itself would give 00, hence #03ffff.
  await wheelButton.click({ position: { x: 2, y: 150 } });
  await tapInModal(page, 'Submit');
  await button(page, 'OK').click();
  await button(page, 'Create').click();
  await shown(page).getByRole('button', { name: 'Sunset' }).click();
  await button(page, 'Play').click();
  await expect.poll(() => colourOf(platform, 'Bedside Light')).toMatchObject({ c: '#03ffff' });
  // The colour must come from playing the scene: no action for a single light may have reached the
  // cloud.
  expect(await actions(platform)).toEqual([]);
});
