import type { Page } from '@playwright/test';
import { answerDialog, expect, switchButton, tabButton, test, tile } from './app.ts';

test.use({ contextOptions: { reducedMotion: 'reduce' } });

const board = 'a4cf12000001';
const heater = 'a4cf1200000e';

const expectState = (page: Page, name: string, on = true) =>
  expect(switchButton(page, name)).toHaveAttribute('aria-pressed', String(on));
/** Unreachable, on and off. */
const counts = (page: Page) => page.locator('home-counters b');

test('without device discovery, a device is found on the LAN by the cloud’s addresses', async ({
  page,
  platform,
}) => {
  await platform.post('phone', { services: [] });
  await platform.signIn(page);
  await expect(counts(page)).toHaveText(['2', '4', '7']);
  await tabButton(page, 'Devices').click();
  await tile(page, 'Study').getByRole('button', { name: 'Study,' }).click();
  await switchButton(page, 'Study Lamp').click();
  await expectState(page, 'Study Lamp');
  await tabButton(page, 'Home').click();
  await expect(counts(page)).toHaveText(['1', '5', '7']);
});

test('without the cloud, a device that missed a command is searched again', async ({
  page,
  platform,
}) => {
  platform.expectLog(/ERR_|WebSocket|broker/);
  await platform.signIn(page);
  await tabButton(page, 'Devices').click();
  await expect(switchButton(page, 'Water Heater')).toBeVisible();
  await platform.post('power', { cloud: false, broker: false });
  await page.reload();
  await switchButton(page, 'Water Heater').click();
  await expectState(page, 'Water Heater');
  const setLan = (lan: boolean) => platform.post('power', { devices: { [heater]: { lan } } });
  await setLan(false);
  await switchButton(page, 'Water Heater').click();
  await answerDialog(page, 'Okay', 'connect the device and phone in same network');
  await switchButton(page, 'Water Heater').click();
  await answerDialog(page, 'Okay', 'Unable to Communicate');
  await expectState(page, 'Water Heater');
  await setLan(true);
  await switchButton(page, 'Water Heater').click();
  await expectState(page, 'Water Heater', false);
});

test('live state recovers after the broker’s password changed and after a device was deleted', async ({
  page,
  platform,
}) => {
  platform.expectLog(/WebSocket|broker|500/);
  const connections = () => platform.sent('broker', 'connect');
  const expectReport = async (relays: number[], on: string) => {
    await platform.post('report', { device: board, payload: { relays } });
    await expect(counts(page).nth(1)).toHaveText(on);
  };
  // This answer still contains the old password.
  await page.route(
    /myhomes\?id=/,
    async (route) => {
      const response = await route.fetch();
      const home = (await response.json()) as object;
      await route.fulfill({ response, json: { ...home, mqttPassword: 'old' } });
    },
    { times: 1 },
  );
  await platform.signIn(page);
  await expectReport([1, 1, 1], '5');
  expect((await connections()).map(({ authorized }) => authorized)).toEqual([false, true]);

  await platform.ask('ravi', 'userdevices/userdevice/delete', { id: `ud-${heater}` });
  // The next connection still subscribes to it.
  await platform.post('fault', { path: 'userdevices/mydevices', status: 500 });
  await platform.post('power', { broker: false });
  await platform.post('power', { broker: true });
  const refusedSubscriptions = async () =>
    (await platform.sent('broker', heater)).filter(({ authorized }) => !authorized).length;
  await expect.poll(refusedSubscriptions).toBeGreaterThan(0);
  await expect
    .poll(
      async () => {
        const before = (await connections()).length;
        await page.waitForTimeout(2500);
        return (await connections()).length - before;
      },
      { timeout: 15_000 },
    )
    .toBe(0);
  await expectReport([1, 0, 0], '3');
});
