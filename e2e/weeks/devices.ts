/*
 * Drives cameras, a light group, sensors, hidden outputs, a health check and the adding of a plug
 * through the phones' screens. What the screens show is compared with what the platform recorded,
 * such as requests sent or a light's colour. Trouble enters in two ways: setDeviceState cuts a
 * device's connections, and a route on one page alters the answers that page receives. Both are
 * undone before a scenario ends, as later ones use the same household. Settings pages are reached
 * through openDevice, which waits until the right device is open.
 */
import type { Page } from '@playwright/test';
import {
  answerDialog,
  button,
  choose,
  expect,
  modal,
  modalTitle,
  shown,
  switchButton,
  tapInModal,
  tile,
  toast,
} from '../app.ts';
import { openRoomSection } from '../device-setup.ts';
import { row } from './household.ts';
import type { Scenario, Household } from './household.ts';

/** Opens a device's page in the settings. */
async function openDevice(home: Household, page: Page, name: string, room?: string) {
  // Without `room`, the device's row must already be visible in the list. With it, that room's
  // section is opened first.
  await home.openSettingsList(page, 'Devices');
  if (room) await openRoomSection(page, room);
  // Anchoring the pattern skips rows that merely mention the name further on. The name is not
  // escaped, so it must not contain characters that are special in a pattern.
  const isIt = new RegExp(`^${name}`);
  await shown(page).locator('ui-row').filter({ hasText: isIt }).click();
  await expect(shown(page).locator('ion-title')).toHaveText(name);
}

/** Cameras, lights and devices. */
export const devices: Scenario[] = [
  {
    day: 9,
    title: 'a camera plays remotely only if it may be used online',
    run: async (home) => {
      const { asha, platform } = home;
      // Counts live views over the whole run, so the check compares with the count before the tap
      // and not with 1.
      const views = async () => (await platform.sent('phone', 'live-view')).length;
      const before = await views();
      await home.openRoom(asha, 'Garden');
      await switchButton(asha, 'Garden Camera').click();
      await expect.poll(views).toBe(before + 1);

      // Away from home nothing answers at the camera's local address.
      await asha.route(/api\/v1\/camera(\?|$)/, async (route) => {
        // The genuine answer is fetched and only the address is exchanged, so the rest of the
        // camera's record reaches the app as the platform sent it.
        const response = await route.fetch();
        const body = (await response.text()).replaceAll('192.168.1.64', '10.0.0.9');
        await route.fulfill({ response, body });
      });
      const played = async () => (await platform.sent('phone', 'video')).at(-1)?.address;
      const openCamera = async () => {
        await home.openTab(asha, 'Devices');
        await home.wake(asha);
        await tile(asha, 'Gate').getByRole('button', { name: 'Gate', exact: true }).click();
      };
      // Flips Use Online, so a second call restores it. Waiting until no modal is left keeps the
      // next tap from landing on the closing form.
      const toggle = async () => {
        await openDevice(home, asha, 'Gate', 'Garden');
        await button(asha, 'Edit').click();
        await modal(asha).getByRole('checkbox', { name: 'Use Online' }).click();
        await tapInModal(asha, 'Save');
        await expect(asha.locator('ion-modal')).toHaveCount(0);
      };
      await openCamera();
      // The local address has been replaced by one where nothing answers, so a video from this
      // address shows that the remote route was used.
      await expect.poll(played).toContain('203.0.113.7:5540');
      await toggle();
      await openCamera();
      // With Use Online off, the remote route is barred and the local one is dead, so the app has
      // to say so.
      await answerDialog(asha, 'Okay', 'Camera cannot be opened');
      await asha.unrouteAll();
      await toggle();
    },
  },
  {
    day: 10,
    title:
      'Asha controls a group with an unreachable light in Leo’s home, and deletes the right group',
    run: async (home) => {
      const { asha, platform } = home;
      platform.expectLog(/status of 424|ERR_/);
      // The colour is read from the Night Light because the Chandelier is cut off and cannot show
      // whether a group command arrived.
      const readColour = async () => (await home.findDevice('Night Light')).state.color;
      const invitation = { home: 'old-mill', user: 'asha@debrom.example' };
      await platform.ask('leo', 'homes/add_user_to_home', invitation);
      // Asha was added to the home without her phone taking part, so it is woken before she
      // switches to it.
      await home.wake(asha);
      await home.changeHome(asha, 'Old Mill');
      await home.setDeviceState('Chandelier', { broker: false, lan: false });
      await home.openTab(asha, 'Devices');
      await button(asha, 'Group Control').click();
      // The two groups hold the same lights and differ only in name. If the wrong one were
      // deleted, only the names could reveal it.
      for (const name of ['Evening', 'Dinner']) {
        await button(asha, '+ Create a group').click();
        await shown(asha).getByRole('textbox', { name: 'Group Name' }).fill(name);
        await choose(asha, 'Switch Type', 'Color Lighting');
        for (const light of ['Chandelier', 'Night Light'])
          await shown(asha).getByRole('checkbox', { name: light }).click();
        await button(asha, 'Save').click();
      }
      await button(asha, 'Evening').click();
      await expect(modal(asha)).toContainText('Evening');
      const isOff = modal(asha).getByRole('button', { name: 'OFF' });
      await expect(isOff).toHaveAttribute('aria-pressed', 'true');
      const sent = async () => (await platform.sent('cloud', 'light_actions|group')).length;
      // Taken after the group has opened, so that requests made by the opening itself are not
      // counted against the colour tab.
      const before = await sent();
      await modal(asha).locator('ion-segment-button', { hasText: 'Color' }).click();
      await expect(modal(asha).getByRole('slider', { name: 'Color', exact: true })).toBeVisible();
      expect(await sent(), 'opening the colours sends nothing').toBe(before);
      await tapInModal(asha, 'Romantic');
      // The first colour brings up the notice about the missing light, yet the Night Light must
      // still change, here to #ff3300.
      await answerDialog(asha, 'Okay', 'Some devices are not connected');
      await expect.poll(readColour).toMatchObject({ c: '#ff3300' });
      await tapInModal(asha, 'Party');
      await expect.poll(readColour).toMatchObject({ c: '#dd00ff' });
      // Checked only once the second colour has reached the Night Light, so the command has gone
      // through and the notice has not been repeated.
      await expect(asha.getByRole('alertdialog')).toHaveCount(0);
      await home.closeModals(asha);

      await button(asha, 'Edit').click();
      const deleteButton = button(asha, 'Delete Evening');
      // The click lands two pixels from the right edge and five below the top: a button 40 wide is
      // hit at x 38. A neighbour overlapping that corner would take the tap and the wrong thing
      // would happen.
      const { width } = (await deleteButton.boundingBox())!;
      await deleteButton.click({ position: { x: width - 2, y: 5 } });
      await expect(button(asha, 'Evening')).toHaveCount(0);
      await expect(button(asha, 'Dinner')).toBeVisible();
      await home.setDeviceState('Chandelier', { broker: true, lan: true });
      await home.changeHome(asha, 'Lake House');
    },
  },
  {
    day: 10,
    title: 'the kitchen shows its door’s state, and ignores a dust sensor without a value',
    run: async (home) => {
      const { ravi, platform } = home;
      const { wd_id: device } = await home.findDevice('Kitchen Sensors');
      // Reports are addressed by `wd_id`, which is a different field from the `_id` used for
      // records elsewhere.
      const report = (sns: object) => platform.post('report', { device, payload: { sns } });
      await home.openRoom(ravi, 'Kitchen');
      // Sends a door value and waits for its text on the tile: "0" must read as open and "1" as
      // closed.
      const door = async (v: string, text: string) => {
        const { wd_id } = await home.findDevice('Kitchen Door');
        await platform.post('report', { device: wd_id, payload: { sns: { door: [{ v }] } } });
        await expect(tile(ravi, 'Kitchen Door')).toContainText(text);
      };
      await door('0', 'Door open');
      await door('1', 'Door closed');
      const dust = shown(ravi).getByRole('button', { name: /Dust|Air/ });
      // A usable dust value comes first, so that the tile has a known text to keep.
      await report({ dust: [{ v: '256' }] });
      const before = await dust.innerText();
      // Dust without a value travels in the same report as a motion. Once Detected is visible the
      // report has been handled, so an unchanged dust text means that the value was ignored and
      // not merely late.
      await report({ dust: [{ v: 0 }], mot: [{ v: '1' }] });
      const motion = shown(ravi).getByRole('button', { name: 'Motion' });
      await expect(motion.getByRole('img', { name: 'Detected', exact: true })).toBeVisible();
      expect(await dust.innerText()).toBe(before);
      // Motion is set back to none, and dust to the value it had.
      await report({ mot: [{ v: '0' }], dust: [{ v: '256' }] });
    },
  },
  {
    day: 10,
    title: 'a hidden output leaves both phones’ rooms and dashboards until it is shown again',
    run: async (home) => {
      const { asha, ravi } = home;
      // Takes the button to press and the one that must replace it, so Hide is followed by Show
      // and the other way round. The dialog's confirming button carries the same name as the
      // first.
      const setVisibility = async (buttonName: 'Hide' | 'Show', nextButtonName: string) => {
        await openDevice(home, asha, 'Living Room Dimmer', 'Living Room');
        await row(asha, 'Hide Switches').click();
        // The selector may match a row and an item nested in it, and the last match is the later
        // one in document order.
        const floor = modal(asha).locator('ui-row, ion-item', { hasText: 'Floor Lamp' }).last();
        await floor.getByRole('button', { name: buttonName }).click();
        await answerDialog(
          asha,
          buttonName,
          buttonName === 'Hide' ? 'If you hide the switch' : 'will show up',
        );
        await expect(floor.getByRole('button', { name: nextButtonName })).toBeVisible();
        await home.closeModals(asha);
      };
      const readCounters = async (page: Page) => {
        await home.openTab(page, 'Home');
        await home.wake(page);
        const counters = shown(page).getByRole('button', { name: /Turned O|Unreachable/ });
        // Joining with commas keeps neighbouring numbers apart, so 3 and 5 do not become 35. At
        // least one counter with a number must be present, or the match is null and this throws.
        return (await counters.allInnerTexts()).join().match(/\d+/g)!.map(Number);
      };
      // The sum is used because an output that is switched or lost merely moves from one counter
      // to another. Counters of 3, 5 and 2 give 10, and hiding one output must give 9.
      const countOutputs = async (page: Page) =>
        (await readCounters(page)).reduce((all, one) => all + one, 0);
      const before = await countOutputs(ravi);
      await home.openRoom(ravi, 'Living Room');
      await expect(tile(ravi, 'Floor Lamp')).toBeVisible();
      await setVisibility('Hide', 'Show');
      await home.wake(ravi);
      // Seeing the Wall Light first proves that the room has loaded. An empty page would otherwise
      // pass the check that the Floor Lamp is gone.
      await expect(tile(ravi, 'Wall Light')).toBeVisible();
      await expect(tile(ravi, 'Floor Lamp')).toHaveCount(0);
      // Each poll opens Home and wakes the phone again, so a count that is out of date at first
      // can still correct itself.
      for (const page of [asha, ravi]) await expect.poll(() => countOutputs(page)).toBe(before - 1);
      await setVisibility('Show', 'Hide');
      await expect.poll(() => countOutputs(ravi)).toBe(before);
    },
  },
  {
    day: 11,
    title: 'a device health check without data does not open an empty screen',
    run: async (home) => {
      const { ravi } = home;
      await openDevice(home, ravi, 'Living Room Board', 'Living Room');
      // The answer succeeds with a body of null, so the app cannot rely on the status alone to
      // notice that there is nothing to show.
      await ravi.route(/devicehealth/, (route) => route.fulfill({ json: null }));
      await row(ravi, 'Device Health').click();
      await expect(toast(ravi, 'No connection. Please try again.')).toBeVisible();
      await expect(ravi.locator('ion-modal')).toHaveCount(0);
      await ravi.unroute(/devicehealth/);
    },
  },
  {
    day: 11,
    title: 'Asha adds a plug without its id, and blanks around the Wi-Fi name are removed',
    run: async (home) => {
      const { asha, platform } = home;
      platform.expectLog(/WebSocket|broker|ERR_|status of 403/);
      await home.openSettingsList(asha, 'Devices');
      await button(asha, 'Add Device').click();
      // A lock has no Wi-Fi of its own to search for.
      await tapInModal(asha, 'Door Lock');
      await tapInModal(asha, 'Next');
      await expect(modalTitle(asha)).toHaveText('2. Register Device');
      // Skip must be missing for the lock, while the plug chosen further on is expected to offer
      // it on the same step.
      await expect(modal(asha).getByRole('button', { name: 'Skip' })).toHaveCount(0);
      await tapInModal(asha, 'Back');
      await expect(modalTitle(asha)).toHaveText('1. Select Device Type');
      await modal(asha).getByRole('button', { name: 'Heavy Plug', exact: true }).first().click();
      await tapInModal(asha, 'Next');
      await tapInModal(asha, 'Skip');
      await expect(modal(asha)).toContainText('Find the Wi-Fi with the name "DEBROM-…"');
      // The phone is told that it has joined a network whose name starts with the prefix shown in
      // the instructions.
      await home.sendPhoneEvent(asha, { wifi: { ssid: 'DEBROM-a4cf12000102' } });
      await modal(asha).getByRole('checkbox').click();
      await tapInModal(asha, 'Next');
      await tapInModal(asha, "Can't see my Wi-Fi here");
      const asked = asha.getByRole('alertdialog').last();
      // The blanks on both sides are deliberate, and the one inside the name has to survive.
      await asked.getByPlaceholder('SSID/Name').fill(' Lake House ');
      await asked.getByPlaceholder('Password').fill('open-sesame');
      await asked.getByRole('button', { name: 'Okay' }).click();
      await answerDialog(asha, 'Confirm Password', 'Confirm Password');
      await expect(modal(asha)).toContainText('Getting Confirmation');
      // Moves the clock on by 36 seconds so that the app's waiting can end. The longer limit below
      // is in real time.
      await home.advanceHours(0.01);
      await expect(modal(asha)).toContainText('Configuration Done!', { timeout: 15_000 });
      const sentSettings = (await platform.sent('device', /^\/config/)).at(-1)!;
      // The outer blanks must be gone and the inner one encoded. Left untrimmed, the name would
      // begin with %20 and the text would not match.
      expect(String(sentSettings.body)).toContain('"ssid":"Lake%20House"');
      await tapInModal(asha, 'Next');
      await modal(asha).getByRole('textbox').fill('Iron');
      await tapInModal(asha, 'Create Device');
      await answerDialog(asha, 'Okay');
      await expect(row(asha, 'Iron')).toBeVisible();
    },
  },
];
