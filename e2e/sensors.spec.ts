/*
 * Plays through the pages of sensors, a thermostat and a pump against a platform that the test
 * controls. A test signs in, walks through rooms and tiles, and then mixes taps with device
 * reports, prepared faults and outages. It checks what the page shows as well as what reached the
 * cloud or the phone. Order matters throughout: a fault or a held answer has to be set up before
 * the tap that causes the request, and after earlier requests to the same path are finished.
 */
import type { Page } from '@playwright/test';
import {
  answerDialog,
  button,
  dialog,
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

/**
 * Devices without a home are passed over. If none is left, the result is undefined in spite of the
 * type, and the destructuring in the tests throws.
 */
const deviceOf = async (platform: Platform, type: string) =>
  (await platform.world()).devices.find(({ device_type, home }) => device_type === type && home)!;

async function openDevice(page: Page, platform: Platform, room: string, name: string) {
  await platform.signIn(page);
  await tabButton(page, 'Devices').click();
  await tile(page, room).locator('.ring').click();
  await tile(page, name).getByRole('button').first().click();
}

/** Before its page opens, `prepare` can change the answer that the page gets. */
async function openDoorSensor<Prepared>(
  page: Page,
  platform: Platform,
  prepare: () => Promise<Prepared>,
) {
  await platform.signIn(page);
  await tabButton(page, 'Devices').click();
  await tile(page, 'Kitchen').locator('.ring').click();
  // The tile has asked the cloud, too.
  await expect(tile(page, 'Kitchen Door')).toContainText('Door closed');
  // Waiting for a quiet network keeps the tile's own requests from using up the fault or the held
  // answer that `prepare` sets up for the page.
  await page.waitForLoadState('networkidle');
  const prepared = await prepare();
  await tile(page, 'Kitchen Door').getByRole('button').first().click();
  return prepared;
}

const modal = (page: Page, name: string) => page.locator(`ion-modal page-${name}`);

test('a door sensor shows when the door moved, and its notifications can be chosen', async ({
  page,
  platform,
}) => {
  // The clock is replaced before the application loads, so that the later jump also moves the time
  // that the page reads.
  await page.clock.install();
  const { wd_id: device, _id } = await deviceOf(platform, 'DOOR_SENSOR');
  const report = (door: string, bat: string) =>
    platform.post('report', {
      device,
      payload: { sns: { door: [{ v: door }], bat: [{ v: bat }] } },
    });
  // The page opens while its request for the last values is held. Calling `answer` later lets that
  // request finish.
  const answer = await openDoorSensor(page, platform, () => holdAnswer(page, /sensors\/lastseen/));
  const door = modal(page, 'sensor-door');
  await expect(door.locator('ion-title')).toHaveText('Door Sensor');
  await expect(door).not.toContainText('Door is last');

  // The device's report is newer than the pending answer.
  await report('0', '80');
  await expect(door).toContainText('Door is last opened');
  // The late answer must not push aside what the report has already shown: the battery stays at
  // 80% and the door stays opened.
  await answer();
  await expect(door).toContainText('80%');
  await expect(door).toContainText('Door is last opened');
  const timeText = door.getByText(/^\s*At \d+:\d\d [AP]M, \w{3} \w{3} \d\d \d{4}\s*$/);
  const firstTime = await timeText.textContent();
  // The time is shown to the minute. Without this jump of three minutes, a wrongly renewed time
  // could look the same as the first one, and the check after the next report would prove nothing.
  await page.clock.fastForward('03:00');
  // The door value is still 0 and only the battery differs, 14 instead of 80. The door has not
  // moved, so its time must stay. The report after this one changes the door to 1 and must renew
  // the time.
  await report('0', '14');
  await expect(door).toContainText('14%');
  await expect(timeText).toHaveText(firstTime!);
  await report('1', '14');
  await expect(door).toContainText('Door is last closed');
  await expect(timeText).not.toHaveText(firstTime!);

  const validPreference = { k: 'door', v: 1, a: false };
  const invalidAnswer = {
    path: 'userdevices/device',
    body: { _id, notif: [null, validPreference] },
  };
  // The answer holds one null and one usable entry. The page has to drop the null and still show
  // the other.
  await platform.post('fault', invalidAnswer);
  await door.getByRole('button', { name: 'Notification Settings' }).click();
  // With an array, the number of switches has to match too, so an extra switch for the null entry
  // would fail here.
  await expect(door.getByRole('switch')).toHaveText(['When Door is closed']);
  await door.getByRole('button', { name: 'Close' }).click();
  await door.getByRole('button', { name: 'Notification Settings' }).click();
  const closedSwitch = door.getByRole('switch', { name: 'When Door is closed' });
  await expect(closedSwitch).not.toBeChecked();
  platform.expectLog(/500/);
  // Limiting the fault to POST makes the saving fail, while other methods on the same path are
  // left alone.
  await platform.post('fault', { path: 'userdevices/userdevice', method: 'POST', status: 500 });
  await door.getByText('When Door is closed').click();
  await answerDialog(page, 'Okay');
  // A refused save must put the switch back, as the cloud still holds the old value.
  await expect(closedSwitch).not.toBeChecked();
  await door.getByText('When Door is closed').click();
  await expect(closedSwitch).toBeChecked();
  // The cloud is polled because the switch may change before the save is stored. The whole list is
  // compared: one tap must change its own entry and leave the other two in place.
  await expect
    .poll(async () => (await platform.world()).devices.find((one) => one._id === _id)!.notif)
    .toEqual([
      { k: 'door', v: 0, a: true },
      { k: 'door', v: 1, a: true },
      { k: 'bat', a: true },
    ]);

  // The cloud answers without them once.
  await platform.post('fault', { path: 'userdevices/device', body: { _id, notif: null } });
  // If an answer without preferences were taken for an empty list, saving the battery switch would
  // delete both door entries. They have to survive, with only `bat` going from true to false.
  await door.getByText('When Battery is low').click();
  await expect
    .poll(async () => (await platform.world()).devices.find((one) => one._id === _id)!.notif)
    .toEqual([
      { k: 'door', v: 0, a: true },
      { k: 'door', v: 1, a: true },
      { k: 'bat', a: false },
    ]);

  // Another phone changes them as well, and the answer to this phone is lost.
  const notif = (opening: boolean) => [
    { k: 'door', v: 0, a: opening },
    { k: 'door', v: 1, a: true },
    { k: 'bat', a: false },
  ];
  await platform.ask('asha', 'userdevices/userdevice', { id: _id, notif: notif(true) });
  platform.expectLog(/ERR_EMPTY_RESPONSE/);
  // The cloud carries out this save, but its answer never arrives. The switch therefore has to end
  // up off, unlike after the refused save above, where it went back.
  await platform.post('fault', { path: 'userdevices/userdevice', method: 'POST', lost: true });
  await door.getByText('When Door is opened').click();
  await expect(door.getByRole('switch', { name: 'When Battery is low' })).not.toBeChecked();
  await expect(door.getByRole('switch', { name: 'When Door is opened' })).not.toBeChecked();
  // Reading the device from the platform shows that the save did arrive, so the page and the cloud
  // agree.
  expect((await platform.device(device)).notif).toEqual(notif(false));

  await door.getByRole('button', { name: 'Close' }).click();
  await door.getByRole('button', { name: 'History' }).click();
  const history = modal(page, 'sensor-stats');
  await expect(history.locator('ion-title')).toHaveText('Door Stats');
  // The newest movement comes first: the last report had door value 1, closed, and the ones before
  // it had 0, opened.
  await expect(history.locator('ion-item b').first()).toHaveText('Closed');
  await expect(history.locator('ion-item b').nth(1)).toHaveText('Opened');
});

test('without the cloud’s history, a door sensor does not claim when the door moved', async ({
  page,
  platform,
}) => {
  const { wd_id: device } = await deviceOf(platform, 'DOOR_SENSOR');
  const report = (sns: object) => platform.post('report', { device, payload: { sns } });
  platform.expectLog(/500/);
  // The delay of 1.5 seconds before the failure leaves room for a battery report to arrive while
  // the page still waits for its history.
  await openDoorSensor(page, platform, () =>
    platform.post('fault', { path: 'sensors/lastseen', status: 500, delayMs: 1500 }),
  );
  const door = modal(page, 'sensor-door');
  await expect(door).toBeVisible();
  await report({ bat: [{ v: 43 }] });
  await expect(door).toContainText('43%');
  await answerDialog(page, 'Okay');
  const again = door.getByText('Tap to try again');
  await expect(again).toBeVisible();
  // A failed request says nothing about the past, so the page must not present it as a door that
  // never moved.
  await expect(door).not.toContainText('has not been opened');
  await report({ door: [{ v: '1' }], bat: [{ v: 42 }] });
  await expect(door).toContainText('Door is last closed');
  // The report tells the state of the door but not when it got there, as the door may have been
  // closed long before. The time has to stay away until the history is loaded.
  await expect(door).not.toContainText(/At \d/);
  // The repeated request meets no fault, so the time appears and the offer to try again goes away.
  await again.click();
  await expect(door).toContainText(/At \d/);
  await expect(again).toHaveCount(0);
});

test('a sensor’s history is loaded for each day and device', async ({ page, platform }) => {
  await platform.signIn(page);
  await tabButton(page, 'Devices').click();
  await tile(page, 'Kitchen').locator('.ring').click();
  // The hours are out of order on purpose and include 0, which a check for truthiness would lose.
  const hours = [12, 0, 13].map((_id) => ({ _id, val: _id + 0.126 }));
  const path = 'sensors/stats/day';
  // The extra entry for hour 5 has no value and must not become a row.
  await platform.post('fault', { path, status: 200, body: [...hours, { _id: 5 }] });
  await shown(page)
    .getByRole('button', { name: /Temperature/ })
    .click();
  const stats = modal(page, 'sensor-stats');
  await expect(stats.locator('ion-title')).toHaveText('Temperature Stats');
  const rows = stats.locator('ion-item:has(bdi)');
  // The latest hour comes first and values are rounded to two decimals: hour 13 with 13.126
  // becomes 1PM and 13.13, and hour 0 with 0.126 becomes 12AM and 0.13.
  await expect(rows).toHaveText([/1PM\s*13.13/, /12PM\s*12.13/, /12AM\s*0.13/]);

  // The empty answer is prepared before the device is changed, so it meets the second request.
  // Rows of the first device must not remain under the second one.
  await platform.post('fault', { path, status: 200, body: [] });
  await stats.locator('ion-select').click();
  await page.locator('ion-action-sheet').getByText('Kitchen Door').click();
  await expect(stats).toContainText('No Data available');
  await expect(rows).toHaveCount(0);
  const [first, second] = await platform.sent('cloud', path);
  const today = new Date();
  // The month counts from 0, as `getMonth` does, so January is sent as 0.
  expect(first!.body).toMatchObject({
    year: today.getFullYear(),
    month: today.getMonth(),
    date: today.getDate(),
    sensor: 'temp',
    group_by: 'hour',
  });
  expect(second!.body).toMatchObject({ wd_id: (await deviceOf(platform, 'DOOR_SENSOR')).wd_id });
});

test('three months of energy are added up, and an empty month shows no data', async ({
  page,
  platform,
}) => {
  await platform.signIn(page);
  const card = page.locator('ui-energy-card').getByRole('button').first();
  await card.click();
  const stats = modal(page, 'power-stats');
  const months = stats.locator('ion-segment-button');
  await expect(months).toHaveCount(3);
  await months.nth(1).click();
  const now = new Date();
  // Day 0 of this month is the last day of the month before. In March this gives 28 or 29, the
  // number of rows expected for the second segment.
  const lastDay = new Date(now.getFullYear(), now.getMonth(), 0).getDate();
  const rows = stats.locator('tbody tr');
  await expect(rows).toHaveCount(lastDay);
  // The last day stands first. A month ends on the 28th, 29th, 30th or 31st, so the endings "st"
  // and "th" are enough.
  await expect(rows.first()).toHaveText(new RegExp(`^\\s*${lastDay}(st|th)`));
  const values = (await rows.locator('td:last-child').allTextContents()).map(parseFloat);
  const sum = values.reduce((one, other) => one + other, 0);
  expect(sum).toBeGreaterThan(0);
  // Adding decimals leaves small binary errors, which rounding to three places removes. `Number`
  // then drops trailing zeros, so 12.500 is compared as 12.5.
  await expect(stats.locator('strong')).toHaveText(String(Number(sum.toFixed(3))));

  await stats.getByRole('button', { name: 'Close' }).click();
  // The old dialog has to be gone first, or its content could satisfy the checks meant for the new
  // one.
  await expect(stats).toHaveCount(0);
  const path = 'userdevices/new_energy_data';
  await platform.post('fault', { path, status: 200, body: [] });
  await card.click();
  await expect(stats).toContainText('No Data Available');
  await expect(stats.locator('ion-spinner')).toHaveCount(0);
  await expect(months).toHaveCount(1);
});

test('a thermostat shows its reports, and continues from these values', async ({
  page,
  platform,
}) => {
  const { wd_id: device } = await deviceOf(platform, 'THERMOSTAT');
  await openDevice(page, platform, 'Bedroom', 'Thermostat');
  await expect(title(page)).toHaveText('Thermostat');
  const panel = shown(page).locator('section');
  await expect(panel).toContainText('Room Temperature: 26.5°C');
  await button(page, 'Warmer').click();
  // The half degree stands after the unit, so 24.5 reads as "24 °C .5" in the text.
  await expect(panel).toContainText(/24\s*°C\s*\.5/);
  // A report of the old value does not count for the command that still waits.
  const path = 'deviceevents/thermostat';
  // The command for 25 is held for 1.5 seconds while Cooler already asks for 24.5 again. The
  // report of 24.5 then describes the state before both. If it were taken as the confirmation of
  // Cooler, the third command would not be sent and the device would stay at 25.
  await platform.post('fault', { path, holdMs: 1500 });
  await button(page, 'Warmer').click();
  await button(page, 'Cooler').click();
  await platform.post('report', { device, payload: { tmst: { t: 24.5 } } });
  await expect.poll(async () => (await platform.sent('cloud', path)).length).toBe(3);
  await button(page, 'Mode').click();
  await expect(panel).toContainText('HEAT');
  await button(page, 'Fan Speed').click();
  await expect(panel).toContainText('HIGH');

  // These values lie outside what the panel offers. A temperature of 0 is shown as 16, and after
  // fan value 9 the next tap has to arrive at AUTO, which is sent as 0.
  await platform.post('report', { device, payload: { tmst: { t: 0, f: 9, m: 2 } } });
  await expect(panel).toContainText(/16\s*°C/);
  await button(page, 'Fan Speed').click();
  await expect(panel).toContainText('AUTO');
  await button(page, 'Power Off').click();
  await expect(panel).toContainText('Power Off');
  const commands = await platform.sent('cloud', path);
  // Matching an array also checks its length and order, so a command that is repeated, dropped or
  // overtaken fails here.
  expect(commands.map(({ body }) => body)).toMatchObject([
    { act: 2, val: 24.5 },
    { act: 2, val: 25 },
    { act: 2, val: 24.5 },
    { act: 3, val: 1 },
    { act: 4, val: 1 },
    { act: 4, val: 0 },
    { act: 1, val: 0 },
  ]);

  await platform.post('power', { devices: { [device]: { broker: false } } });
  // A tap may come before the outage has taken effect, so the tap and the check are repeated
  // together. The short timeout keeps a single attempt from using up the time for the others.
  await expect(async () => {
    await button(page, 'Power On').click();
    await expect(dialog(page)).toContainText('Unable to Communicate', { timeout: 500 });
  }).toPass();
  await answerDialog(page, 'Okay', 'Unable to Communicate');
  // The device is deleted while its page is open. The next command must lead back to the room with
  // a toast, without the dialog for an unreachable device.
  await platform.ask('asha', 'userdevices/userdevice/delete', { id: `ud-${device}` });
  await button(page, 'Power On').click();
  await expect(toast(page, 'This device is no longer in the home.')).toBeVisible();
  await expect(title(page)).toHaveText('Bedroom');
  await expect(dialog(page)).toHaveCount(0);
});

test('a pump is switched directly, or by text message if it is unreachable', async ({
  page,
  platform,
}) => {
  const { wd_id: device, _id: id } = await deviceOf(platform, 'SMART_MOTOR');
  // Without a room, the pump's tile is directly on the Devices tab, and no room has to be opened
  // first.
  await platform.ask('asha', 'userdevices/userdevice', { id, room_id: null });
  await platform.signIn(page);
  await tabButton(page, 'Devices').click();
  await tile(page, 'Garden Pump').getByRole('button').first().click();
  const pump = tile(page, 'Garden Pump');
  await expect(pump).toContainText('Turned Off');
  await button(page, 'ON').click();
  await expect(pump).toContainText('Turned On');
  // The pump may have stopped by itself, so the same command is sent again.
  await button(page, 'ON').click();
  await expect
    .poll(async () => (await platform.sent('cloud', 'deviceevents/switch')).map(({ body }) => body))
    .toMatchObject([{ switch_state: 1 }, { switch_state: 1 }]);

  const screen = shown(page);
  await expect(screen).toContainText('Normal');
  // Each field has its own check below: HS 3 reads as Overload, NW '22.5' as four of four bars, AP
  // 0 as an offline AC presence, and the nested power as 120W.
  const payload = { HS: 3, NW: '22.5', AP: 0, power: { power: 120 } };
  await platform.post('report', { device, payload });
  await expect(screen).toContainText('Overload');
  await expect(screen).toContainText('120W');
  await expect(screen.getByRole('img', { name: '4/4' })).toBeVisible();
  await expect(screen).toContainText(/AC Presence\s*Offline/);

  // Both ways to the pump are cut, the broker and the local network, which leaves only the text
  // message.
  await platform.post('power', { devices: { [device]: { broker: false, lan: false } } });
  await expect(pump.getByRole('img', { name: 'Unreachable' })).toBeVisible();
  await expect(pump).not.toContainText('Turned');
  // Old readings must not look current, so dashes replace them and the AC presence disappears.
  await expect(screen).toContainText(/-\s*Live Power\s*-\s*Health\s*-\s*Signal Strength/);
  await expect(screen).not.toContainText('AC Presence');
  await button(page, 'OFF').click();
  await answerDialog(page, 'Turn Off');
  // The message is searched for in everything the phone has recorded, as its exact form does not
  // matter here.
  await expect.poll(async () => JSON.stringify(await platform.sent('phone', ''))).toContain('R 0');
});

test('a pump’s energy is refreshed, and its page closes when the pump is deleted', async ({
  page,
  platform,
}) => {
  const { _id: id } = await deviceOf(platform, 'SMART_MOTOR');
  await platform.ask('asha', 'userdevices/userdevice', { id, room_id: null });
  await platform.signIn(page);
  await tabButton(page, 'Devices').click();
  await tile(page, 'Garden Pump').getByRole('button').first().click();
  const card = shown(page).locator('ui-energy-card');
  // The answer counts 3,600,000 for one unit, so 7 units are sent as 25,200,000 and shown as "7.00
  // units".
  const setEnergy = (units: number) =>
    platform.post('fault', {
      path: 'userdevices/new_energy_data',
      status: 200,
      body: [{ _id: 1, avg_energy: 3_600_000 * units }],
    });
  // The first energy value has to be there before the next answer is prepared, or the first
  // request could take that answer.
  await expect(card).toContainText('units');
  await tabButton(page, 'Settings').click();
  await setEnergy(7);
  await tabButton(page, 'Devices').click();
  await expect(card).toContainText('7.00 units');
  await setEnergy(8);
  // Returning to the application has to refresh the energy, just as returning to the tab did
  // above.
  await platform.post('phone', { resume: true });
  await expect(card).toContainText('8.00 units');

  // The energy request may fail before the deletion is known; that must not be reported.
  platform.expectLog(/404/);
  await platform.ask('asha', 'userdevices/userdevice/delete', { id });
  await platform.post('phone', { resume: true });
  await expect(toast(page, 'This device is no longer in the home.')).toBeVisible();
  await expect(title(page)).toHaveText('Devices');
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
});
