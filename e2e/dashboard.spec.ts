import type { Page } from '@playwright/test';
import {
  answerDialog,
  dialog,
  expect,
  findCloud,
  holdAnswer,
  shown,
  tabButton,
  test,
  toast,
} from './app.ts';
import type { Platform } from './app.ts';

const board = 'a4cf12000001';
const sensorHub = 'a4cf12000007';
const blaster = 'a4cf12000009';
const studyLamp = 'a4cf1200000b';
const pump = 'a4cf1200000a';

const button = (page: Page, name: string | RegExp) => shown(page).getByRole('button', { name });
const shortcut = (page: Page, name: string) => button(page, new RegExp(`^${name}`));
const expectState = (page: Page, name: string, on: boolean) =>
  expect(shortcut(page, name)).toHaveAttribute('aria-pressed', String(on));
const box = (page: Page, name: RegExp) => shown(page).getByRole('checkbox', { name });

/** Unreachable, on and off. */
const expectCounts = async (page: Page, ...expected: number[]) => {
  await expect(page.locator('home-counters b')).toHaveText(expected.map(String));
};
const relays = (platform: Platform, ...state: number[]) =>
  platform.post('report', { device: board, payload: { relays: state } });

test('changes by others appear at once, also after connection losses', async ({
  page,
  platform,
}) => {
  await platform.signIn(page);
  await expectCounts(page, 2, 4, 7);
  await expectState(page, 'Ceiling Light', true);

  await button(page, 'Lake House').click();
  await expect(dialog(page)).toContainText('Select a Home to Enter');
  await relays(platform, 0, 0, 1);
  await expectCounts(page, 2, 3, 8);
  await answerDialog(page, 'Cancel');
  await expectState(page, 'Ceiling Light', false);

  platform.expectLog(/WebSocket|broker/);
  await platform.post('power', { broker: false });
  await relays(platform, 1, 1, 1);
  await platform.post('power', { broker: true });
  await expectState(page, 'Ceiling Light', true);
  await expectCounts(page, 2, 5, 6);

  await platform.post('power', { broker: false });
  await relays(platform, 0, 0, 0);
  await platform.post('power', { broker: true });
  const body = [{ _id: 0, avg_energy: 77 * 3_600_000 }];
  await platform.post('fault', { path: 'userdevices/new_energy_data', status: 200, body });
  const wokeAt = Date.now();
  await platform.post('phone', { resume: true });
  await expectState(page, 'Ceiling Light', false);
  expect(Date.now() - wokeAt).toBeLessThan(1000);
  await expectCounts(page, 2, 2, 9);
  await expect(page.locator('ui-energy-card')).toContainText('77.00 units');

  await platform.post('report', { device: sensorHub, payload: { sns: { lux: [{ v: '5' }] } } });
  await expect(button(page, /Light Kitchen/)).toHaveText(/^\s*0\s/);

  await button(page, /Turned On/).click();
  await expect(shown(page).locator('ion-item')).toHaveText([/Floor Lamp/, /Bedside Light/]);
  await button(page, 'Close').click();

  const setConnections = (broker: boolean, lan: boolean) =>
    platform.post('power', { devices: { [board]: { broker, lan } } });
  await setConnections(false, true);
  await expectCounts(page, 5, 2, 6);
  // It still answers on the LAN until it is unplugged.
  await shortcut(page, 'Ceiling Light').click();
  await expectCounts(page, 2, 3, 8);
  await setConnections(true, true);
  platform.expectLog(/ERR_CONNECTION/);
  await setConnections(false, false);
  await expectCounts(page, 5, 2, 6);
});

test('words in small tiles are not broken on narrow phones or in large text', async ({
  page,
  platform,
}) => {
  await page.setViewportSize({ width: 360, height: 740 });
  await platform.signIn(page);
  const labels = page.locator('home-sensors .name, home-counters span');
  await expect(labels.filter({ hasText: 'Temperature' })).toBeVisible();
  const findBrokenLabels = () =>
    labels.evaluateAll((all) =>
      all
        .filter((word) => {
          const text = document.createRange();
          text.selectNodeContents(word);
          return text.getClientRects().length > word.textContent.trim().split(' ').length;
        })
        .map((word) => word.textContent),
    );
  expect(await findBrokenLabels()).toEqual([]);
  await page.addStyleTag({
    content: `:root:root {
      --type-body: 400 21px/1.4 var(--font);
      --type-label: 600 20px/1.3 var(--font);
      --type-small: 400 17px/1.4 var(--font);
    }`,
  });
  expect(await findBrokenLabels()).toEqual([]);
});

test('a shortcut sends exactly one command, over the cloud or the LAN', async ({
  page,
  platform,
}) => {
  await platform.signIn(page);
  await expectState(page, 'Ceiling Light', true);
  await shortcut(page, 'Ceiling Light').dblclick();
  await expectState(page, 'Ceiling Light', false);
  await expectCounts(page, 2, 3, 8);
  const commands = await platform.sent('cloud', 'deviceevents/switch');
  expect(commands).toMatchObject([{ body: { device: board, switch_no: '1', switch_state: 0 } }]);

  await button(page, 'Add Switch Shortcuts').click();
  await box(page, /Study Lamp/).click();
  await expect(box(page, /Study Lamp/)).toBeChecked();
  await button(page, 'Close').click();
  await expectState(page, 'Study Lamp', false);
  await shortcut(page, 'Study Lamp').click();
  await expectState(page, 'Study Lamp', true);
  const lan = await platform.sent('device', '/api/switch');
  expect(lan.map(({ device, method, status, body }) => [device, method, status, body])).toEqual([
    [studyLamp, 'GET', 200, undefined],
    [studyLamp, 'POST', 200, 'key=1&value=1'],
  ]);
  expect(await platform.sent('cloud', 'deviceevents/switch')).toHaveLength(1);
  await expectCounts(page, 1, 4, 8);
});

test('a lamp that is on at the start is turned off by one tap, even without the broker', async ({
  page,
  platform,
}) => {
  await platform.signIn(page);
  await expectCounts(page, 2, 4, 7);
  platform.expectLog(/WebSocket|broker/);
  await platform.post('power', { broker: false });
  await page.reload();
  const counters = page.locator('home-counters');
  await expectState(page, 'Ceiling Light', true);
  await expect(counters, 'no device has reported yet').toHaveClass(/renewing/);
  await shortcut(page, 'Ceiling Light').click();
  await expectState(page, 'Ceiling Light', false);
  expect((await platform.device(board)).state.switch?.relays).toEqual([0, 0, 1]);

  await page.reload();
  await expect(counters).toHaveClass(/renewing/);
  // Devices report over the LAN; one is unreachable.
  await expect(counters).not.toHaveClass(/renewing/);
  await expectCounts(page, 3, 3, 7);
});

test('away from home without the broker, the cloud tells what others have switched', async ({
  page,
  platform,
}) => {
  await platform.signIn(page);
  const { devices } = await platform.world();
  const away = Object.fromEntries(devices.map(({ wd_id }) => [wd_id, { lan: false }]));
  platform.expectLog(/WebSocket|broker|ERR_/);
  await platform.post('power', { devices: away });
  await page.routeWebSocket(/mqtt/, (socket) => void socket.close());
  await page.reload();
  const counters = page.locator('home-counters');
  await expect(counters).not.toHaveClass(/renewing/, { timeout: 10_000 });
  await expectCounts(page, 2, 4, 7);
  await relays(platform, 0, 0, 1);
  await platform.post('phone', { resume: true });
  await expectState(page, 'Ceiling Light', false);
  await expectCounts(page, 2, 3, 8);
});

test('old sensor values are dimmed until new ones arrive', async ({ page, platform }) => {
  await platform.signIn(page);
  const light = button(page, /Light Kitchen/);
  await expect(light).toHaveText(/^\s*50\s/);
  await expect(light).not.toHaveClass(/renewing/);
  platform.expectLog(/WebSocket|broker/);
  await platform.post('power', { broker: false });
  await page.reload();
  await expect(light).toHaveText(/^\s*50\s/);
  await expect(light).toHaveClass(/renewing/);
  await platform.post('report', { device: sensorHub, payload: { sns: { lux: [{ v: '5' }] } } });
  await platform.post('power', { broker: true });
  await expect(light).toHaveText(/^\s*0\s/);
  await expect(light).not.toHaveClass(/renewing/);
});

test('what a silent sensor last measured no longer passes for current, except a gas alarm', async ({
  page,
  platform,
}) => {
  const setOnline = (broker: boolean) =>
    platform.post('power', { devices: { [sensorHub]: { broker } } });
  const stateOf = (name: string) =>
    button(page, new RegExp(`${name} Kitchen`)).locator('ui-sensor-value [role=img]');
  const expectStates = async (gas: string, motion: string) => {
    await expect(stateOf('Gas')).toHaveAccessibleName(gas);
    await expect(stateOf('Motion')).toHaveAccessibleName(motion);
  };
  await platform.signIn(page);
  await expectStates('Not detected', 'Not detected');
  await setOnline(false);
  await expectStates('Unreachable', 'Unreachable');
  await expect(button(page, /Light Kitchen/)).toHaveClass(/renewing/);
  await page.reload();
  await expectStates('Unreachable', 'Unreachable');

  await setOnline(true);
  await expectStates('Not detected', 'Not detected');
  const gas = (v: string) => ({ device: sensorHub, payload: { sns: { gas: [{ v }] } } });
  await platform.post('report', gas('900'));
  await expectStates('Detected', 'Not detected');
  await setOnline(false);
  await expectStates('Detected', 'Unreachable');
  await page.reload();
  await expectStates('Detected', 'Unreachable');
  await tabButton(page, 'Devices').click();
  await button(page, /^Kitchen,/).click();
  const chip = (name: string) => button(page, name).locator('ui-sensor-value [role=img]');
  await expect(chip('Gas')).toHaveAccessibleName('Detected');
  await expect(chip('Motion')).toHaveAccessibleName('Unreachable');
  await setOnline(true);
  await platform.post('report', gas('10'));
  await expect(chip('Gas')).toHaveAccessibleName('Not detected');
});

test('a late answer from the cloud does not overwrite a newer report', async ({
  page,
  platform,
}) => {
  await platform.signIn(page);
  await expectState(page, 'Ceiling Light', true);
  await platform.post('fault', { path: 'deviceevents/switch', delayMs: 700 });
  const answer = page.waitForResponse(/deviceevents\/switch/);
  await shortcut(page, 'Ceiling Light').click();
  await expectState(page, 'Ceiling Light', false);
  await relays(platform, 1, 0, 1);
  await expectState(page, 'Ceiling Light', true);
  await answer;
  await page.getByRole('tab', { name: 'Devices' }).click();
  const room = shown(page).getByRole('group', { name: 'Living Room', exact: true });
  await expect(room.locator('.ring b')).toHaveText('3');
  await page.getByRole('tab', { name: 'Home' }).click();
  await expectState(page, 'Ceiling Light', true);
  await expectCounts(page, 2, 4, 7);
});

test('a running pump can be stopped before it has reported to this phone', async ({
  page,
  platform,
}) => {
  await platform.post('report', { device: pump, payload: { relays: [1] } });
  await platform.signIn(page);
  await button(page, 'Add Switch Shortcuts').click();
  await box(page, /Garden Pump/).click();
  await expect(box(page, /Garden Pump/)).toBeChecked();
  await button(page, 'Close').click();
  await expectState(page, 'Garden Pump', true);
  await shortcut(page, 'Garden Pump').click();
  await expectState(page, 'Garden Pump', false);
  const commands = await platform.sent('cloud', 'deviceevents/switch');
  expect(commands).toMatchObject([{ body: { device: pump, switch_state: 0 } }]);
});

test('a remote’s key reaches its blaster over the cloud or the LAN', async ({ page, platform }) => {
  await platform.signIn(page);
  await expectCounts(page, 2, 4, 7);
  const key = shortcut(page, 'POWER');
  await key.click();
  await expect.poll(() => platform.sent('cloud', 'ircustom')).toHaveLength(1);
  const [sent] = await platform.sent('cloud', 'ircustom');
  expect(sent).toMatchObject({ status: 200, body: { device: blaster, ir_app: 'tv', protocol: 2 } });

  await platform.post('power', { devices: { [blaster]: { broker: false } } });
  await key.click();
  await expect.poll(() => platform.sent('device', '/custom/ir')).toHaveLength(1);
  expect(await platform.sent('device', '/custom/ir')).toMatchObject([{ status: 200 }]);

  platform.expectLog(/Failed to load resource/);
  // A device that answered a moment ago gets a short timeout.
  await platform.post('power', { devices: { [blaster]: { lan: 'hang' } } });
  await key.click();
  await expect(dialog(page)).toContainText('We cannot communicate with the device');
  expect(await platform.sent('cloud', 'ircustom')).toHaveLength(1);
});

test('a key waits for its codes, loads them again after a failure, and skips an unreachable blaster', async ({
  page,
  platform,
}) => {
  const sent = () => platform.sent('cloud', 'ircustom');
  platform.expectLog(/500|Failed to load resource/);
  await platform.post('fault', { path: 'codesets', status: 500 });
  await platform.signIn(page);
  await expectCounts(page, 2, 4, 7);
  await platform.post('fault', { path: 'codesets', delayMs: 1500 });
  const key = shortcut(page, 'POWER');
  await key.click();
  await expect.poll(async () => (await sent()).length).toBe(1);
  await expect(key).toHaveAttribute('aria-busy', 'false');

  await platform.post('power', { devices: { [blaster]: { broker: false, lan: 'hang' } } });
  await key.click();
  await expect(dialog(page)).toContainText('We cannot communicate with the device', {
    timeout: 7000,
  });
  expect(await sent()).toHaveLength(1);
});

test('changing the home loads its devices and connection, or keeps the old home if that fails', async ({
  page,
  platform,
}) => {
  const enter = async (from: string, to: string) => {
    await button(page, new RegExp(from)).click();
    await dialog(page).getByRole('radio', { name: to }).click();
    await answerDialog(page, 'Enter Home');
  };
  const connected = async () =>
    (await platform.sent('broker'))
      .filter(({ did }) => did === 'connect')
      .map(({ username, authorized }) => [username, authorized]);

  await platform.signIn(page, 'ravi');
  await expectCounts(page, 0, 0, 3);
  await enter('Hill Cottage', 'Lake House');
  await expectCounts(page, 2, 4, 7);
  await page.getByRole('tab', { name: 'Devices' }).click();
  await button(page, 'Living Room,').click();
  await expect(shown(page).locator('ion-title')).toHaveText('Living Room');
  await page.getByRole('tab', { name: 'Home' }).click();

  // The token does not include the workshop yet, so entering it needs another sign-in.
  platform.expectLog(/500/);
  await platform.post('fault', { path: 'user/authenticate', status: 500 });
  await enter('Lake House', 'Workshop');
  await expect(dialog(page)).toContainText('The home could not be entered');
  await answerDialog(page, 'Okay');
  await expectCounts(page, 2, 4, 7);
  await enter('Lake House', 'Workshop');
  await expectCounts(page, 0, 0, 1);
  await expect(button(page, /Workshop/)).toBeVisible();
  expect(await connected()).toEqual([
    ['hill-cottage', true],
    ['lake-house', true],
    ['workshop', true],
  ]);
  // The room of the previous home must not stay open.
  await page.getByRole('tab', { name: 'Devices' }).click();
  await expect(shown(page).locator('ion-title')).toHaveText('Devices');
});

test('a failed request does not affect the other blocks', async ({ page, platform }) => {
  platform.expectLog(/500/);
  await platform.post('fault', { path: 'userdevices/mydevices', status: 500 });
  await platform.post('fault', { path: 'homes/myhomes', status: 500 });
  await platform.post('fault', { path: 'userdevices/new_energy_data', status: 500 });
  await platform.signIn(page);
  await expect(shortcut(page, '2 Movie Night')).toBeVisible();
  await expect(button(page, 'Reel One')).toBeVisible();
  await expect(button(page, 'Notifications, 4')).toBeVisible();
  await button(page, 'This could not be loaded').click();
  await expectCounts(page, 2, 4, 7);
  await expect(shown(page).getByText('No Data Available')).toBeVisible();

  await platform.post('fault', { path: 'usershortcuts', status: 500 });
  await page.reload();
  await expectCounts(page, 2, 4, 7);
  await expectState(page, 'Ceiling Light', true);
  await shortcut(page, 'POWER').click();
  await expect.poll(() => platform.sent('cloud', 'ircustom')).toHaveLength(1);
});

test('if a home’s shortcuts cannot be loaded, those of the previous home are not shown', async ({
  page,
  platform,
}) => {
  await platform.signIn(page, 'ravi');
  const enter = async (from: string, to: string) => {
    await button(page, new RegExp(from)).click();
    await dialog(page).getByRole('radio', { name: to }).click();
    await answerDialog(page, 'Enter Home');
  };
  await button(page, 'Add Switch Shortcuts').click();
  await box(page, /Hall Light/).click();
  await expect(box(page, /Hall Light/)).toBeChecked();
  await button(page, 'Close').click();
  await expect(shortcut(page, 'Hall Light')).toBeVisible();
  platform.expectLog(/500/);
  await platform.post('fault', { path: 'usershortcuts', method: 'GET', status: 500 });
  await enter('Hill Cottage', 'Lake House');
  await expectCounts(page, 2, 4, 7);
  await expect(shortcut(page, 'Hall Light')).toHaveCount(0);
  await button(page, 'This could not be loaded').click();
  await expect(button(page, 'Add Switch Shortcuts')).toBeVisible();
  await expect(shortcut(page, 'Hall Light')).toHaveCount(0);
});

test('every output has a name, and a thousand outputs stay fast', async ({ page, platform }) => {
  await platform.post('reset', { devices: 400 });
  await platform.ask('asha', 'userdevices/switch', { id: `${board}-2`, name: '' });
  await platform.signIn(page);
  const rows = shown(page).locator('ion-item');
  await button(page, /Turned Off/).click();
  await expect(rows.first()).toContainText('Living Room Board 2');
  await button(page, 'Close').click();
  await button(page, 'Add Switch Shortcuts').click();
  await expect(box(page, /^Living Room Board 2/)).toBeVisible();
  // Only rows near the visible area are rendered.
  await page.waitForTimeout(500);
  const drawn = await rows.count();
  expect(drawn).toBeLessThan(100);
  await rows.last().scrollIntoViewIfNeeded();
  await expect.poll(() => rows.count()).toBeGreaterThan(drawn);
});

test('shortcuts are added and removed by the checkboxes of their pickers', async ({
  page,
  platform,
}) => {
  await platform.signIn(page);
  await platform.post('fault', { path: 'scenes/get', delayMs: 300 });
  await button(page, 'Add Scene Shortcuts').dblclick();
  await expect(box(page, /Movie Night/)).toBeChecked();
  expect(await platform.sent('cloud', 'scenes/get')).toHaveLength(1);
  await box(page, /Good Night/).click();
  await expect.poll(() => platform.sent('cloud', 'usershortcuts/new')).toHaveLength(1);
  await box(page, /Movie Night/).click();
  await expect.poll(() => platform.sent('cloud', 'usershortcuts/delete')).toHaveLength(1);

  platform.expectLog(/500/);
  for (const [path, name, ticked] of [
    ['usershortcuts/new', /Movie Night/, false],
    ['usershortcuts/delete', /Good Night/, true],
  ] as const) {
    await platform.post('fault', { path, status: 500 });
    await box(page, name).click();
    await answerDialog(page, 'Okay');
    await expect(box(page, name)).toBeChecked({ checked: ticked });
  }
  await button(page, 'Close').click();
  await expect(page.locator('.scene')).toHaveText([/Good Night/]);
  await page.locator('.scene').click();
  await expect.poll(() => platform.sent('cloud', 'scenes/trigger')).toHaveLength(1);
  await page.reload();
  await expect(page.locator('.scene')).toHaveText([/Good Night/]);
});

test('a picker and the dashboard agree after late and lost answers', async ({ page, platform }) => {
  await platform.signIn(page);
  await expectState(page, 'Ceiling Light', true);
  const tiles = page.locator('home-switch-shortcut');
  await tabButton(page, 'Devices').click();
  await platform.post('fault', { path: 'usershortcuts', method: 'GET', delayMs: 3000 });
  const lateAnswer = page.waitForResponse(/usershortcuts\?/);
  await page.getByRole('tab', { name: 'Home' }).click();
  await button(page, 'Add Switch Shortcuts').click();
  await box(page, /Study Lamp/).click();
  await box(page, /Ceiling Light/).click();
  await lateAnswer;
  await button(page, 'Close').click();
  await expect(tiles).toHaveText([/Study Lamp/]);
  await expect(button(page, 'Add Switch Shortcuts')).toBeFocused();

  platform.expectLog(/Failed to load resource/);
  await button(page, 'Add Switch Shortcuts').click();
  await platform.post('fault', { path: 'usershortcuts/new', lost: true });
  await box(page, /^Fan/).click();
  await expect(box(page, /^Fan/)).toBeChecked();
  await button(page, 'Close').click();
  await expect(tiles).toHaveText([/Study Lamp/, /Fan/]);
});

test('a channel asks once which set-top box to use', async ({ page, platform }) => {
  const type = 'Set Top Box';
  const living = { _id: 'living', name: 'Living TV', room_id: { name: 'Hall' }, type };
  const body = { appliances: [living, { _id: 'bedroom', name: 'Bedroom TV', type }] };
  platform.expectLog(/500/);
  await platform.post('fault', { path: 'ir_appliances/myapps', status: 500 });
  await platform.signIn(page);
  await platform.post('fault', { path: 'ir_appliances/myapps', status: 200, body, times: 2 });
  await button(page, 'Reel One').click();
  await expect(toast(page, 'This could not be loaded')).toBeVisible();
  await button(page, 'Reel One').dblclick();
  await expect(dialog(page).getByRole('radio')).toHaveText(['Living TV in Hall', 'Bedroom TV']);
  await answerDialog(page, 'Cancel');
  await expect(dialog(page)).toHaveCount(0);
});

test('without the cloud the dashboard says so, and reconnects', async ({ page, platform }) => {
  await platform.signIn(page);
  await expectCounts(page, 2, 4, 7);
  platform.expectLog(/Failed to load resource/);
  await platform.post('power', { cloud: false });
  await page.reload();
  await expect(shown(page).getByText('But Still you can switch on/off')).toBeVisible();
  await button(page, 'RETRY').click();
  await expect(button(page, 'RETRY')).toBeVisible();
  await findCloud(page, platform, 'RETRY');
  await expectCounts(page, 2, 4, 7);
});

test('a locked home hides its dashboard until it is unlocked', async ({ page, platform }) => {
  await platform.signIn(page);
  const lock = shown(page).getByRole('button', { name: 'Lock', exact: true });
  await lock.click();
  await expect(dialog(page)).toContainText('Lock Home?');
  await answerDialog(page, 'Lock');
  await expect(button(page, 'Unlock Home')).toBeVisible();
  await expect(lock).toHaveCount(0);
  await expect(shortcut(page, 'Ceiling Light')).toHaveCount(0);
  await page.reload();
  await button(page, 'Unlock Home').dblclick();
  await expect(button(page, 'Unlock Home')).toHaveCount(0);
  const release = await holdAnswer(page, /homes\/myhomes/);
  await button(page, /Lake House/).click();
  await answerDialog(page, 'Cancel');
  await lock.click();
  await answerDialog(page, 'Lock');
  await expect(button(page, 'Unlock Home')).toBeVisible();
  await release();
  await button(page, 'Unlock Home').click();
  await shortcut(page, 'Ceiling Light').click();
  await expectState(page, 'Ceiling Light', false);
  const requests = await platform.sent('cloud', 'trigger_away_mode');
  expect(requests.map(({ body }) => (body as { mode: boolean }).mode)).toEqual([
    true,
    false,
    true,
    false,
  ]);

  platform.expectLog(/Failed to load resource/);
  await platform.post('fault', { path: 'homes/trigger_away_mode', lost: true });
  await lock.click();
  await answerDialog(page, 'Lock');
  // The application considers itself offline until its next ping.
  await expect(button(page, 'Unlock Home')).toBeVisible({ timeout: 15_000 });
});

test('before a home or room is locked, users learn what that does not do', async ({
  page,
  platform,
}) => {
  const texts = {
    doors: 'This does not lock your doors.',
    notifications: 'You get no notifications on this phone.',
    home: 'No device in this home can detect motion now.',
    room: 'No device in this room can detect motion now.',
  };
  /** Asks again until the application knows what has changed. */
  const expectWarnings = (lock: string, ...expected: (keyof typeof texts)[]) =>
    expect(async () => {
      await button(page, lock).click();
      const question = await dialog(page).innerText();
      await answerDialog(page, 'Cancel');
      const warnings = Object.entries(texts).filter(([, text]) => question.includes(text));
      expect(warnings.map(([name]) => name)).toEqual(expected);
    }).toPass();
  const setOnline = (broker: boolean) =>
    platform.post('power', { devices: { [sensorHub]: { broker } } });
  const allow = (notifications: boolean) =>
    platform.post('phone', { permissions: { notifications }, resume: true });

  await platform.signIn(page);
  await expectCounts(page, 2, 4, 7);
  await expectWarnings('Lock', 'doors');
  await allow(false);
  await expectWarnings('Lock', 'doors', 'notifications');

  await tabButton(page, 'Devices').click();
  await expectWarnings('Lock Bedroom', 'notifications', 'room');
  await expectWarnings('Lock Garden', 'notifications');
  await expectWarnings('Lock Kitchen', 'notifications');
  await setOnline(false);
  await expectWarnings('Lock Kitchen', 'notifications', 'room');

  await page.goto(`${platform.url}/app/settings/NotificationSettingsPage`);
  await shown(page).getByText('This phone does not allow notifications.').click();
  await expect.poll(() => platform.sent('phone', 'openNotificationSettings')).toHaveLength(1);
  await allow(true);
  await expect(shown(page).getByText('This phone does not allow notifications.')).toHaveCount(0);
  await shown(page).getByRole('switch', { name: 'Receive Notifications' }).click();
  await expect.poll(() => platform.sent('cloud', 'stop_all_notifications')).toHaveLength(1);
  // The energy of a deleted device may be requested once more.
  platform.expectLog(/404/);
  await platform.ask('asha', 'userdevices/userdevice/delete', { id: 'ud-a4cf12000016' });
  await tabButton(page, 'Home').click();
  await expectWarnings('Lock', 'doors', 'notifications', 'home');
  await button(page, 'Lock').click();
  await answerDialog(page, 'Lock');
  await expect(shown(page).getByText(texts.doors)).toBeVisible();
});

test('loaded shortcuts work although the device list hangs', async ({ page, platform }) => {
  platform.expectLog(/Failed to load resource/);
  await platform.post('fault', { path: 'userdevices/mydevices', hang: true, times: 9 });
  await platform.signIn(page);
  await expectState(page, 'Ceiling Light', true);
  await shortcut(page, 'Ceiling Light').click();
  await expectState(page, 'Ceiling Light', false);
  await shortcut(page, 'POWER').click();
  await expect.poll(() => platform.sent('cloud', 'ircustom')).toHaveLength(1);
});

test('a key that is still being sent is not sent twice', async ({ page, platform }) => {
  await platform.signIn(page);
  await expectCounts(page, 2, 4, 7);
  const key = shortcut(page, 'POWER');
  await platform.post('fault', { path: 'deviceevents/ircustom', delayMs: 7000 });
  await key.click();
  await expect(key).toHaveAttribute('aria-busy', 'true');
  await page.waitForTimeout(4500);
  await key.click();
  await expect(key).toHaveAttribute('aria-busy', 'false');
  expect(await platform.sent('cloud', 'ircustom')).toHaveLength(1);
});

test('using a remote that another phone has changed or deleted shows a message', async ({
  page,
  platform,
}) => {
  await platform.signIn(page);
  await expectCounts(page, 2, 4, 7);
  const key = shortcut(page, 'POWER');
  const protocols = async () =>
    (await platform.sent('cloud', 'ircustom')).map(
      ({ body }) => (body as { protocol?: number }).protocol,
    );
  await platform.ask('ravi', 'ir_appliances/myapps', {
    id: 'tv',
    remote_codeset: 'codeset-tv-raw',
  });
  await key.click();
  await expect(toast(page, 'This remote has been changed. Please try again.')).toBeVisible();
  await key.click();
  await expect.poll(protocols).toEqual([2, undefined]);
  await platform.ask('ravi', 'ir_appliances/myapps/delete', { id: 'tv' });
  await key.click();
  await expect(toast(page, 'This remote is no longer in the home.')).toBeVisible();
  await expect(key).toHaveCount(0);
});

test('a favourite channel uses the set-top box that the home has now', async ({
  page,
  platform,
}) => {
  const defaults = { tv: null, stb: 'set-top-box', ac: null };
  await platform.ask('asha', 'users/me', { default_appliances: defaults }, 'PUT');
  await platform.signIn(page);
  const watch = async () => {
    await button(page, 'News Seven').click();
    await shown(page).getByRole('button', { name: 'Watch Now' }).click();
    await expect(toast(page, 'Now playing')).toBeVisible();
    await button(page, 'Close').click();
    const tuned = await platform.sent('cloud', 'switch_to_channel$');
    return tuned.map(({ body }) => (body as { ir_app: string }).ir_app);
  };
  expect(await watch()).toEqual(['set-top-box']);

  await button(page, 'News Seven').click();
  await expect(shown(page).getByRole('button', { name: 'Watch Now' })).toBeVisible();
  const { ir_appliances } = await platform.world();
  const { _id, ...old } = ir_appliances.find(({ type }) => type === 'Set Top Box')!;
  await platform.ask('asha', 'ir_appliances/myapps/delete', { id: _id });
  await platform.ask('asha', 'ir_appliances/new', { ...old, name: 'New Box' });
  await platform.post('phone', { resume: true });
  const newBox = (await platform.world()).ir_appliances.find(({ name }) => name === 'New Box');
  await expect(toast(page, 'This remote is no longer in the home.')).toBeVisible();
  await expect(shown(page).getByRole('button', { name: 'Watch Now' })).toHaveCount(0);
  expect(await watch()).toEqual(['set-top-box', newBox?._id]);
});

test('a dashboard that stays open for a day is refreshed', async ({ page, platform }) => {
  await page.clock.install();
  await platform.signIn(page);
  await expectCounts(page, 2, 4, 7);
  await button(page, /Turned On/).click();
  const rows = shown(page).locator('ion-item');
  await expect(rows).toHaveCount(4);
  await relays(platform, 0, 0, 1);
  await expect(rows).toHaveCount(3);
  await button(page, 'Close').click();

  const body = [{ _id: 0, avg_energy: 55 * 3_600_000 }];
  await platform.post('fault', { path: 'userdevices/new_energy_data', status: 200, body });
  await platform.ask('ravi', 'homes/trigger_away_mode', { home_id: 'lake-house', mode: true });
  await page.clock.fastForward('24:00:00');
  await expect(button(page, 'Unlock Home')).toBeVisible();
  await button(page, 'Unlock Home').click();
  await expect(page.locator('ui-energy-card')).toContainText('55.00 units');
});
