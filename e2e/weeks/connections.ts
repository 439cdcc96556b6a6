import type { Page } from '@playwright/test';
import {
  answerDialog,
  button,
  dialog,
  expect,
  switchButton,
  shown,
  tabButton,
  tile,
  title,
} from '../app.ts';
import { box } from '../guide.ts';
import type { Scenario, Household } from './household.ts';

/** Disconnects the home from the internet, or reconnects it and waits for both phones. */
async function line(home: Household, isThere: boolean) {
  await home.platform.post('power', { cloud: isThere, broker: isThere });
  if (!isThere) return;
  await home.both(async (page) => {
    await home.wake(page);
    await expect(
      page.getByText(/GO ONLINE|Go to Offline Mode/).filter({ visible: true }),
    ).toHaveCount(0);
  });
}

const isOn = (page: Page, name: string, on: boolean) =>
  expect(switchButton(page, name)).toHaveAttribute('aria-pressed', String(on), { timeout: 5000 });

/** Each tap uses the available transport, or reports that there is none. */
export const connections: Scenario[] = [
  {
    day: 7,
    title: 'the internet fails, and the open remote and guide continue over the LAN',
    run: async (home) => {
      const { asha, ravi, platform } = home;
      platform.expectLog(/ERR_|WebSocket|broker/);
      const volume = async () => Number((await platform.unit('codeset-tv')).volume);
      const channel = async () => (await box(platform)).channel;
      const press = async (page: Page, key: string, done: () => Promise<unknown>) => {
        const before = await done();
        await button(page, key).click();
        await expect.poll(done).not.toBe(before);
      };
      await home.open(asha, 'Remotes');
      await tile(asha, 'Living Room TV').getByRole('button').click();
      await press(asha, 'Volume Up', volume);
      await home.openGuide(ravi);
      await button(ravi, 'Remote').click();
      await line(home, false);
      await press(asha, 'Volume Up', volume);
      await press(ravi, 'Channel Up', channel);
      await home.both(async (page) => {
        await home.wake(page);
        await page.getByRole('button', { name: 'Go to Offline Mode' }).click();
        await tabButton(page, 'Remotes').click();
      });
      await button(asha, 'All Buttons').click();
      await press(asha, 'VOLUME UP', volume);
      await home.close(ravi);
      await line(home, true);
    },
  },
  {
    day: 7,
    title:
      'an open remote changes between LAN and cloud, or reports that the blaster is unreachable',
    run: async (home) => {
      const { asha, platform } = home;
      platform.expectLog(/ERR_|status of 424/);
      const volume = async () => (await platform.unit('codeset-tv')).volume;
      await home.power('Living Room Blaster', { broker: false });
      await home.open(asha, 'Remotes');
      await tile(asha, 'Living Room TV').getByRole('button').click();
      const before = Number(await volume());
      await button(asha, 'Volume Up').click();
      await expect.poll(volume).toBe(before + 1);
      await home.power('Living Room Blaster', { broker: true, lan: false });
      await button(asha, 'Volume Up').click();
      await expect.poll(volume).toBe(before + 2);
      await home.power('Living Room Blaster', { broker: false });
      await button(asha, 'Volume Up').click();
      await answerDialog(asha, 'Okay', 'Unable to Communicate');
      expect(await volume()).toBe(before + 2);
      await home.power('Living Room Blaster', { broker: true, lan: true });
    },
  },
  {
    day: 8,
    title:
      'Ravi prefers the LAN, leaves the house, and his first tap works within seconds',
    run: async (home) => {
      const { ravi, platform } = home;
      platform.expectLog(/ERR_/);
      const likes = async () => {
        await home.open(ravi, 'Devices');
        await shown(ravi).getByRole('switch', { name: 'Control switches using' }).click();
      };
      const relays = async () => (await home.device('Living Room Board')).state.switch!.relays;
      await likes();
      await answerDialog(ravi, 'Okay', 'All switches will be controlled using your home Wi-Fi');
      await home.enter(ravi, 'Living Room');
      const isFanOn = (await relays())[1] === 1;
      await home.power('Living Room Board', { lan: 'hang' });
      await switchButton(ravi, 'Fan').click();
      await isOn(ravi, 'Fan', !isFanOn);
      await home.power('Living Room Board', { lan: true });
      await likes();

      // The cloud's answer hangs, so the command is sent over the LAN.
      await home.enter(ravi, 'Living Room');
      await platform.post('fault', { path: 'deviceevents/switch', hang: true });
      await switchButton(ravi, 'Fan').click();
      await isOn(ravi, 'Fan', isFanOn);
      expect((await relays())[1]).toBe(Number(isFanOn));
    },
  },
  {
    day: 8,
    title:
      'Asha switches an unreachable pump by text message, twice',
    run: async (home) => {
      const { asha, platform } = home;
      platform.expectLog(/ERR_/);
      const texts = async () => (await platform.sent('phone', 'sms')).map(({ text }) => text);
      const before = await texts();
      const send = async (key: string, name: string) => {
        await home.enter(asha, 'Garden');
        await tile(asha, 'Garden Pump').getByRole('button', { name: key }).click();
        await expect(dialog(asha)).toContainText('Send SMS?');
        await answerDialog(asha, name, 'Send SMS?');
      };
      await home.power('Garden Pump', { broker: false, lan: false });
      await send('ON', 'Turn On');
      await send('OFF', 'Turn Off');
      await expect.poll(texts).toEqual([...before, 'R 1', 'R 0']);
      await home.power('Garden Pump', { broker: true, lan: true });
      await expect(title(asha)).toHaveText('Garden');
    },
  },
];
