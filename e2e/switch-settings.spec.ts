/*
 * Browser tests for the settings screen of a switch: its name, appliance type, auto turn-off
 * timer, Siri shortcut and toggle history. Apart from the history test that first toggles the
 * switch, the tests reach the screen through `openSettings`. The `platform` fixture plays the
 * world around the page: it injects faults, lets a second user act, moves the clock and returns
 * the requests that were sent. A fault has to be posted before the click whose request it should
 * hit. The results are then compared on the screen, on the tile in the room and in the recorded
 * requests.
 */
import type { Locator, Page } from '@playwright/test';
import {
  answerDialog,
  button,
  dialog,
  expect,
  shown,
  test,
  tile,
  title,
  toast,
  dismissLoader,
} from './app.ts';
import type { Platform } from './app.ts';

const board = 'a4cf12000001';

/**
 * A string matches any part of the row's text and ignores case, so a row is found by its label and
 * the same locator can then be checked for its value.
 */
const row = (page: Page, text: string | RegExp) => shown(page).locator('ui-row', { hasText: text });
const back = (page: Page) => shown(page).locator('ion-back-button').click();
/**
 * Matches the field only while it is enabled, so a caller waits as long as the form is locked.
 */
const nameField = (page: Page) =>
  shown(page).getByRole('textbox', { name: 'Appliance Name', disabled: false });

/**
 * Signs in, so whatever must be in place at the start, such as the kind of phone, has to be posted
 * before this call. It returns only after the title names the switch, which keeps later steps from
 * acting on the screen before it.
 */
async function openSettings(page: Page, platform: Platform, name: string, room = 'Living Room') {
  await platform.signIn(page);
  await page.getByRole('tab', { name: 'Devices' }).click();
  // An empty string means a switch without a room, whose tile is on the Devices tab itself. The
  // default applies only to an omitted argument, so '' gets here unchanged and skips the click.
  if (room) await tile(page, room).locator('.ring').click();
  await tile(page, name).getByRole('button', { name: 'Settings' }).click();
  await expect(title(page)).toHaveText(`${name} Settings`);
}

test('a switch’s name and type are saved and shown in the room, and its rated power is kept', async ({
  page,
  platform,
}) => {
  await openSettings(page, platform, 'Fan');
  await expect(row(page, 'Device Name')).toContainText('Living Room Board');
  await expect(row(page, 'Switch Number')).toContainText('2');
  // This switch has no row for its power, although it has a stored value. The request checked
  // below must carry that value all the same.
  await expect(row(page, 'Power Consumption')).toHaveCount(0);

  const name = nameField(page);
  // An empty name must be stopped by the form, with a message and without a request; the check for
  // no sent requests further down covers this click too.
  await name.fill('');
  await button(page, 'Update Switch').click();
  await answerDialog(page, 'Okay', 'Cannot configure unless all the fields are filled');
  const keyboard = await page.context().newCDPSession(page);
  // Enters text as a phone's keyboard does, through a composition that is then committed, which
  // takes a different path from single key presses. The selection at 5 puts the caret behind the
  // five characters of 'Big7_'.
  await keyboard.send('Input.imeSetComposition', {
    text: 'Big7_',
    selectionStart: 5,
    selectionEnd: 5,
  });
  await keyboard.send('Input.insertText', { text: 'Big7_' });
  // Digits and underscores are dropped on both ways of input: 'Big7_' leaves 'Big', and ' 2Fan_'
  // typed key by key leaves ' Fan', which together give 'Big Fan'.
  await name.pressSequentially(' 2Fan_');
  await expect(name).toHaveValue('Big Fan');

  await row(page, 'Appliance Type').click();
  const types = shown(page).locator('.types button');
  await expect(types.first()).toHaveText('Air Conditioner');
  const search = shown(page).getByRole('textbox', { name: 'Search your type', disabled: false });
  // The search ignores case and matches part of a name, so 'FANS' finds both kinds of fan.
  await search.fill('FANS');
  await expect(types).toHaveText(['Ceiling Fans', 'Table Fans']);
  // A search of nothing but spaces leaves the two matches in the list, so the last one is still
  // 'Table Fans'.
  await search.fill('  ');
  await expect(types).toHaveCount(2);
  await types.last().click();
  await expect(row(page, 'Appliance Type')).toContainText('Table Fans');
  // Choosing a type changes only the form. Nothing is sent before 'Update Switch' is pressed.
  expect(await platform.sent('cloud', 'userdevices/switch$')).toEqual([]);

  await button(page, 'Update Switch').click();
  await expect(page.locator('ion-toast', { hasText: 'Switch edited' })).toBeVisible();
  await expect(title(page)).toHaveText('Big Fan Settings');
  const [edit] = await platform.sent('cloud', 'userdevices/switch$');
  // The wattage of 70 was neither shown nor edited, so its presence proves that an update does not
  // lose it.
  expect(edit?.body).toMatchObject({
    name: 'Big Fan',
    appliance_type: 'Table Fans',
    is_configured: true,
    active_wattage: 70,
  });
  await back(page);
  await expect(tile(page, 'Big Fan').locator('.flaticon-Table-Fan')).toBeVisible();
});

test('changing only the type keeps the name that another phone has set', async ({
  page,
  platform,
}) => {
  await openSettings(page, platform, 'Fan');
  const id = `${board}-2`;
  // The open form still holds 'Fan' while the stored name becomes 'Breeze'. If the update sent the
  // untouched name along, it would overwrite the other user's change.
  await platform.ask('ravi', 'userdevices/switch', { id, name: 'Breeze' });
  await row(page, 'Appliance Type').click();
  await button(page, 'Table Fans').click();
  await button(page, 'Update Switch').click();
  await expect(page.locator('ion-toast', { hasText: 'Switch edited' })).toBeVisible();
  await expect(title(page)).toHaveText('Breeze Settings');
  const { switch_appliances } = await platform.device(board);
  // The list counts from 0, so index 1 is the switch with the number 2, the one whose id ends in
  // '-2'.
  expect(switch_appliances[1]).toMatchObject({ name: 'Breeze', appliance_type: 'Table Fans' });

  // The device is deleted while its settings are open.
  platform.expectLog(/40[34]/);
  await platform.ask('ravi', 'userdevices/userdevice/delete', { id: `ud-${board}` });
  await nameField(page).fill('Wind');
  await button(page, 'Update Switch').click();
  await expect(toast(page, 'This device is no longer in the home.')).toBeVisible();
  // The app has to leave the settings by itself, back to the room, where the tile of the deleted
  // device must be gone as well.
  await expect(page).toHaveURL(/SwitchesInRoomPage$/);
  await expect(tile(page, 'Breeze')).toHaveCount(0);
});

test('a dimmer for a television has a remote button and its room’s colour', async ({
  page,
  platform,
}) => {
  await openSettings(page, platform, 'Floor Lamp');
  await row(page, 'Appliance Type').click();
  await button(page, 'TV').click();
  await button(page, 'Update Switch').click();
  await expect(page.locator('ion-toast', { hasText: 'Switch edited' })).toBeVisible();
  await back(page);
  const lamp = tile(page, 'Floor Lamp');
  // The type adds to the tile and does not replace its control: the lamp keeps its slider as a
  // dimmer and gets the remote button as a television.
  await expect(lamp.getByRole('slider')).toBeVisible();
  await expect(lamp.getByRole('button', { name: 'Remote' })).toBeVisible();
  await expect(lamp.locator('.dot')).toHaveCSS('background-color', 'rgb(91, 141, 239)');
});

test('a refused change is not stored', async ({ page, platform }) => {
  await openSettings(page, platform, 'Water Heater', '');
  await expect(row(page, 'Power Consumption')).toBeVisible();
  platform.expectLog(/500/);
  // The text in `err` is what the dialog must show. The title is checked afterwards because it
  // shows the stored name, which must still be the old one.
  await platform.post('fault', { path: 'userdevices/switch', status: 500, body: { err: 'Full' } });
  await nameField(page).fill('Boiler');
  await button(page, 'Update Switch').click();
  await answerDialog(page, 'Okay', 'Full');
  await expect(title(page)).toHaveText('Water Heater Settings');

  // Now the change succeeds but the reload of the list gets no answer. The field still holds
  // 'Boiler' after the refusal, so pressing the button again is enough, and the new title must not
  // wait for the list.
  await platform.post('fault', { path: 'rooms/home_rooms', hang: true });
  await button(page, 'Update Switch').click();
  await expect(title(page)).toHaveText('Boiler Settings');
  await back(page);
  await expect(tile(page, 'Boiler')).toBeVisible();
});

// The two cases differ in the list that holds the tile: a switch in a room is loaded with that
// room, one without a room with the home's rooms. Both lists must take over a change without a
// reload.
for (const [room, name, list] of [
  ['Living Room', 'Fan', 'userdevices/byroom'],
  ['', 'Water Heater', 'rooms/home_rooms'],
] as const) {
  test(`changes to ${name} are shown in its tile although the list cannot be reloaded`, async ({
    page,
    platform,
  }) => {
    await openSettings(page, platform, name, room);
    // Starts listening before the click, as a quick response could otherwise be missed.
    const reloaded = page.waitForResponse(new RegExp(list));
    await nameField(page).fill('One');
    await button(page, 'Update Switch').click();
    // The first reload has to be complete before the fault is posted. Otherwise it could still be
    // running during the second change and get mixed up with it.
    await (await reloaded).finished();
    await expect(title(page)).toHaveText('One Settings');

    // From here on the list hangs, so the new name and the timer can reach the tile only from the
    // changes themselves.
    await platform.post('fault', { path: list, hang: true, times: 9 });
    await nameField(page).fill('Two');
    await button(page, 'Update Switch').click();
    await expect(title(page)).toHaveText('Two Settings');
    await row(page, 'Set Auto Turn-Off Timer').click();
    await dialog(page).getByRole('textbox').fill('30');
    await answerDialog(page, 'Save', 'Enter Time (in minutes)');
    await answerDialog(page, 'Okay', 'Success');
    await back(page);
    // Reopening from the tile shows that the timer was stored with the tile's data and not merely
    // in the settings screen that was just closed.
    await tile(page, 'Two').getByRole('button', { name: 'Settings' }).click();
    await expect(row(page, 'Cancel Auto Turn-Off Timer')).toContainText('30 minutes');
  });
}

test('a name that is saved late is shown in the reopened settings and the room', async ({
  page,
  platform,
}) => {
  await openSettings(page, platform, 'Fan');
  const { promise, resolve: release } = Promise.withResolvers<void>();
  // Holds the save until `release` is called, so the test decides when the answer comes. The `$`
  // keeps longer paths, such as the one for the history, out of the way.
  await page.route(/userdevices\/switch$/, async (route) => {
    await promise;
    await route.continue();
  });
  await nameField(page).fill('Breeze');
  // The Enter key must submit the form just as the button does.
  await nameField(page).press('Enter');
  await dismissLoader(page);
  await back(page);
  await tile(page, 'Fan').getByRole('button', { name: 'Settings' }).click();
  // The save is still held back, so the reopened screen starts with the old name. Checking this
  // before the release proves that the later title comes from an update of the open screen.
  await expect(title(page)).toHaveText('Fan Settings');
  release();
  await expect(title(page)).toHaveText('Breeze Settings');
  await expect(nameField(page)).toHaveValue('Breeze');
  await back(page);
  await expect(tile(page, 'Breeze')).toBeVisible();

  await back(page);
  // With the room's list hanging, the tile can show 'Breeze' only if the app kept the name when
  // the late answer came.
  await platform.post('fault', { path: 'userdevices/byroom', hang: true });
  await tile(page, 'Living Room').locator('.ring').click();
  await expect(tile(page, 'Breeze')).toBeVisible();
});

test('a change with a lost answer is shown in the settings and the room', async ({
  page,
  platform,
}) => {
  await openSettings(page, platform, 'Fan');
  platform.expectLog(/Failed to load resource/);
  // The page sees a failed request and cannot tell from it whether the name was stored. The title
  // must nevertheless end up with the new name, without a second press of the button.
  await platform.post('fault', { path: 'userdevices/switch', lost: true });
  await nameField(page).fill('Breeze');
  await button(page, 'Update Switch').click();
  await expect(title(page)).toHaveText('Breeze Settings');
  await back(page);
  await expect(tile(page, 'Breeze')).toBeVisible();
});

test('a switch turns off after its timer, until that is cancelled', async ({ page, platform }) => {
  await openSettings(page, platform, 'Ceiling Light');
  const setTimer = async (minutes: string) => {
    await row(page, 'Set Auto Turn-Off Timer').click();
    await dialog(page).getByRole('textbox').fill(minutes);
    await answerDialog(page, 'Save', 'Enter Time (in minutes)');
  };
  // The last case is one minute over the limit: 24 hours are 1440 minutes. The other three are not
  // usable as a number of minutes: empty, a word and a negative value.
  const refusals = [
    ['', 'Please enter time in minutes'],
    ['soon', 'Please enter time in minutes'],
    ['-5', 'Please enter time in minutes'],
    ['1441', 'Please enter time less than 24 hours'],
  ] as const;
  for (const [minutes, text] of refusals) {
    await setTimer(minutes);
    await answerDialog(page, 'Okay', text);
  }
  expect(await platform.sent('cloud', 'auto_off')).toEqual([]);

  platform.expectLog(/500/);
  await platform.post('fault', {
    path: 'deviceevents/auto_off',
    status: 500,
    body: { err: 'Busy' },
  });
  // The failed attempt must leave the row on 'Set', as no timer exists. It is also the first
  // request in the record, which matters for the list read at the end.
  await setTimer('30');
  await answerDialog(page, 'Okay', 'Busy');
  await expect(dialog(page)).toHaveCount(0);
  await expect(row(page, 'Set Auto Turn-Off Timer')).toBeVisible();

  const sentence = 'turned off, if it is turned on for more than 30 minutes';
  // Text after the number is tolerated: '30 min' is sent as `time: 30`.
  await setTimer('30 min');
  await answerDialog(page, 'Okay', sentence);
  await expect(row(page, 'Cancel Auto Turn-Off Timer')).toContainText(sentence);
  // Reads the relay from the simulated device and not from the page. It yields 1 or 0, and index 0
  // belongs to switch number 1.
  const isOn = async () => {
    const { devices } = await platform.world();
    return devices.find(({ wd_id }) => wd_id === board)?.state.switch?.relays[0];
  };
  // Checks both sides of the limit: after 29 minutes the light is still on, and one more minute
  // completes the 30 and turns it off.
  await platform.post('clock', { advanceMs: 29 * 60_000 });
  expect(await isOn()).toBe(1);
  await platform.post('clock', { advanceMs: 60_000 });
  expect(await isOn()).toBe(0);

  await row(page, 'Cancel Auto Turn-Off Timer').click();
  await answerDialog(page, 'Cancel Timer', 'Auto Turn off timer will be disabled');
  await answerDialog(page, 'Okay', 'Timer cancelled');
  await expect(row(page, 'Set Auto Turn-Off Timer')).toBeVisible();
  // Skips the request that was refused with 'Busy'. The next two are the accepted timer and its
  // cancellation.
  const [, set, cancel] = await platform.sent('cloud', 'auto_off');
  expect(set?.body).toMatchObject({ switch_no: 1, device_id: board, status: true, time: 30 });
  const { switchapp_id } = set?.body as { switchapp_id: string };
  // The cancellation must name the same switch as the timer did, and `toEqual` allows no further
  // fields in it.
  expect(cancel?.body).toEqual({ switchapp_id, status: false, time: 0 });
  await back(page);
  await expect(tile(page, 'Ceiling Light').locator('.ring')).toHaveAttribute(
    'aria-pressed',
    'false',
  );
});

test('long names leave room for labels, and start visibly from right to left', async ({
  page,
  platform,
}) => {
  await openSettings(page, platform, 'Fan');
  const type = 'Ceiling Fans with Remote Control';
  const path = 'userdevices/general_appliances';
  // Replaces the list of types by a single long one, so that the row is too narrow for label and
  // value on one line unless the value gives way.
  await platform.post('fault', { path, body: [{ appname: type }] });
  await row(page, 'Appliance Type').click();
  await shown(page).getByRole('button', { name: type }).click();
  await expect(row(page, 'Appliance Type')).toContainText(type);
  const countLines = (label: string) =>
    row(page, label)
      .locator('.label')
      .evaluate((text) => text.getClientRects().length);
  expect(await countLines('Appliance Type')).toBe(1);

  await page.evaluate(() => (document.documentElement.dir = 'rtl'));
  await nameField(page).fill('Antique Ceiling Fan over the Dining Table');
  await button(page, 'Update Switch').click();
  await expect(title(page)).toContainText('Antique');
  /** The horizontal positions of the first and the last letter. */
  const letterPositions = (text: Locator) =>
    text.evaluate((element) => {
      const letters = document.createRange();
      letters.selectNodeContents(element);
      const node = document.createTreeWalker(element, NodeFilter.SHOW_TEXT).nextNode()!;
      // Measures a range that covers one character. The start is set before the end: a start
      // behind the old end pulls the end along, and `setEnd` then widens the range again to that
      // one character.
      const at = (from: number) => {
        letters.setStart(node, from);
        letters.setEnd(node, from + 1);
        return letters.getBoundingClientRect().x;
      };
      return { first: at(0), last: at(node.textContent!.length - 1) };
    });
  const { first } = await letterPositions(title(page));
  // A position of 0 or less would mean that the start of the long title is cut off at the left
  // edge.
  expect(first).toBeGreaterThan(0);

  await row(page, 'Switch toggle history for today').click();
  const time = await letterPositions(shown(page).locator('time').first());
  // A time must still read from left to right on a page that runs from right to left, so its first
  // character stays left of its last.
  expect(time.first).toBeLessThan(time.last);
});

test('an iPhone adds a Siri shortcut for a switch', async ({ page, platform }) => {
  // Posted before the sign-in, so that the app already starts on an iPhone. NFC is not offered
  // there.
  await platform.post('phone', { platform: 'ios' });
  await openSettings(page, platform, 'Fan');
  await expect(row(page, 'Add Switch to NFC')).toHaveCount(0);
  await row(page, 'Add to Siri Shortcuts').click();
  await answerDialog(page, 'Turn On', 'Select Action');
  // The request to the phone may arrive after the dialog has closed, so the record is polled
  // before it is read.
  await expect.poll(() => platform.sent('phone', 'add-shortcut')).toHaveLength(1);
  const [sent] = await platform.sent('phone', 'add-shortcut');
  expect(sent).toMatchObject({
    title: 'Turn On Fan in Living Room',
    userInfo: {
      type: 'switchAction',
      payload: { device: board, switch_no: '2', switch_state: 1, act_type: 'switch' },
      successTxt: 'Turned On Fan in Living Room',
    },
  });
});

test('the history shows today at once, and a reload opens the rooms', async ({
  page,
  platform,
}) => {
  await platform.signIn(page);
  await page.getByRole('tab', { name: 'Devices' }).click();
  await tile(page, 'Living Room').locator('.ring').click();
  const ring = tile(page, 'Fan').locator('.ring');
  // Toggling the switch first gives the history a fresh entry with the user's name, which must
  // come on top without a manual reload. The older entry at the end has no user and reads
  // 'Manual'.
  await ring.click();
  await expect(ring).toHaveAttribute('aria-pressed', 'true');
  await tile(page, 'Fan').getByRole('button', { name: 'Settings' }).click();
  await row(page, 'Switch toggle history for today').click();
  const entries = shown(page).locator('ion-item:has(time)');
  // The dot before AM or PM accepts whichever space character the browser's time format puts
  // there.
  await expect(entries.first()).toHaveText(/\d:\d\d.[AP]M.*Asha.*ON/);
  await expect(entries.last()).toHaveText(/Manual.*OFF/);
  await page.reload();
  await expect(page).toHaveURL(/app\/rooms$/);
  await expect(tile(page, 'Living Room')).toBeVisible();
});

test('changing the calendar’s month loads nothing until a day is chosen', async ({
  page,
  platform,
}) => {
  await openSettings(page, platform, 'Fan');
  // A fixed date early in June puts the end of May within the selectable week, so the test has to
  // change the month.
  await page.clock.setFixedTime('2026-06-03T12:00:00');
  await row(page, 'Switch toggle history for today').click();
  await shown(page).getByRole('button', { name: 'Date 03-06-2026' }).click();
  const calendar = page.locator('ion-datetime');
  // Ionic forgets the month when the picker is closed before it has stopped scrolling.
  await expect(async () => {
    await calendar.getByRole('button', { name: 'Show year picker' }).click();
    await calendar.locator('ion-picker-column-option', { hasText: 'May' }).click();
    await expect(calendar.getByText('May 2026')).toBeVisible();
    await calendar.getByRole('button', { name: 'Hide year picker' }).click();
    // The short timeout makes a forgotten month fail quickly, since this day is then not offered,
    // and `toPass` starts again from the year picker.
    await calendar.getByRole('button', { name: 'May 29' }).click({ timeout: 2000 });
  }).toPass();
  await expect(shown(page).getByRole('button', { name: 'Date 29-05-2026' })).toBeVisible();
  const sent = await platform.sent('cloud', 'userdevices/switch/history');
  // One request for today when the history opened and one for the chosen day. A request on the
  // change of month would make it three.
  expect(sent).toHaveLength(2);
});

test.describe('in a time zone east of UTC, early in the morning', () => {
  test.use({ timezoneId: 'Asia/Kolkata' });

  test('today and the seven days before can be selected, and the last selection is shown', async ({
    page,
    platform,
  }) => {
    await openSettings(page, platform, 'Fan');
    // At this moment it is still 19 May in UTC, 21:00. A date taken from UTC would therefore open
    // the wrong day.
    await page.clock.setFixedTime('2026-05-20T02:30:00+05:30');
    // Event number n gets the time of n hours after the epoch. In this zone, 5:30 ahead of UTC,
    // they show as 5:30, 6:30, 7:30 and 8:30.
    const createEvents = (username: string, ...types: number[]) =>
      types.map((event_type, at) => ({ event_type, username, timestamp: at * 3_600_000 }));
    const path = 'userdevices/switch/history';
    await platform.post('fault', { path, body: createEvents('', 0, 1, 7, 0) });
    await row(page, 'Switch toggle history for today').click();
    const entries = shown(page).locator('ion-item:has(time)');
    // The newest entry comes first, the event of type 7 at 7:30 is left out, and an empty user
    // name is shown as 'Manual'.
    await expect(entries).toHaveText([
      /8:30.AM.*Manual.*OFF/,
      /6:30.AM.*Manual.*ON/,
      /5:30.AM.*Manual.*OFF/,
    ]);

    const day = (name: string) => page.locator('ion-datetime').getByRole('button', { name });
    const choose = async (name: string) => {
      await shown(page).getByRole('button', { name: 'Date' }).click();
      await day(name).click();
      await expect(page.locator('ion-datetime')).toHaveCount(0);
    };
    await shown(page).getByRole('button', { name: 'Date 20-05-2026' }).click();
    await expect(day('May 21')).toBeDisabled();
    await expect(day('May 20')).toBeEnabled();
    await expect(day('May 13')).toBeEnabled();
    await expect(day('May 12')).toBeDisabled();
    // Closes the calendar by a click beside it. No day was chosen, so no request may follow, which
    // the list of requests at the end confirms.
    await page.mouse.click(5, 5);
    await expect(page.locator('ion-datetime')).toHaveCount(0);

    // The answer for 14 May is delayed until after 15 May was chosen and shown. It must then be
    // ignored, or the list would show a day other than the selected one.
    await platform.post('fault', { path, body: createEvents('Late', 1), delayMs: 3000 });
    const late = page.waitForResponse(new RegExp(`time=${Date.UTC(2026, 4, 14)}`));
    await choose('May 14');
    await platform.post('fault', { path, body: createEvents('Early', 1) });
    await choose('May 15');
    await expect(entries).toHaveText(/Early/);
    await (await late).finished();
    // Gives the page time to show the late answer by mistake; without the pause the check could
    // pass too early.
    await page.waitForTimeout(200);
    await expect(entries).toHaveText(/Early/);
    const sent = await platform.sent('cloud', path);
    // A day is asked for by its midnight in UTC, whatever the local zone, so 20 May is sent as
    // `Date.UTC(2026, 4, 20)`, with months counted from 0.
    expect(sent.map(({ path: asked }) => /time=(\d+)/.exec(String(asked))?.[1])).toEqual(
      [20, 14, 15].map((date) => String(Date.UTC(2026, 4, date))),
    );
  });
});
