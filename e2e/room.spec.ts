/*
 * Opens rooms in the browser and checks that switches, dimmers, curtains, pumps, sensors and
 * cameras show and change the state of a simulated home. A tap becomes a cloud request, a LAN
 * request or a text message; `commands` gathers these from one log, which grows throughout a test,
 * so expected counts include earlier steps. In the other direction, `report` posts make devices
 * announce a state that the page must adopt. `openRoom` comes first in a test's use of the page,
 * since it signs in, while `enter` moves between rooms afterwards and expects the list of rooms to
 * be reachable.
 */
import type { Locator, Page } from '@playwright/test';
import { answerDialog, dialog, expect, switchButton, shown, test, tile, toast } from './app.ts';
import type { Platform, SentEntry } from './app.ts';

/**
 * Its relays are Ceiling Light, Fan and TV in this order. Switch numbers start at 1, so the fan is
 * number 2, and [1, 0, 1] means that only the fan is off.
 */
const board = 'a4cf12000001';
/**
 * Its relays are Wall Light and Floor Lamp, so a report of [0, 1] turns the first off and the
 * second on.
 */
const dimmer = 'a4cf12000002';
const pump = 'a4cf1200000a';
const atticFan = 'a4cf1200000d';
const curtain = 'a4cf12000005';
const doorSensor = 'a4cf12000008';

const slider = (page: Page, name: string) => tile(page, name).getByRole('slider');

/**
 * Waits for the end of a pending command before it compares the state. Without the first check, a
 * state shown while the command is still under way could pass.
 */
async function expectState(page: Page, name: string, on: boolean) {
  await expect(switchButton(page, name)).toHaveAttribute('aria-busy', 'false');
  await expect(switchButton(page, name)).toHaveAttribute('aria-pressed', String(on));
}

async function enter(page: Page, room: string) {
  await page.getByRole('tab', { name: 'Devices' }).click();
  await tile(page, room)
    .getByRole('button', { name: `${room},` })
    .click();
  await expect(shown(page).locator('ion-title')).toHaveText(room);
}

/** Opens a room and waits until its first device is known to be reachable. */
async function openRoom(page: Page, platform: Platform, room: string, first: string) {
  await platform.signIn(page);
  await enter(page, room);
  // The tile must exist before the ring is counted, because a count of zero also holds on a page
  // that has not loaded yet.
  await expect(tile(page, first)).toBeVisible();
  await expect(tile(page, first).locator('.dashed-ring')).toHaveCount(0);
}

/** The commands since the room was opened, over any transport. */
async function commands(platform: Platform) {
  // Counts only what is meant to change something: switch and curtain requests to the cloud, POST
  // requests to a device, and text messages. Requests that merely load rooms or read a device stay
  // out, so tests can demand exact numbers.
  const isCommand = ({ to, method, path, did }: SentEntry) =>
    (to === 'cloud' && /^deviceevents\/(switch|curtain)/.test(String(path))) ||
    (to === 'device' && method === 'POST') ||
    did === 'sms';
  return (await platform.get<SentEntry[]>('log?since=0')).filter(isCommand);
}

async function relaysOf(platform: Platform, device: string) {
  const { devices } = await platform.world();
  // The result follows the order of the outputs and is undefined for an unknown device or one
  // without a switch.
  return devices.find(({ wd_id }) => wd_id === device)?.state.switch?.relays;
}

/** Drags a slider to a share of its length; `beforeRelease` runs before the release. */
async function dragSlider(
  page: Page,
  name: string,
  ratio: number,
  beforeRelease: () => Promise<unknown> = async () => undefined,
) {
  // `hover` waits until the element has stopped moving.
  await tile(page, name).hover();
  // The share refers to the slider's parent element, not to the handle. If that starts at 100 and
  // is 200 wide, a ratio of 0.5 releases the mouse at 200.
  const { x, y, width, height } = (await slider(page, name).locator('..').boundingBox())!;
  const handle = (await slider(page, name).boundingBox())!;
  const middle = y + height / 2;
  // The drag has to start on the handle itself, wherever its current value has put it.
  await page.mouse.move(handle.x + handle.width / 2, middle);
  await page.mouse.down();
  await page.mouse.move(x + width * ratio, middle, { steps: 4 });
  // The mouse button is still down here, so a callback can change the device in the middle of the
  // drag.
  await beforeRelease();
  await page.mouse.up();
}

test('a switch uses the cloud, or the LAN if the user prefers it', async ({ page, platform }) => {
  await openRoom(page, platform, 'Living Room', 'Fan');
  await expectState(page, 'Fan', false);
  await switchButton(page, 'Fan').click();
  await expectState(page, 'Fan', true);
  // Splitting off the rest proves that the tap sent exactly one command and did not use a second
  // transport as well.
  const [first, ...others] = await commands(platform);
  expect(others).toEqual([]);
  expect(first).toMatchObject({
    path: 'deviceevents/switch',
    body: { device: board, switch_no: '2', switch_state: 1, act_type: 'switch' },
  });

  await page.getByRole('button', { name: 'back' }).last().click();
  await shown(page).getByRole('switch', { name: 'Control switches using Local Network' }).click();
  await answerDialog(page, 'Okay');
  await enter(page, 'Living Room');
  await expectState(page, 'Fan', true);
  await switchButton(page, 'Fan').click();
  await expectState(page, 'Fan', false);
  // The first entry is the cloud command from before the setting was changed. Just one more may
  // follow it, and that one goes to the device.
  const [, second, ...more] = await commands(platform);
  expect(more).toEqual([]);
  expect(second).toMatchObject({ to: 'device', device: board, body: 'key=2&value=0' });
  expect(second?.url).toMatch(/^\/api\/switch\?apikey=\w+&meta=[0-9a-f]{64}&meta1=\d{9}$/);
  // Only the second output may have changed.
  expect(await relaysOf(platform, board)).toEqual([1, 0, 1]);
});

test('an unreachable device is switched by text message if it supports that, else the user reads why not', async ({
  page,
  platform,
}) => {
  platform.expectLog(/ERR_|404/);
  await openRoom(page, platform, 'Garden', 'Garden Pump');
  await platform.post('power', { devices: { [pump]: { broker: false } } });
  await expect(tile(page, 'Garden Pump').locator('.dashed-ring')).toBeVisible();
  await tile(page, 'Garden Pump').getByRole('button', { name: 'ON' }).click();
  await expect(dialog(page)).toContainText('Device is not connected, Send SMS?');
  await answerDialog(page, 'Turn On');
  // The match covers the whole list, so an additional cloud or LAN command would fail it. "R 1"
  // turns the pump on.
  await expect
    .poll(() => commands(platform))
    .toMatchObject([{ did: 'sms', number: '9000000100', text: 'R 1' }]);
  // The dialog closes when the pump is deleted.
  await tile(page, 'Garden Pump').getByRole('button', { name: 'ON' }).click();
  await expect(dialog(page)).toContainText('Send SMS?');
  // Another user deletes the pump while the dialog still offers to text it. Resuming makes the
  // application notice.
  await platform.ask('ravi', 'userdevices/userdevice/delete', { id: `ud-${pump}` });
  await platform.post('phone', { resume: true });
  await expect(page.getByRole('alertdialog')).toHaveCount(0);

  await page.getByRole('button', { name: 'back' }).last().click();
  await enter(page, 'Study');
  // The fan is out of reach without any preparation here. Two quick taps must still give a single
  // error.
  await switchButton(page, 'Attic Fan').dblclick();
  await expect(dialog(page)).toContainText('Unable to Communicate');
  await expect(page.getByRole('alertdialog')).toHaveCount(1);
  // "Retry" has to ask the device for a sign of life, which is one more ping through the broker.
  const pings = () => platform.sent('broker', `${atticFan}/.*/ping/set`);
  const before = (await pings()).length;
  await answerDialog(page, 'Retry');
  await expect.poll(async () => (await pings()).length).toBe(before + 1);
  await expectState(page, 'Attic Fan', false);
  // The one command is the text message to the pump. Neither the double tap nor the retry may have
  // sent anything to switch the fan.
  expect(await commands(platform)).toHaveLength(1);
});

test('a running pump is highlighted, and both its keys send a text message without internet', async ({
  page,
  platform,
}) => {
  const key = (name: string) => tile(page, 'Garden Pump').getByRole('button', { name });
  await openRoom(page, platform, 'Garden', 'Garden Pump');
  // The key for the current state is disabled: OFF while the pump rests, and ON once it reports
  // that it runs.
  await expect(key('OFF')).toBeDisabled();
  await platform.post('report', { device: pump, payload: { relays: [1] } });
  await expect(shown(page).locator('.tile.lit')).toContainText('Garden Pump');
  await expect(key('ON')).toBeDisabled();

  platform.expectLog(/Failed to load resource|WebSocket connection|ERR_/);
  // With neither the cloud nor the LAN, the pump's state can no longer be known. Both keys must
  // work then, although ON was disabled a moment ago.
  await platform.post('power', { cloud: false, devices: { [pump]: { lan: false } } });
  await shown(page).locator('ion-back-button').click();
  await page.getByRole('button', { name: /Offline/ }).click();
  await enter(page, 'Garden');
  await key('ON').click();
  await answerDialog(page, 'Turn On');
  await key('OFF').click();
  await answerDialog(page, 'Turn Off');
  await expect
    .poll(() => commands(platform))
    .toMatchObject([
      { did: 'sms', text: 'R 1' },
      { did: 'sms', text: 'R 0' },
    ]);
});

test('overlapping taps and reports end in the actual state', async ({ page, platform }) => {
  await openRoom(page, platform, 'Living Room', 'Fan');
  const lateAnswer = { path: 'deviceevents/switch', delayMs: 1500 };
  // The device reports before the cloud answers, and then somebody else turns it off.
  await platform.post('fault', lateAnswer);
  // Has to start listening before the tap, or the response could be missed.
  const answered = page.waitForResponse(/deviceevents\/switch/);
  await switchButton(page, 'Fan').dblclick();
  await expectState(page, 'Fan', true);
  await platform.post('report', { device: board, payload: { relays: [1, 0, 1] } });
  await expectState(page, 'Fan', false);
  await answered;
  // The late answer belongs to the command "on", but the device has reported "off" since then. The
  // newer report must win.
  await expectState(page, 'Fan', false);
  expect(await commands(platform)).toHaveLength(1);

  // The cloud accepts the command, but the lamp does not receive it.
  await platform.post('fault', { ...lateAnswer, status: 200, body: { status: 1 } });
  await switchButton(page, 'Floor Lamp').click();
  await expect(switchButton(page, 'Floor Lamp')).toHaveAttribute('aria-busy', 'true');
  // The lamp is on, and the tap above asks for "off". While that is pending, neither the drag nor
  // the second tap may send anything.
  const level = await slider(page, 'Floor Lamp').getAttribute('aria-valuenow');
  await dragSlider(page, 'Floor Lamp', 0.95);
  await switchButton(page, 'Floor Lamp').click();
  // The lamp reports that it is still on, which must end the waiting and replace the requested
  // state.
  await platform.post('report', { device: dimmer, payload: { relays: [0, 1] } });
  await expectState(page, 'Floor Lamp', true);
  await expect(slider(page, 'Floor Lamp')).toHaveAttribute('aria-valuenow', level!);
  // One command for the fan and one for the lamp.
  expect(await commands(platform)).toHaveLength(2);
});

test('dragging the slider of a lamp that is turned off meanwhile sends nothing', async ({
  page,
  platform,
}) => {
  await openRoom(page, platform, 'Living Room', 'Floor Lamp');
  const level = await slider(page, 'Floor Lamp').getAttribute('aria-valuenow');
  await dragSlider(page, 'Floor Lamp', 0.95, async () => {
    // The lamp goes off while the handle is held, so the release no longer has a lit lamp to
    // regulate.
    await platform.post('report', { device: dimmer, payload: { relays: [0, 0] } });
    await expectState(page, 'Floor Lamp', false);
  });
  // The handle must return to the old level instead of staying where it was dropped.
  await expect(slider(page, 'Floor Lamp')).toHaveAttribute('aria-valuenow', level!);
  expect(await commands(platform)).toEqual([]);
  // The slider shows the lamp's reports again.
  const payload = { switch: { relays: [0, 1], dimmer: 100 } };
  await platform.post('report', { device: dimmer, payload });
  await expect(slider(page, 'Floor Lamp')).toHaveAttribute('aria-valuenow', '5');
});

test('a command without confirmation fails after twenty seconds', async ({ page, platform }) => {
  platform.expectLog(/ERR_/);
  await openRoom(page, platform, 'Garden', 'Garden Pump');
  // Two requests are answered as accepted without reaching a device, one for the light and one for
  // the pump.
  const lostCommands = { path: 'deviceevents/switch', status: 200, body: { status: 1 }, times: 2 };
  await platform.post('fault', lostCommands);
  // Installed after the room has loaded, but before the taps, so that the timers of both commands
  // run on the clock that the test moves.
  await page.clock.install();
  await switchButton(page, 'Porch Light').click();
  await tile(page, 'Garden Pump').getByRole('button', { name: 'ON' }).click();
  // Both commands must be on their way before the time jumps, or their waiting would start after
  // it.
  await expect.poll(() => commands(platform)).toHaveLength(2);
  await page.clock.fastForward(12_000);
  await expect(switchButton(page, 'Porch Light')).toHaveAttribute('aria-busy', 'true');
  // 12 and 8.5 seconds make 20.5, just past the limit, while the check at 12 seconds shows that
  // the wait does not end too early.
  await page.clock.fastForward(8500);
  await expect(dialog(page)).toContainText('Unable to get confirmation');
  await expect(dialog(page)).toContainText('A signal is sent to the device to turn on,');
  await answerDialog(page, 'Okay');
  await expectState(page, 'Porch Light', false);
  // The pump has to fall back as well: its disabled OFF key shows that it counts as off again.
  await expect(tile(page, 'Garden Pump').getByRole('button', { name: 'OFF' })).toBeDisabled();
});

test('a curtain is drawn at a position only when that is known', async ({ page, platform }) => {
  // The LAN stays closed in both cases, so the broker alone decides whether the curtain can be
  // reached.
  const setOnline = (broker: boolean) =>
    platform.post('power', { devices: { [curtain]: { broker, lan: false } } });
  // Cut off before the room opens, so that the page has no live position to draw.
  await setOnline(false);
  await openRoom(page, platform, 'Bedroom', 'Bedside Light');
  const knob = slider(page, 'Bedroom Curtain');
  await expect(knob).toHaveCSS('opacity', '0');
  await setOnline(true);
  await platform.post('report', { device: curtain, payload: { curt: { pos: 30 } } });
  await expect(knob).toHaveAttribute('aria-valuenow', '30');
  await expect(knob).toHaveCSS('opacity', '1');
});

test('dimmers move in steps, and a curtain moves to any position', async ({ page, platform }) => {
  await openRoom(page, platform, 'Living Room', 'Floor Lamp');
  // A step is worth 20, so step 4 sends 80. The top step sends 99 instead of 100.
  for (const [ratio, step, value] of [
    [0.72, '4', 80],
    [0.97, '5', 99],
  ] as const) {
    await dragSlider(page, 'Floor Lamp', ratio);
    await expect(slider(page, 'Floor Lamp')).toHaveAttribute('aria-valuenow', step);
    await expect
      .poll(async () => (await commands(platform)).at(-1)?.body)
      .toMatchObject({ device: dimmer, switch_no: '2', act_type: 'regulate', dimm_value: value });
  }

  await page.getByRole('button', { name: 'back' }).last().click();
  await enter(page, 'Bedroom');
  // The fan is off, which locks its slider, so it is turned on before the drag.
  await expect(slider(page, 'Bedroom Fan')).toHaveAttribute('aria-disabled', 'true');
  await switchButton(page, 'Bedroom Fan').click();
  await expectState(page, 'Bedroom Fan', true);
  await dragSlider(page, 'Bedroom Fan', 0.5);
  await expect(slider(page, 'Bedroom Fan')).toHaveAttribute('aria-valuenow', '2');
  // This fan has three steps. Step 2 is two thirds, or 66.67, which is within 0.05 of the expected
  // 66.7.
  const { dimm_value } = (await commands(platform)).at(-1)!.body as { dimm_value: number };
  expect(dimm_value).toBeCloseTo(66.7, 1);

  // Motors that report only their final position are silent meanwhile.
  await platform.post('fault', { path: 'deviceevents/curtain', status: 200, body: {} });
  await dragSlider(page, 'Bedroom Curtain', 0.97);
  await expect(page.locator('ion-toast')).toContainText('Curtain');
  const [action] = (await commands(platform)).slice(-1);
  expect(action).toMatchObject({ body: { type: 'curtain', act_type: 'set_control' } });
  // A curtain has no steps, so the exact number depends on the pixel where the handle is released.
  // The test therefore checks a range and then compares the slider with the number that was sent.
  const { position } = action!.body as { position: number };
  expect(position).toBeGreaterThan(85);
  // No report arrives during this time, and the slider must not jump back to the old position.
  await page.waitForTimeout(2000);
  await expect(slider(page, 'Bedroom Curtain')).toHaveAttribute('aria-valuenow', String(position));
  await tile(page, 'Bedroom Curtain').getByRole('button', { name: 'Stop' }).click();
  await expect
    .poll(async () => (await commands(platform)).at(-1)?.body)
    .toMatchObject({ act_type: 'cart_stop' });
});

test('a switch behind an open dialog is updated, and an unreachable device does not delay others', async ({
  page,
  platform,
}) => {
  // The board accepts no quick decision: its LAN requests hang instead of failing. The wall light
  // belongs to another device and must not wait for it.
  await platform.post('power', { devices: { [board]: { broker: false, lan: 'hang' } } });
  await openRoom(page, platform, 'Living Room', 'Wall Light');
  await expect(tile(page, 'Fan').locator('.dashed-ring')).toBeVisible();
  await switchButton(page, 'Wall Light').click();
  await expectState(page, 'Wall Light', true);

  await shown(page).getByRole('button', { name: 'Reorder Switches' }).click();
  await expect(page.locator('ion-modal ion-title')).toHaveText('Reorder Switches');
  // Role locators skip elements that are hidden from assistive technology, as a page behind a
  // modal dialog can be. A CSS selector finds the switch in either case.
  const switchBehindDialog = page.locator(
    'page-switches-in-room [aria-label="Wall Light"][aria-pressed]',
  );
  await platform.post('report', { device: dimmer, payload: { relays: [0, 1] } });
  await expect(switchBehindDialog).toHaveAttribute('aria-pressed', 'false');

  // Outputs that another phone has deleted leave the list.
  await platform.ask('ravi', 'userdevices/userdevice/delete', { id: `ud-${dimmer}` });
  // Both outputs of the deleted dimmer are gone, and the three of the board remain in their order.
  // Saving must still work with the shortened list.
  await expect(page.locator('ion-modal ion-item')).toHaveText(['Ceiling Light', 'Fan', 'TV']);
  await page.locator('ion-modal').getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('List Reordered')).toBeVisible();
});

test('the sensor strip shows the sensors of the room', async ({ page, platform }) => {
  const hub = 'a4cf12000007';
  const sensor = (name: string) => shown(page).getByRole('button', { name });
  await openRoom(page, platform, 'Kitchen', 'Kitchen Door');
  await expect(sensor('Temperature')).toHaveText(/26\s*°C/);
  await expect(sensor('Light')).toContainText('50');
  await expect(sensor('Motion').getByRole('img', { name: 'Not detected' })).toBeVisible();
  // The first value holds temperature and humidity, so "31,60" fills two chips. A light reading of
  // 1024 is shown as 100.
  const sns = { temphumid: [{ v: '31,60' }], mot: [{ v: '1' }], lux: [{ v: '1024' }] };
  await platform.post('report', { device: hub, payload: { sns } });
  await expect(sensor('Temperature')).toHaveText(/31\s*°C/);
  await expect(sensor('Humidity')).toContainText('60');
  await expect(sensor('Light')).toContainText('100');
  await expect(sensor('Motion').getByRole('img', { name: 'Detected' })).toBeVisible();
  await sensor('Motion').click();
  await expect(page.locator('ion-toast')).toContainText('Motion sensor stats is not supported');

  const names = shown(page).locator('ui-sensor-chip > span');
  await expect(names.first()).toHaveText('Power');
  const gas = (v: string) => ({ sns: { gas: [{ v }] } });
  await platform.post('report', { device: hub, payload: gas('900') });
  // The second device reports a low value after the first has reported a high one. The chip covers
  // the whole room, so the later harmless reading must not hide the alarm.
  await platform.post('report', { device: 'a4cf12000008', payload: gas('10') });
  // Detected gas moves its chip to the front, ahead of "Power", and the chip leaves that place
  // when the reading drops.
  await expect(names.first()).toHaveText('Gas');
  await expect(sensor('Gas').getByRole('img', { name: 'Detected' })).toBeVisible();
  for (const width of [360, 375, 390, 393, 430]) {
    await page.setViewportSize({ width, height: 844 });
    // Counts the chips that the right edge cuts, with more than 20 pixels on either side. At a
    // width of 360, such a chip starts before 340 and ends after 380. The callback runs in the
    // browser, so the width has to be passed in.
    const partlyVisible = await shown(page)
      .locator('ui-sensor-chip')
      .evaluateAll(
        (chips, edge) =>
          chips
            .map((chip) => chip.getBoundingClientRect())
            .filter(({ left, right }) => left < edge - 20 && right > edge + 20).length,
        width,
      );
    expect(partlyVisible, `one chip is partly visible at ${width} px`).toBe(1);
  }
  await platform.post('report', { device: hub, payload: gas('10') });
  await expect(names.first()).toHaveText('Power');

  // A report that contains one sensor must not clear the others.
  await platform.post('report', { device: hub, payload: { sns: { mot: [{ v: '0' }] } } });
  // Leaving and entering again shows that the temperature was also kept outside the open page.
  await shown(page).locator('ion-back-button').click();
  await enter(page, 'Kitchen');
  await expect(sensor('Temperature')).toHaveText(/31\s*°C/);

  // After a reload the application no longer knows the room.
  await page.reload();
  await enter(page, 'Living Room');
  await expect(shown(page).locator('ui-energy-card')).toContainText(/\d\.\d\d units/);
  await platform.post('report', { device: board, payload: { power: { power: 60.1 } } });
  await platform.post('report', { device: dimmer, payload: { power: { power: 40.2 } } });
  // The strip adds up the devices of the room: 60.1 and 40.2 make 100.3.
  await expect(shown(page).locator('.sensor-strip')).toContainText(' 100.3W');
  await sensor('Temperature').click();
  await expect(dialog(page)).toContainText('No Devices with Sensors');
});

/**
 * Positions and sizes in the browser can be fractions, so they are rounded before an exact
 * comparison.
 */
const measureSize = async (element: Locator) => {
  const { width, height } = (await element.boundingBox())!;
  return [width, height].map(Math.round);
};

test('without the cloud a room is switched over the LAN, even if it was never opened', async ({
  page,
  platform,
}) => {
  platform.expectLog(/Failed to load resource|WebSocket connection/);
  await openRoom(page, platform, 'Living Room', 'Fan');
  const { devices } = await platform.world();
  // Collects the outputs of the room before anything is switched. Devices without a switch add
  // nothing to the list.
  const relays = devices.flatMap(({ room, state }) =>
    room === 'living-room' ? (state.switch?.relays ?? []) : [],
  );
  await shown(page).locator('ion-back-button').click();
  await enter(page, 'Garden');
  await expect(tile(page, 'Garden Pump')).toBeVisible();
  await platform.post('power', { cloud: false, broker: false });
  // The reload discards what the running page knew, so the rooms below must come from stored data
  // and the LAN.
  await page.reload();
  await enter(page, 'Living Room');
  expect(await measureSize(switchButton(page, 'TV'))).toEqual([64, 64]);
  await switchButton(page, 'Fan').click();
  await expectState(page, 'Fan', true);
  await shown(page).locator('ion-back-button').click();
  // The fan was off when the relays were read, so the room's ring has to show one more than were
  // on then.
  const on = relays.filter(Boolean).length + 1;
  await expect(tile(page, 'Living Room').locator('.ring b')).toHaveText(String(on));

  // The test has not opened this room before, yet its switch has to work without the cloud.
  await enter(page, 'Bedroom');
  await switchButton(page, 'Reading Light').click();
  await expectState(page, 'Reading Light', true);
  await shown(page).locator('ion-back-button').click();

  await enter(page, 'Garden');
  const stopButton = tile(page, 'Garden Pump').getByRole('button', { name: 'OFF' });
  expect(await measureSize(stopButton)).toEqual([62, 62]);

  await platform.post('power', { cloud: true, broker: true });
  // Tells the application that the network has changed. The Refresh button shows that it has left
  // the offline state.
  await platform.post('phone', { network: true });
  await expect(shown(page).getByRole('button', { name: 'Refresh' })).toBeVisible();
});

test('a tap has its result within seconds on any connection, and has no late effects', async ({
  page,
  platform,
}) => {
  platform.expectLog(/ERR_/);
  await openRoom(page, platform, 'Living Room', 'Fan');
  const quickly = { timeout: 5000 };
  // Looks only at the displayed state, not at whether the command is still pending, because the
  // time until the user sees a result is what counts here.
  const isOn = (name: string, on: boolean) =>
    expect(switchButton(page, name)).toHaveAttribute('aria-pressed', String(on), quickly);
  const command = { path: 'deviceevents/switch' };

  // The cloud does not answer, so the command is sent over the LAN.
  await platform.post('fault', { ...command, hang: true });
  await switchButton(page, 'Fan').click();
  await isOn('Fan', true);
  // Only the answer is lost; the device has reported its state.
  await platform.post('fault', { ...command, lost: true });
  await switchButton(page, 'Ceiling Light').click();
  await expectState(page, 'Ceiling Light', false);
  // The fan took two, one that hung in the cloud and one over the LAN. The ceiling light took one,
  // since its report made a repetition needless.
  expect(await commands(platform)).toHaveLength(3);

  // The phone leaves its home although the user prefers the LAN.
  await page.evaluate(() => localStorage.setItem('offline_mode_ovr', '1'));
  // The preferred LAN now hangs for the board, so the fan's command has to arrive through the
  // cloud.
  await platform.post('power', { devices: { [board]: { lan: 'hang' } } });
  await switchButton(page, 'Fan').click();
  await isOn('Fan', false);
  // Ceiling Light and Fan are off by now, and TV is untouched.
  expect(await relaysOf(platform, board)).toEqual([0, 0, 1]);
  // Away from home, a command that hangs is sent again over the cloud.
  await platform.post('fault', { ...command, hang: true });
  await switchButton(page, 'TV').click();
  // Allows more time than the other taps, because both the LAN and the first cloud request hang
  // before the repetition succeeds.
  await expect(switchButton(page, 'TV')).toHaveAttribute('aria-pressed', 'false', {
    timeout: 10_000,
  });
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
  // Checked at the end so that a repeated or delayed command that turned an output on again would
  // show.
  expect(await relaysOf(platform, board)).toEqual([0, 0, 0]);
});

test('a room that opens for the first time shows the known devices at once', async ({
  page,
  platform,
}) => {
  // The request for the room's own list never gets an answer, so the tiles must come from data
  // that the application already has.
  await platform.post('fault', { path: 'userdevices/byroom', hang: true });
  await openRoom(page, platform, 'Living Room', 'Fan');
  await switchButton(page, 'Fan').click();
  await expectState(page, 'Fan', true);
});

test('a room shows the changes of other phones, and closes when it is deleted', async ({
  page,
  platform,
}) => {
  const wake = () => platform.post('phone', { resume: true });
  const ask = (path: string, body: object) => platform.ask('ravi', path, body);
  await openRoom(page, platform, 'Living Room', 'Fan');
  // The number after the device is its output: 2 is the fan, and 3 is the TV, which is hidden
  // rather than deleted.
  await ask('userdevices/switch', { id: `${board}-2`, name: 'Breeze' });
  await ask('userdevices/switch', { id: `${board}-3`, show_in_app: false });
  // The changes were made on another account, and resuming the phone makes the open room load
  // them.
  await wake();
  await expect(tile(page, 'Breeze')).toBeVisible();
  await expect(tile(page, 'TV')).toHaveCount(0);
  platform.expectLog(/404/);
  await ask('rooms/myroom/delete', { room: 'living-room' });
  await wake();
  // The page must leave the deleted room by itself and explain this in a toast, not in a dialog
  // that needs an answer.
  await expect(page).toHaveURL(/app\/rooms$/);
  await expect(page.locator('ion-toast')).toContainText('This room is no longer in the home.');
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
});

test('a deleted device disappears from the open room, and its colour dialog closes', async ({
  page,
  platform,
}) => {
  await openRoom(page, platform, 'Bedroom', 'Bedside Light');
  // Tapping this light opens the colour dialog, which must be open when its device disappears.
  await switchButton(page, 'Bedside Light').click();
  const picker = page.locator('ion-modal');
  await expect(picker.locator('ion-segment')).toBeVisible();
  // The phone is not resumed here, so the open room has to learn of the deletion without that.
  await platform.ask('ravi', 'userdevices/userdevice/delete', { id: 'ud-a4cf12000004' });
  await expect(page.locator('ion-toast')).toContainText('This device is no longer in the home.');
  await expect(picker).toHaveCount(0);
  // Seeing another device first proves that the room is still displayed. Otherwise the missing
  // tile could just mean an empty page.
  await expect(tile(page, 'Bedroom Fan')).toBeVisible();
  await expect(tile(page, 'Bedside Light')).toHaveCount(0);
});

test('away from home, tapping a deleted device says that it was deleted', async ({
  page,
  platform,
}) => {
  const { devices } = await platform.world();
  // Closes the LAN for every device of the home, while the cloud and the broker stay available.
  const offLan = Object.fromEntries(devices.map(({ wd_id }) => [wd_id, { lan: false }]));
  await platform.post('power', { devices: offLan });
  platform.expectLog(/ERR_/);
  await openRoom(page, platform, 'Bedroom', 'Bedside Light');
  for (const [name, id] of [
    ['Bedside Light', 'a4cf12000004'],
    ['Bedroom Fan', 'a4cf12000003'],
  ] as const) {
    await platform.ask('ravi', 'userdevices/userdevice/delete', { id: `ud-${id}` });
    // The tap follows the deletion directly. Whether the application learns of it from the command
    // or beforehand, the user must read the same message.
    await switchButton(page, name).click();
    await expect(toast(page, 'This device is no longer in the home.')).toBeVisible();
    await expect(tile(page, name)).toHaveCount(0);
    // The message is the same in both rounds, so the first toast has to be gone before the second
    // round can prove anything.
    await expect(page.locator('ion-toast')).toHaveCount(0, { timeout: 8000 });
  }
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
});

test('a room opens its cameras and shows whether its doors are open', async ({
  page,
  platform,
}) => {
  await openRoom(page, platform, 'Garden', 'Garden Pump');
  await switchButton(page, 'Garden Camera').click();
  // The camera opens outside the page, so the test looks for the call to the phone. The exact list
  // also rules out a second one.
  await expect
    .poll(async () => (await platform.sent('phone', 'live-view')).map(({ devId }) => devId))
    .toEqual(['camera-garden']);

  await shown(page).locator('ion-back-button').click();
  await enter(page, 'Kitchen');
  await expect(tile(page, 'Kitchen Door')).toContainText('Door closed');
  // A door value of "0" means open, and "1" means closed.
  await platform.post('report', { device: doorSensor, payload: { sns: { door: [{ v: '0' }] } } });
  await expect(tile(page, 'Kitchen Door')).toContainText('Door open');

  // It was closed while the phone slept, and reports nothing until it moves again.
  await platform.post('power', { devices: { [doorSensor]: { broker: false } } });
  const body = { data: { lastSeenValue: '1' } };
  // Prepared before the phone resumes, because resuming is what makes the application ask for the
  // last known value. With the sensor cut off, that answer is what can change "open" to "closed".
  await platform.post('fault', { path: 'sensors/lastseen', status: 200, body });
  await platform.post('phone', { resume: true });
  await expect(tile(page, 'Kitchen Door')).toContainText('Door closed');
});
