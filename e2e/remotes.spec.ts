import type { Page } from '@playwright/test';
import { dialog, expect, shown, tab, test, tile, title } from './app.ts';
import type { Platform } from './app.ts';

const blaster = 'a4cf12000009';
const key = (page: Page, name: string) => shown(page).getByRole('button', { name, exact: true });

/** What stands in the room and understands this codeset, as it really is. */
async function unit(platform: Platform, codeset: string) {
  const { ir_units } = await platform.world();
  return ir_units.find((one) => one.codeset === codeset)!.state;
}

/** Opens the remote of an appliance from its tab. */
async function openRemote(page: Page, platform: Platform, name: string) {
  await platform.signIn(page);
  await tab(page, 'Remotes').click();
  await tile(page, name).getByRole('button').click();
  await expect(title(page)).toHaveText(name);
}

const volume = async (platform: Platform) => (await unit(platform, 'codeset-tv')).volume;

test('a television obeys the keys of its remote', async ({ page, platform }) => {
  // From the switch that turns it on.
  await platform.signIn(page);
  await tab(page, 'Devices').click();
  await shown(page).getByRole('button', { name: 'Living Room,' }).click();
  await tile(page, 'TV').getByRole('button', { name: 'Remote' }).click();
  await expect(title(page)).toHaveText('Living Room TV');
  await key(page, 'Volume Up').click();
  await expect.poll(() => volume(platform)).toBe(11);
  await key(page, 'Number Pad').click();
  for (const digit of '107') await key(page, digit).click();
  await expect.poll(async () => (await unit(platform, 'codeset-tv')).channel).toBe(107);
  expect(await platform.sent('device', '/custom/ir')).toEqual([]);
});

test('a held key repeats until the finger is gone, however it goes', async ({ page, platform }) => {
  const sent = async () => (await platform.sent('cloud', 'ircustom')).length;
  await openRemote(page, platform, 'Living Room TV');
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
  await openRemote(page, platform, 'Living Room AC');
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
