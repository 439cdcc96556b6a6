/*
 * Drives remotes, the guide, support pages and phone events through cases where answers are odd,
 * late or in conflict, and checks what the screen then shows. Odd answers come from a route on one
 * page, which edits a real reply, or from a fault posted to the platform, which supplies a whole
 * body. Either has to be in place before the step that makes the request. Routes are removed
 * within the entry, because the same page goes on to serve later ones.
 */
import type { Page } from '@playwright/test';
import {
  answerDialog,
  button,
  expect,
  holdAnswer,
  modal,
  shown,
  switchButton,
  tabButton,
  tapInModal,
  tile,
  title,
} from '../app.ts';
import { row } from './household.ts';
import type { Scenario } from './household.ts';

/** Remotes, guide and support, and how screens handle invalid answers. */
export const screens: Scenario[] = [
  {
    day: 12,
    title: 'Asha and Ravi create a custom remote at the same time, and get one with both keys',
    run: async (home) => {
      const { asha, ravi, platform } = home;
      // Chooses one key of the television and returns when the dialog has gone and the row names
      // the key, but saves nothing. The exact name keeps a longer key name that contains this one
      // from matching.
      const pick = async (page: Page, key: string) => {
        await home.openTab(page, 'Remotes');
        await tile(page, 'Custom Remote').getByRole('button').click();
        await expect(title(page)).toHaveText('Select a Remote');
        const television = row(page, 'Living Room TV');
        await television.click();
        await page.getByRole('checkbox', { name: key, exact: true }).click();
        await tapInModal(page, 'Close');
        await expect(page.locator('ion-modal')).toHaveCount(0);
        await expect(television).toContainText(key);
      };
      await pick(asha, 'MENU');
      await pick(ravi, 'VOLUME UP');
      // Both choices are complete before either is saved, so the second save comes from a page
      // that was filled in before the first remote existed.
      for (const page of [asha, ravi]) {
        await button(page, 'Save').click();
        await expect(title(page)).toHaveText('Remotes');
      }
      const remotes = (await platform.world()).custom_remotes;
      // The second save must join the existing remote and not add another. Both keys are then
      // looked for on Asha's page, which chose just one of them.
      expect(remotes).toHaveLength(1);
      await home.wake(asha);
      await tile(asha, 'Custom Remote').getByRole('button').click();
      for (const key of ['Menu', 'Volume Up']) await expect(button(asha, key)).toBeVisible();
    },
  },
  {
    day: 12,
    title: 'a remote of unknown type does not hide the others from Ravi',
    run: async (home) => {
      const { ravi } = home;
      const list = /ir_appliances\/myapps/;
      // Fetches the real answer and edits its text. A string pattern replaces the first match
      // alone, so one air conditioner loses its type and one television gets another name.
      await ravi.route(list, async (route) => {
        const response = await route.fetch();
        const body = (await response.text())
          .replace('"type":"Air Conditioner",', '')
          .replace('Living Room TV', 'Big Screen');
        await route.fulfill({ response, body });
      });
      await home.openTab(ravi, 'Remotes');
      await home.wake(ravi);
      // Big Screen exists just in the edited answer, so seeing it proves that the list was built
      // from that answer. The remote without a type must be listed as well.
      for (const name of ['Big Screen', 'Living Room AC', 'Set Top Box'])
        await expect(tile(ravi, name)).toBeVisible();
      await ravi.unroute(list);
      // With the route gone, waking the page fetches the real list again, and the return of the
      // old name confirms it for the entries that follow.
      await home.wake(ravi);
      await expect(tile(ravi, 'Living Room TV')).toBeVisible();
    },
  },
  {
    day: 13,
    title: 'Asha tests codes for a new air conditioner, and tested keys are marked',
    run: async (home) => {
      const { asha, platform } = home;
      await home.openTab(asha, 'Remotes');
      await button(asha, 'Add Remote').click();
      await button(asha, 'Air Conditioner').click();
      await button(asha, 'Next').click();
      await row(asha, 'Room').click();
      await asha.locator('ion-action-sheet').getByText('Living Room').click();
      await row(asha, 'Device to Pair').click();
      await modal(asha).getByText('Living Room Blaster').click();
      await shown(asha).getByRole('textbox', { name: 'Appliance Name' }).fill('Cooler');
      await button(asha, 'Next').click();
      await row(asha, 'Brand').click();
      await modal(asha).getByRole('textbox').fill('dai');
      await modal(asha).getByText('Daikin', { exact: true }).click();
      const key = shown(asha).locator('ui-remote-layout button').first();
      // Key presses from earlier entries are already recorded, so the count is taken first and
      // `slice` keeps those made after it.
      const before = (await platform.sent('cloud', 'ircustom')).length;
      await key.click();
      await expect(key).toHaveAttribute('aria-pressed', 'true');
      const sent = (await platform.sent('cloud', 'ircustom')).slice(before);
      expect(sent).toHaveLength(1);
      // In other requests `ir_app` holds the id of a stored remote. This one is still being set
      // up, so there is no id to send, and the entry leaves the page without saving.
      expect(sent[0]!.body).not.toHaveProperty('ir_app');
      await home.openTab(asha, 'Remotes');
    },
  },
  {
    day: 13,
    title: 'Ravi opens a film in its streaming service, and filters the guide by news',
    run: async (home) => {
      const { ravi, platform } = home;
      await home.openGuide(ravi);
      // Set after the guide has opened and before the programme's details are asked for. The
      // pattern replaces a list of sources up to its first closing bracket, wherever one occurs in
      // the answer, so whichever card comes first offers the same single service.
      await ravi.route(/epg\/program/, async (route) => {
        const response = await route.fetch();
        const body = (await response.text()).replace(
          /"sources":\[[^\]]*\]/g,
          '"sources":[{"type":"full","source":"erosnow:movie/5"}]',
        );
        await route.fulfill({ response, body });
      });
      const card = shown(ravi).locator('guide-card:visible').first();
      await card.getByRole('button').click();
      await card.getByRole('button', { name: 'MORE' }).click();
      await button(ravi, 'Eros Now').click();
      // Reads the newest link that the phone was asked to open. Turning the record into text lets
      // the check find the address in whichever field holds it; the source `movie/5` must reappear
      // at its end.
      const opened = async () => (await platform.sent('phone', 'link')).at(-1);
      await expect
        .poll(async () => JSON.stringify(await opened()))
        .toContain('erosnow.com/movie/5');
      await home.closeModals(ravi);
      // The edited answers must stop here, since the second half filters the guide by its real
      // programmes.
      await ravi.unrouteAll();

      const filters = button(ravi, 'Filters');
      // Leaves the guide with the chosen category applied, and can be called again to replace it.
      // Choosing All at the end takes the filter off.
      const selectCategory = async (category: string) => {
        await filters.click();
        await ravi.getByRole('button', { name: 'Category' }).click();
        await ravi.getByRole('alertdialog').getByRole('radio', { name: category }).click();
        await answerDialog(ravi, 'Ok', 'Select a Category');
      };
      await selectCategory('News');
      await expect(filters).toHaveAccessibleDescription('Some programs are left out');
      await selectCategory('All');
    },
  },
  {
    day: 13,
    title: 'Ravi pairs a television with the set-top box once, and then opens its remote',
    run: async (home) => {
      const { ravi } = home;
      await home.openGuide(ravi);
      await button(ravi, 'Remote').click();
      await button(ravi, 'Television Remote').click();
      // The search is limited to the dialog, and the choice must be checked before Ok is pressed,
      // so that the dialog is not confirmed without a television.
      const choice = ravi.getByRole('alertdialog').getByRole('radio', { name: 'Living Room TV' });
      await choice.click();
      await expect(choice).toBeChecked();
      await answerDialog(ravi, 'Ok', 'Living Room TV');
      await expect(title(ravi)).toHaveText('Living Room TV');
      // The second visit goes through no dialog: the remote must open directly and name the
      // television paired before.
      await home.openGuide(ravi);
      await button(ravi, 'Remote').click();
      await expect(shown(ravi)).toContainText('Current Paired TV is Living Room TV');
      await home.closeModals(ravi);
    },
  },
  {
    day: 13,
    title: 'Ravi reads a support answer with its formatting',
    run: async (home) => {
      const { ravi, platform } = home;
      const answer = '<p style="text-align: center">Press <b style="color: #c00">twice</b></p>';
      const faq = [{ question: 'How is it reset?', answer }];
      await home.openTab(ravi, 'Settings');
      for (const name of ['FAQ & Tutorial', 'FAQ']) await button(ravi, name).click();
      // The answer is set before the topic is opened, so the topic's questions come from it.
      await platform.post('fault', { path: 'faq/get_range', status: 200, body: { faq } });
      await button(ravi, 'Infrared Blaster').click();
      await shown(ravi).getByText('How is it reset?').click();
      const bold = shown(ravi).locator('b', { hasText: 'twice' });
      await expect(bold).toHaveCSS('font-weight', '700');
      // Compares with the colour of the surrounding page and not with a fixed value. If the style
      // were stripped, the bold text would inherit the surrounding colour and this would fail.
      await expect(bold).not.toHaveCSS(
        'color',
        await shown(ravi).evaluate((it) => getComputedStyle(it).color),
      );
      await expect(shown(ravi).locator('.answer p')).toHaveCSS('text-align', 'center');
    },
  },
  {
    day: 14,
    title:
      'Asha touches two tags while a list is open, and one screen shows both until a notification arrives',
    run: async (home) => {
      const { asha } = home;
      const { switch_appliances } = await home.findDevice('Living Room Board');
      // The same index is used for the switch record and for its relay, so this reads the state of
      // the switch that the tag names.
      const fan = async () => (await home.findDevice('Living Room Board')).state.switch!.relays[1];
      const tag = { app: 'debrom', switch_id: switch_appliances[1]!._id, room_id: 'living-room' };
      const screen = asha.locator('page-nfc-screen');
      await home.openTab(asha, 'Home');
      await asha.getByRole('button', { name: /^Notifications/ }).click();
      await expect(asha.locator('notifications-card').first()).toBeVisible();
      // The tag first turns the fan on and then off, so the relay has to change at both touches.
      // On the second pass the count of one shows that the open screen was used again and no other
      // was put on top.
      for (const switch_status of [1, 0]) {
        await home.sendPhoneEvent(asha, { nfc: { ...tag, switch_status } });
        await expect.poll(fan).toBe(switch_status);
        await expect(screen.locator('h2')).toHaveText('Success!');
        await expect(screen).toHaveCount(1);
        // Earlier events belong to the same touch.
        await asha.clock.fastForward(600);
      }
      await home.sendPhoneEvent(asha, { notification: { title: 'Somebody wants to join' } });
      // The notification must close the tag screen and leave the list below it open, as it was
      // before the first touch.
      await expect(screen).toHaveCount(0);
      await expect(asha.locator('notifications-card').first()).toBeVisible();
      await home.closeModals(asha);
    },
  },
  {
    day: 14,
    title: 'the list behind a counter follows the lamps that Ravi switches',
    run: async (home) => {
      const { asha, ravi } = home;
      // Gives the relay's number and not a boolean: 0 is off and 1 is on.
      const isFanOn = async () =>
        (await home.findDevice('Living Room Board')).state.switch!.relays[1];
      await home.openRoom(ravi, 'Living Room');
      // The fan may be in either state when the entry begins, so it is pressed only if it is on.
      // The steps that follow count on starting from off.
      if (await isFanOn()) await switchButton(ravi, 'Fan').click();
      await expect.poll(isFanOn).toBe(0);
      await home.openTab(asha, 'Home');
      await shown(asha)
        .getByRole('button', { name: /Turned On/ })
        .click();
      const fan = shown(asha).locator('ion-item', { hasText: /^Fan/ });
      // The list must be without the fan first, so that the later count of one can be credited to
      // Ravi's switch. Asha's page is not touched between the changes.
      await expect(fan).toHaveCount(0);
      await switchButton(ravi, 'Fan').click();
      await expect(fan).toHaveCount(1);
      await switchButton(ravi, 'Fan').click();
      await expect(fan).toHaveCount(0);
      await home.closeModals(asha);
    },
  },
  {
    day: 14,
    title: 'a ticket with an invalid number and time shows neither',
    run: async (home) => {
      const { ravi, platform } = home;
      // The number and the time are objects, which cannot be shown as such, while the status and
      // title are valid and must still appear.
      const invalidTicket = {
        _id: 'odd',
        ticket_number: { of: 7 },
        createdAt: {},
        status: 'pending',
      };
      const body = [{ ...invalidTicket, title: 'Fuse Replacement' }];
      await home.openTab(ravi, 'Settings');
      await button(ravi, 'Support').click();
      await platform.post('fault', { path: 'opsupport', status: 200, body });
      await button(ravi, 'Raise a Complaint').click();
      const ticket = shown(ravi).locator('ion-item', { hasText: 'Fuse Replacement' });
      // The pattern covers the whole text of the row. Nothing but spaces may stand between the
      // number sign and the bullet, so an object turned into text or a failed date would not
      // match.
      await expect(ticket).toHaveText(/^\s*Fuse Replacement\s*#\s*•\s*Pending\s*$/);
    },
  },
  {
    day: 14,
    title: 'a remote that opens late does not take Ravi away from another tab',
    run: async (home) => {
      const { ravi } = home;
      await home.openTab(ravi, 'Remotes');
      await home.setDeviceState('Living Room Blaster', { broker: false });
      // Holds the answer that opening the remote waits for, so Ravi can be on the Home tab before
      // it arrives. Releasing it afterwards lets the late opening go on while another tab is in
      // use.
      const release = await holdAnswer(ravi, /\/api\/switch/);
      await tile(ravi, 'Living Room TV').getByRole('button').click();
      await tabButton(ravi, 'Home').click();
      await release();
      await home.setDeviceState('Living Room Blaster', { broker: true });
      // Opening and closing this list shows that Home still responds after the release, and gives
      // a late change of page time to appear before the address is checked.
      await shown(ravi)
        .getByRole('button', { name: /Turned On/ })
        .click();
      await home.closeModals(ravi);
      await expect(ravi).toHaveURL(/app\/home$/);
    },
  },
];
