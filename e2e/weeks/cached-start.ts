/*
 * Scenarios in which a service or a list hangs or fails, while the app must go on working with the
 * data it already has. Requests are held or failed on one phone's page, or by a fault set on the
 * platform. The commands still go through, and their effect is checked on the device or on the
 * switch shown.
 */
import { button, expect, switchButton, shown, tile, title } from '../app.ts';
import type { Scenario } from './household.ts';

/** Cached data is shown and works at once. */
export const cachedStart: Scenario[] = [
  {
    day: 9,
    title: 'Asha’s remotes work while the guide’s service hangs',
    run: async (home) => {
      const { asha, platform } = home;
      const guide = /channelMeta|\/epg\//;
      const volume = async () => (await platform.applianceState('codeset-tv')).volume as number;
      await asha.route(guide, () => undefined);
      await home.openTab(asha, 'Remotes');
      // The phone wakes while the guide's requests are held, so whatever it refreshes then must
      // not block the remote.
      await home.wake(asha);
      await tile(asha, 'Living Room TV').getByRole('button').click();
      await expect(title(asha)).toHaveText('Living Room TV');
      const before = await volume();
      await button(asha, 'Volume Up').click();
      // The key press reaches the TV a little later, so the volume is polled until it is one
      // higher.
      await expect.poll(volume).toBe(before + 1);
      await asha.unroute(guide);
    },
  },
  {
    day: 10,
    title: 'Ravi switches a light in his cottage although the room’s list hangs',
    run: async (home) => {
      const { ravi, platform } = home;
      await home.changeHome(ravi, 'Hill Cottage');
      await platform.post('fault', { path: 'userdevices/byroom', hang: true });
      await home.openRoom(ravi, 'Hall');
      await switchButton(ravi, 'Hall Light').click();
      await expect(switchButton(ravi, 'Hall Light')).toHaveAttribute('aria-pressed', 'true');
      // Later scenarios expect Ravi to be in the Lake House.
      await home.changeHome(ravi, 'Lake House');
    },
  },
  {
    day: 10,
    title: 'Asha’s shortcuts work after a restart although the device list hangs',
    run: async (home) => {
      const { asha, platform } = home;
      const list = /userdevices\/mydevices/;
      // The route has to be set before the page loads, or the first request for the list would get
      // through.
      await asha.route(list, () => undefined);
      await asha.goto(platform.url);
      const light = shown(asha).getByRole('button', { name: /^Ceiling Light/ });
      const isOn = async () => (await home.findDevice('Living Room Board')).state.switch!.relays[0];
      const before = await isOn();
      // The button must show the true state before the tap, although the list has not arrived:
      // relay 1 means "true", 0 means "false".
      await expect(light).toHaveAttribute('aria-pressed', String(!!before));
      await light.click();
      await expect.poll(isOn).toBe(before ? 0 : 1);
      await expect(light).toHaveAttribute('aria-pressed', String(!before));
      await asha.unroute(list);
    },
  },
  {
    day: 11,
    title: 'failed refreshes show Asha no errors',
    run: async (home) => {
      const { asha, platform } = home;
      platform.expectLog(/status of 500/);
      const reads = /\/api\/v1\//;
      for (const name of ['Home', 'Devices', 'Scenes', 'Remotes']) {
        await home.openTab(asha, name);
        // The wait is set up before the refresh that causes the failure, so that a quick answer is
        // not missed.
        const failed = asha.waitForResponse((response) => response.status() === 500);
        await asha.route(reads, (route) => route.fulfill({ status: 500, json: { message: 'No' } }));
        await home.wake(asha);
        await failed;
        await home.advanceHours(0.2);
        // Removed before the next round, so that the next tab opens normally and fails just on its
        // refresh.
        await asha.unroute(reads);
      }
      // A dialog would block the next tap.
      await expect(asha.getByRole('alertdialog')).toHaveCount(0);
    },
  },
];
