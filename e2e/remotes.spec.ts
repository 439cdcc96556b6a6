/*
 * Drives the remotes of infrared appliances in the browser and checks what reaches a simulated
 * home. A key press leaves the page as an `ircustom` request to the cloud or as a `/custom/ir`
 * request to a device on the LAN, and the tests then read the appliance's state or the request log
 * through `platform`. A click returns before its command has arrived, so checks that wait for a
 * command are polled. Tests that cause failures first announce the expected log messages with
 * `expectLog`, and then cut connections or inject faults.
 */
import type { Page } from '@playwright/test';
import { answerDialog, dialog, expect, shown, tabButton, test, tile, title, toast } from './app.ts';
import type { Platform } from './app.ts';
import { setTopBox, openGuide } from './guide.ts';

const blaster = 'a4cf12000009';
/**
 * The exact match also respects case, so that "Volume Up" and "VOLUME UP" are different keys, and
 * the digit "1" does not match a longer name that contains it.
 */
const key = (page: Page, name: string) => shown(page).getByRole('button', { name, exact: true });

/** Opens an appliance's remote from the Remotes tab. */
async function openRemote(page: Page, platform: Platform, name: string) {
  await platform.signIn(page);
  await tabButton(page, 'Remotes').click();
  await tile(page, name).getByRole('button').click();
  // Waiting for the title keeps the caller from pressing a key on the page that is being left.
  await expect(title(page)).toHaveText(name);
}

/**
 * The television starts at volume 10, so one press is expected to give 11.
 */
const volume = async (platform: Platform) => (await platform.applianceState('codeset-tv')).volume;

test('a television reacts to the keys of its remote', async ({ page, platform }) => {
  // Opened from the switch that powers it.
  await platform.signIn(page);
  await tabButton(page, 'Devices').click();
  // Names match by substring here. The comma ties the match to the room's own button and excludes
  // names such as "Living Room TV".
  await shown(page).getByRole('button', { name: 'Living Room,' }).click();
  await tile(page, 'TV').getByRole('button', { name: 'Remote' }).click();
  await expect(title(page)).toHaveText('Living Room TV');
  await key(page, 'Volume Up').click();
  await expect.poll(() => volume(platform)).toBe(11);
  await key(page, 'Number Pad').click();
  for (const digit of '107') await key(page, digit).click();
  await expect.poll(async () => (await platform.applianceState('codeset-tv')).channel).toBe(107);
  // By now the channel has arrived, so all earlier presses have been carried out. None of them may
  // have used the LAN while the cloud works.
  expect(await platform.sent('device', '/custom/ir')).toEqual([]);
});

test('a held key repeats until the touch ends in any way', async ({ page, platform }) => {
  // Counts over the whole test, not per round. The comparison with the volume below depends on
  // that.
  const sent = async () => (await platform.sent('cloud', 'ircustom')).length;
  await openRemote(page, platform, 'Living Room TV');
  // `hover` waits until the element has stopped moving.
  await key(page, 'Volume Up').hover();
  const { x, y, width, height } = (await key(page, 'Volume Up').boundingBox())!;
  const finger = [{ x: x + width / 2, y: y + height / 2 }];
  // Playwright's own touchscreen can tap but not hold, so the touch is sent through the DevTools
  // protocol, which ties this test to Chromium.
  const screen = await page.context().newCDPSession(page);
  // The protocol wants an empty list of touch points for an end or a cancel, and the finger's
  // position for a start.
  const touch = (type: 'touchStart' | 'touchEnd' | 'touchCancel') =>
    screen.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: type === 'touchStart' ? finger : [],
    });

  const endings = [
    () => touch('touchEnd'),
    // For example by an incoming call.
    () => touch('touchCancel'),
    () => platform.post('phone', { pause: true }),
  ];
  for (const end of endings) {
    // More than `before + 1` means at least two new requests, that is the press and one repeat.
    // With 3 requests before, the poll waits for 5.
    const before = await sent();
    await touch('touchStart');
    await expect.poll(sent).toBeGreaterThan(before + 1);
    await end();
    // The last request may still be pending.
    await page.waitForTimeout(400);
    // Once pending requests have settled, the count must stay the same for 1.5 seconds, or the key
    // is still repeating.
    const total = await sent();
    await page.waitForTimeout(1500);
    expect(await sent()).toBe(total);
    // Each request raises the volume by one, and both numbers add up over the rounds. If the
    // rounds send 2, 3 and 2 requests, the volume ends at 17.
    expect(await volume(platform)).toBe(10 + total);
  }
  // The last ending paused the phone with the finger still down, so it is lifted before the next
  // touch starts.
  await touch('touchEnd');

  // Lifting the finger must not close the error.
  platform.expectLog(/424|ERR_/);
  await touch('touchStart');
  // The connections are cut while the key is held, so that the failure meets a repeating key and
  // the error appears under the finger.
  await platform.post('power', { devices: { [blaster]: { broker: false, lan: false } } });
  await expect(page.locator('ion-alert')).toContainText('Unable to Communicate');
  await touch('touchEnd');
  // Gives a wrongly triggered dismissal time to happen. `answerDialog` then needs the dialog to be
  // there.
  await page.waitForTimeout(400);
  await answerDialog(page, 'Okay');
});

test('an air conditioner’s remote shows its actual state', async ({ page, platform }) => {
  const panel = shown(page).locator('remotes-air-conditioner section');
  // Takes the expected values from the appliance instead of fixed numbers, so it fits after any
  // key. "FAN_LOW" must appear as "LOW", and the class is compared as a whole, so an empty string
  // means that no class is set.
  const expectActualState = async () => {
    const { temp_set, mode_set, fan_set, power_set } = await platform.applianceState('codeset-ac');
    await expect(panel).toContainText(new RegExp(`${String(temp_set)}\\s*°C`));
    await expect(panel).toContainText(String(mode_set));
    await expect(panel).toContainText(String(fan_set).slice('FAN_'.length));
    await expect(panel).toHaveClass(power_set === 'ON' ? 'lit' : '');
  };
  await openRemote(page, platform, 'Living Room AC');
  // Its state is unknown until this phone sends a command.
  await expect(panel).toContainText(/19\s*°C/);
  await expect(panel).toHaveClass('');
  // "Power On" comes last because it needs the unit to be off first. By then "Mode" has selected
  // HEAT, which the panel must keep showing while off.
  for (const name of ['Warmer', 'Mode', 'Fan Speed', 'Power On']) {
    if (name === 'Power On') {
      // It shows the state in which the unit comes back, whatever the code for "off" contains.
      await key(page, 'Power Off').click();
      await expect(panel).toHaveClass('');
      await expect(panel).toContainText('HEAT');
    }
    // Counted after "Power Off", so that each key in the list has to account for exactly one
    // request. Waiting for it also keeps the state from being read before the command arrives.
    const before = (await platform.sent('cloud', 'ircustom')).length;
    await key(page, name).click();
    await expect
      .poll(async () => (await platform.sent('cloud', 'ircustom')).length)
      .toBe(before + 1);
    await expectActualState();
  }
  // The values are temperature and humidity. The pair "0,0" must be passed over in favour of
  // "27.5,55", which gives 27.5°C.
  await platform.post('report', {
    device: blaster,
    payload: { sns: { temphumid: [{ v: '0,0' }, { v: '27.5,55' }] } },
  });
  await expect(panel).toContainText('27.5°C');

  platform.expectLog(/ERR_/);
  await platform.post('power', { devices: { [blaster]: { broker: false, lan: false } } });
  await key(page, 'Warmer').click();
  await expect(dialog(page)).toContainText('Unable to Communicate');
  // The failed "Warmer" did not change the unit, so the panel must not keep a temperature that was
  // never sent.
  await expectActualState();
});

test('the remote of an air conditioner shows what other screens sent, and forgets it with its codes', async ({
  page,
  platform,
}) => {
  const panel = shown(page).locator('remotes-air-conditioner section');
  await openRemote(page, platform, 'Living Room AC');
  await key(page, 'Power On').click();
  await expect(panel).toHaveClass('lit');
  await key(page, 'Warmer').click();
  await expect(panel).toContainText(/20\s*°C/);

  // A second remote with a key for the same unit changes its power without using the unit's own
  // remote.
  const buttons = [{ irapp: 'ac', keys: [{ name: 'POWER OFF' }] }];
  const body = { home_id: 'lake-house', name: '', buttons };
  await platform.ask('ravi', 'ir_appliances/customirremote/new', body);
  await shown(page).locator('ion-back-button').click();
  await tile(page, 'Custom Remote').getByRole('button').click();
  await key(page, 'Power Off').click();
  await expect
    .poll(async () => (await platform.applianceState('codeset-ac')).power_set)
    .toBe('OFF');
  await shown(page).locator('ion-back-button').click();
  await tile(page, 'Living Room AC').getByRole('button').click();
  // "Warmer" raised 19 to 20, and turning the unit off elsewhere must clear the highlight but not
  // the temperature.
  await expect(panel).toContainText(/20\s*°C/);
  await expect(panel).toHaveClass('');

  // Lights the panel again, so that its going dark below can come only from the new codes and not
  // from the earlier "off".
  await key(page, 'Power On').click();
  await expect(panel).toHaveClass('lit');
  const newModel = { id: 'ac', remote_codeset: 'codeset-ac-limits' };
  await platform.ask('ravi', 'ir_appliances/myapps', newModel);
  await platform.post('phone', { resume: true });
  await expect(panel).toHaveClass('');
});

for (const codeset of ['codeset-ac', 'codeset-ac-limits'])
  test(`an air conditioner that heats comes back heating: ${codeset}`, async ({
    page,
    platform,
  }) => {
    const unit = () => platform.applianceState(codeset);
    // The codes are assigned before signing in, so the application starts with them.
    await platform.ask('ravi', 'ir_appliances/myapps', { id: 'ac', remote_codeset: codeset });
    const keys = [{ name: 'POWER OFF' }, { name: 'POWER ON' }];
    const body = { home_id: 'lake-house', name: '', buttons: [{ irapp: 'ac', keys }] };
    await platform.ask('ravi', 'ir_appliances/customirremote/new', body);
    await openRemote(page, platform, 'Living Room AC');
    const panel = shown(page).locator('remotes-air-conditioner section');
    await key(page, 'Mode').click();
    await expect(panel).toContainText('HEAT');
    await key(page, 'Warmer').click();
    // One pattern serves both sets of codes and accepts 21 or 25 degrees.
    await expect(panel).toContainText(/2[15]\s*°C/);
    await key(page, 'Fan Speed').click();
    const heating = { power_set: 'ON', mode_set: 'HEAT', fan_set: 'FAN_LOW' };
    await expect.poll(unit).toMatchObject(heating);
    // Read after the fan speed has arrived, which was the last key pressed, so this is the
    // temperature that must survive "off" and "on".
    const { temp_set } = await unit();

    await shown(page).locator('ion-back-button').click();
    await tile(page, 'Custom Remote').getByRole('button').click();
    await key(page, 'Power Off').click();
    await expect.poll(unit).toMatchObject({ power_set: 'OFF' });
    await key(page, 'Power On').click();
    await expect.poll(unit).toMatchObject({ ...heating, temp_set });

    // After "off" something else may have turned it on, so that "Warmer" must not send "off" again.
    await key(page, 'Power Off').click();
    await expect.poll(unit).toMatchObject({ power_set: 'OFF' });
    await shown(page).locator('ion-back-button').click();
    await tile(page, 'Living Room AC').getByRole('button').click();
    await key(page, 'Warmer').click();
    await expect.poll(unit).toMatchObject({
      power_set: 'ON',
      mode_set: 'HEAT',
      temp_set: Number(temp_set) + 1,
    });
  });

test('each key press uses the available transport, and a lost one is not carried out late', async ({
  page,
  platform,
}) => {
  const lanRequests = () => platform.sent('device', '/custom/ir');
  const countCloudRequests = async () => (await platform.sent('cloud', 'ircustom')).length;
  await openRemote(page, platform, 'Living Room TV');
  await key(page, 'All Buttons').click();
  await key(page, 'VOLUME UP').click();
  await expect.poll(() => volume(platform)).toBe(11);

  // The cloud considers the blaster offline before the broker reports it.
  platform.expectLog(/424|ERR_/);
  // The first press went over the cloud. This one is refused there and must reach the television
  // over the LAN, as the single LAN request shows.
  await platform.post('fault', { path: 'deviceevents/ircustom', status: 424 });
  await key(page, 'VOLUME UP').click();
  await expect.poll(() => volume(platform)).toBe(12);
  expect(await lanRequests()).toHaveLength(1);

  await platform.post('fault', { path: 'deviceevents/ircustom', hang: true });
  await key(page, 'POWER').click();
  await expect(toast(page, 'No answer came')).toBeVisible({ timeout: 12_000 });
  // Taken after the toast, so the lost press is already counted. The next press may add just one
  // request, and the LAN count staying at 1 shows that the lost one was not sent again there.
  const before = await countCloudRequests();
  await key(page, 'POWER').click();
  await expect.poll(async () => (await platform.applianceState('codeset-tv')).on).toBe(false);
  expect(await countCloudRequests()).toBe(before + 1);
  expect(await lanRequests()).toHaveLength(1);
});

test('the guide’s keys and channels work over the LAN without the cloud', async ({
  page,
  platform,
}) => {
  await openGuide(page, platform);
  await key(page, 'Remote').click();
  await key(page, 'Channel Up').click();
  await expect.poll(async () => (await setTopBox(platform)).channel).toBe(2);
  platform.expectLog(/ERR_|WebSocket|broker/);
  // The blaster keeps its LAN connection, which is the only way left for the channel to go from 2
  // to 3.
  await platform.post('power', { cloud: false, broker: false });
  await page.getByRole('button', { name: 'Go to Offline Mode' }).click();
  await tabButton(page, 'Remotes').click();
  await key(page, 'Remote').click();
  await key(page, 'Channel Up').click();
  await expect.poll(async () => (await setTopBox(platform)).channel).toBe(3);
  await key(page, 'Number Pad').click();
  for (const digit of '105') await key(page, digit).click();
  await key(page, 'Go').click();
  await expect.poll(async () => (await setTopBox(platform)).channel).toBe(105);
});

test('names that two phones give to a remote’s lights are merged', async ({ page, platform }) => {
  const change = (body: object) =>
    platform.ask('asha', 'ir_appliances/myapps', { id: 'tv', ...body });
  // Done before the remote opens, because these codes contain the light keys that the test
  // renames.
  await change({ type: 'Home Automation', remote_codeset: 'codeset-anchor-home-automation-2' });
  await openRemote(page, platform, 'Living Room TV');
  await key(page, 'Edit').click();
  await key(page, 'LIGHT 1').click();
  await dialog(page).getByPlaceholder('Enter Name').fill('Desk');
  // The other phone saves its name while this dialog is open, so this phone submits from an
  // outdated copy. Sending that copy unmerged would erase "Porch".
  await change({ meta: { aliases: { 'LIGHT 2': 'Porch' } } });
  await answerDialog(page, 'Submit');
  await expect(key(page, 'Porch')).toBeVisible();
  const names = async () =>
    (await platform.world()).ir_appliances.find(({ _id }) => _id === 'tv')?.meta.aliases;
  await expect.poll(names).toEqual({ 'LIGHT 1': 'Desk', 'LIGHT 2': 'Porch' });
});
