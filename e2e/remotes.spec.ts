import { readdirSync, readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import { expect, shown, test } from './app.ts';
import type { Platform } from './app.ts';

const blaster = 'a4cf12000009';
const key = (page: Page, name: string) => shown(page).getByRole('button', { name, exact: true });
const dialog = (page: Page) => page.getByRole('alertdialog').last();

/** What stands in the room and understands this codeset, as it really is. */
async function unit(platform: Platform, codeset: string) {
  const { ir_units } = await platform.world();
  return ir_units.find((one) => one.codeset === codeset)!.state;
}

/** Opens the remote of a switch's appliance from its room. */
async function openRemote(page: Page, name: string) {
  const tile = shown(page).getByRole('group', { name, exact: true });
  await tile.getByRole('button', { name: 'Remote' }).click();
  await expect(page).toHaveURL(/RealRemotePage/);
}

async function openRoom(page: Page, platform: Platform) {
  await platform.signIn(page);
  await page.getByRole('tab', { name: 'Devices' }).click();
  await shown(page).getByRole('button', { name: 'Living Room,' }).click();
  await expect(shown(page).locator('ion-title')).toHaveText('Living Room');
}

/** Has the fan's switch drive the air conditioner, as its settings would. */
async function openAirConditioner(page: Page, platform: Platform) {
  const driven = { id: 'a4cf12000001-2', appliance_type: 'Air Conditioner' };
  await platform.ask('asha', 'userdevices/switch', driven);
  await openRoom(page, platform);
  await openRemote(page, 'Fan');
}

const volume = async (platform: Platform) => (await unit(platform, 'codeset-tv')).volume;

test('a television obeys the keys of its remote', async ({ page, platform }) => {
  await openRoom(page, platform);
  await openRemote(page, 'TV');
  await key(page, 'Volume Up').click();
  await expect.poll(() => volume(platform)).toBe(11);
  await key(page, 'Number Pad').click();
  for (const digit of '107') await key(page, digit).click();
  await expect.poll(async () => (await unit(platform, 'codeset-tv')).channel).toBe(107);
  expect(await platform.sent('device', '/custom/ir')).toEqual([]);
});

test('it also does so at home without internet', async ({ page, platform }) => {
  // Rooms open remotes for the cloud alone; this one opens them as for the home network.
  const app = process.env.APP ?? 'dist/Debrom';
  for (const file of readdirSync(app).filter((name) => name.endsWith('.js'))) {
    const code = readFileSync(`${app}/${file}`, 'utf8');
    const body = code.replace(/(comm_mode:.)online/, '$1offline');
    if (body !== code)
      await page.route(`**/${file}`, (route) =>
        route.fulfill({ body, contentType: 'text/javascript' }),
      );
  }
  await openRoom(page, platform);
  await openRemote(page, 'TV');
  // A request on its way would find the cloud gone, and cover the remote with that news.
  await page.waitForLoadState('networkidle');
  platform.expectLog(/WebSocket/);
  await platform.post('power', { cloud: false, broker: false });
  await key(page, 'Volume Up').click();
  await expect.poll(() => volume(platform)).toBe(11);
  expect(await platform.sent('device', '/custom/ir')).toMatchObject([{ status: 200 }]);
});

test('a held key repeats until the finger is gone, however it goes', async ({ page, platform }) => {
  const sent = async () => (await platform.sent('cloud', 'ircustom')).length;
  await openRoom(page, platform);
  await openRemote(page, 'TV');
  // Waits until the page has come to rest.
  await key(page, 'Volume Up').hover();
  const { x, y, width, height } = (await key(page, 'Volume Up').boundingBox())!;
  const finger = [{ x: x + width / 2, y: y + height / 2 }];
  const screen = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchEnd' | 'touchCancel') =>
    screen.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: type === 'touchStart' ? finger : [],
    });

  // A cancelled touch: a call comes in, for one.
  for (const end of ['touchEnd', 'touchCancel'] as const) {
    const before = await sent();
    await touch('touchStart');
    await expect.poll(sent).toBeGreaterThan(before + 1);
    await touch(end);
    // The last one may still be on its way.
    await page.waitForTimeout(400);
    const all = await sent();
    await page.waitForTimeout(1500);
    expect(await sent()).toBe(all);
    expect(await volume(platform)).toBe(10 + all);
  }
});

test('an air conditioner is shown as it is', async ({ page, platform }) => {
  const panel = shown(page).locator('remotes-air-conditioner section');
  const isTrue = async () => {
    const { temp_set, mode_set, fan_set, power_set } = await unit(platform, 'codeset-ac');
    await expect(panel).toHaveText(new RegExp(`^${String(temp_set)}\\s*℃`));
    await expect(panel).toContainText(String(mode_set));
    await expect(panel).toContainText(String(fan_set).slice('FAN_'.length));
    await expect(panel).toHaveClass(power_set === 'ON' ? 'panel lit' : 'panel');
  };
  await openAirConditioner(page, platform);
  await expect(panel).toContainText('19 ℃');
  for (const name of ['Warmer', 'Mode', 'Fan Speed', 'Power Off', 'Power On']) {
    const before = (await platform.sent('cloud', 'ircustom')).length;
    await key(page, name).click();
    await expect
      .poll(async () => (await platform.sent('cloud', 'ircustom')).length)
      .toBe(before + 1);
    await isTrue();
  }
  await platform.post('report', {
    device: blaster,
    payload: { sns: { temphumid: [{ v: '0,0' }, { v: '27.5,55' }] } },
  });
  await expect(panel).toContainText('27.5°C');

  platform.expectLog(/424/);
  await platform.post('power', { devices: { [blaster]: { broker: false } } });
  await key(page, 'Warmer').click();
  await expect(dialog(page)).toContainText('Unable to Communicate');
  await isTrue();
});
