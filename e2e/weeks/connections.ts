/*
 * Cuts the cloud, the broker or the LAN under two phones, taps a control, and checks the effect on
 * the appliance, the relay or the list of sent texts as well as on the screen. Each scenario's run
 * function receives the household, whose platform holds the state the checks read. A typical path
 * is to read a value, change a connection, tap, and poll until the value has moved. Because the
 * household carries state, internet and device connections that a scenario cuts are set back
 * before it ends.
 */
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
  toast,
} from '../app.ts';
import { setTopBox } from '../guide.ts';
import type { Scenario, Household } from './household.ts';

/** Disconnects the home from the internet, or reconnects it and waits for both phones. */
async function setInternet(home: Household, isConnected: boolean) {
  // Cloud and broker go down together, which leaves the LAN as the only transport. After a cut the
  // function returns at once, so the pages have to discover the loss by themselves.
  await home.platform.post('power', { cloud: isConnected, broker: isConnected });
  if (!isConnected) return;
  // A step that follows a reconnection can rely on neither phone still showing an offline text.
  // Only visible matches count, since pages further down the navigation stack may stay in the DOM.
  await home.both(async (page) => {
    await home.wake(page);
    await expect(
      page.getByText(/GO ONLINE|Go to Offline Mode/).filter({ visible: true }),
    ).toHaveCount(0);
  });
}

/**
 * The five second limit is part of the check: a fallback to the other transport that takes longer
 * fails. The attribute holds text, so the boolean is compared as "true" or "false".
 */
const expectState = (page: Page, name: string, on: boolean) =>
  expect(switchButton(page, name)).toHaveAttribute('aria-pressed', String(on), { timeout: 5000 });

/** Each tap uses the available transport, or reports that there is none. */
export const connections: Scenario[] = [
  {
    day: 7,
    title: 'the internet fails, and the open remote and guide continue over the LAN',
    run: async (home) => {
      const { asha, ravi, platform } = home;
      platform.expectLog(/ERR_|WebSocket|broker/);
      const volume = async () => Number((await platform.applianceState('codeset-tv')).volume);
      const channel = async () => (await setTopBox(platform)).channel;
      // Reads the value before the click, because a fast change could otherwise already be in
      // `before` and the poll would wait in vain. It proves only that the value changed, not by
      // how much: from 10, both 9 and 11 pass.
      const press = async (page: Page, key: string, done: () => Promise<unknown>) => {
        const before = await done();
        await button(page, key).click();
        await expect.poll(done).not.toBe(before);
      };
      await home.openTab(asha, 'Remotes');
      await tile(asha, 'Living Room TV').getByRole('button').click();
      await press(asha, 'Volume Up', volume);
      await home.openGuide(ravi);
      await button(ravi, 'Remote').click();
      // Both remotes were opened before this cut, so the next two taps test a change of transport
      // on a living screen and not a fresh load.
      await setInternet(home, false);
      await press(asha, 'Volume Up', volume);
      await press(ravi, 'Channel Up', channel);
      await home.both(async (page) => {
        await home.wake(page);
        await page.getByRole('button', { name: 'Go to Offline Mode' }).click();
        await tabButton(page, 'Remotes').click();
      });
      await button(asha, 'All Buttons').click();
      await press(asha, 'VOLUME UP', volume);
      await home.closeModals(ravi);
      await setInternet(home, true);
    },
  },
  {
    day: 7,
    title:
      'an open remote changes between LAN and cloud, or reports that the blaster is unreachable',
    run: async (home) => {
      const { asha, platform } = home;
      platform.expectLog(/ERR_|status of 424/);
      const volume = async () => (await platform.applianceState('codeset-tv')).volume;
      // With the broker gone, the first tap can reach the blaster only over the LAN.
      await home.setDeviceState('Living Room Blaster', { broker: false });
      await home.openTab(asha, 'Remotes');
      await tile(asha, 'Living Room TV').getByRole('button').click();
      const before = Number(await volume());
      await button(asha, 'Volume Up').click();
      await expect.poll(volume).toBe(before + 1);
      // Now the LAN is gone and the broker is back, so the second tap must go through the cloud.
      // Exact totals also expose a command carried out twice: from 10 the volume must read 11,
      // then 12.
      await home.setDeviceState('Living Room Blaster', { broker: true, lan: false });
      await button(asha, 'Volume Up').click();
      await expect.poll(volume).toBe(before + 2);
      // The LAN is still cut from the step above, so no transport is left and the tap must end in
      // the dialog.
      await home.setDeviceState('Living Room Blaster', { broker: false });
      await button(asha, 'Volume Up').click();
      await answerDialog(asha, 'Okay', 'Unable to Communicate');
      expect(await volume()).toBe(before + 2);
      await home.setDeviceState('Living Room Blaster', { broker: true, lan: true });
    },
  },
  {
    day: 8,
    title: 'Ravi prefers the LAN, leaves the house, and his first tap works within seconds',
    run: async (home) => {
      const { ravi, platform } = home;
      platform.expectLog(/ERR_/);
      // This flips the preference and does not set it, so it has to run an even number of times to
      // leave the setting as it was.
      const togglePreference = async () => {
        await home.openTab(ravi, 'Devices');
        await shown(ravi).getByRole('switch', { name: 'Control switches using' }).click();
      };
      const relays = async () => (await home.findDevice('Living Room Board')).state.switch!.relays;
      await togglePreference();
      await answerDialog(ravi, 'Okay', 'All switches will be controlled using your home Wi-Fi');
      await home.openRoom(ravi, 'Living Room');
      const isFanOn = (await relays())[1] === 1;
      // A hanging LAN gives no refusal to react to. The app has to stop waiting by itself and use
      // the cloud, soon enough for the limit in expectState.
      await home.setDeviceState('Living Room Board', { lan: 'hang' });
      await switchButton(ravi, 'Fan').click();
      await expectState(ravi, 'Fan', !isFanOn);
      await home.setDeviceState('Living Room Board', { lan: true });
      await togglePreference();

      // The cloud's answer hangs, so the command is sent over the LAN.
      await home.openRoom(ravi, 'Living Room');
      await platform.post('fault', { path: 'deviceevents/switch', hang: true });
      await switchButton(ravi, 'Fan').click();
      // Two taps bring the fan back to its first state: if it was on, it goes off, then on, and
      // the relay reads 1 again.
      await expectState(ravi, 'Fan', isFanOn);
      expect((await relays())[1]).toBe(Number(isFanOn));
    },
  },
  {
    day: 8,
    title: 'cloud and LAN return after Asha’s tap has failed, and the fan stays as it is',
    run: async (home) => {
      const { asha, platform } = home;
      platform.expectLog(/ERR_|status of 503/);
      const path = /deviceevents\/switch$/;
      const relays = async () => (await home.findDevice('Living Room Board')).state.switch!.relays;
      const before = await relays();
      await home.openRoom(asha, 'Living Room');
      // Only Asha's page gets the 503. Together with the hanging LAN, neither route can deliver
      // her tap.
      await asha.route(path, (route) => route.fulfill({ status: 503 }));
      await home.setDeviceState('Living Room Board', { lan: 'hang' });
      // The wait for the request starts alongside the click, because a request sent before the
      // wait began would be missed.
      await Promise.all([asha.waitForRequest(path), switchButton(asha, 'Fan').click()]);
      await home.advanceHours(1 / 60);
      await expect(toast(asha, 'See whether it worked')).toBeVisible();
      await asha.unroute(path);
      await home.setDeviceState('Living Room Board', { lan: true });
      // Six minutes pass with both routes working again, which gives a command that was wrongly
      // kept the time to go out late.
      await home.advanceHours(0.1);
      await expect(switchButton(asha, 'Fan')).toHaveAttribute('aria-busy', 'false');
      // Comparing the whole list shows that no relay on the board moved, not just the fan's.
      expect(await relays()).toEqual(before);
    },
  },
  {
    day: 8,
    title: 'Asha switches an unreachable pump by text message, twice',
    run: async (home) => {
      const { asha, platform } = home;
      platform.expectLog(/ERR_/);
      const sentTexts = async () => (await platform.sent('phone', 'sms')).map(({ text }) => text);
      const before = await sentTexts();
      // `key` is the button on the tile and `name` the one that confirms in the dialog, as in ON
      // and then Turn On.
      const send = async (key: string, name: string) => {
        await home.openRoom(asha, 'Garden');
        await tile(asha, 'Garden Pump').getByRole('button', { name: key }).click();
        await expect(dialog(asha)).toContainText('Send SMS?');
        await answerDialog(asha, name, 'Send SMS?');
      };
      await home.setDeviceState('Garden Pump', { broker: false, lan: false });
      await send('ON', 'Turn On');
      await send('OFF', 'Turn Off');
      // The full list is compared, so a duplicate, a missing text or the wrong order fails, while
      // texts from earlier scenarios do no harm.
      await expect.poll(sentTexts).toEqual([...before, 'R 1', 'R 0']);
      await home.setDeviceState('Garden Pump', { broker: true, lan: true });
      await expect(title(asha)).toHaveText('Garden');
    },
  },
];
