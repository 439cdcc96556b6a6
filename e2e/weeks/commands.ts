/*
 * Scenarios about commands whose answers are late, lost or overtaken by another command. Faults on
 * the platform, routes on a page and devices that leave the LAN create these cases, and the home's
 * clock is moved forward to reach the app's time limits without waiting for them. The scenarios
 * then compare what the phone claims with what the device did: a lost command must not be reported
 * as done, must not be repeated behind the user's back, and must not hold up the next one.
 */
import type { Page, Request } from '@playwright/test';
import {
  answerDialog,
  button,
  dialog,
  dismissLoader,
  expect,
  holdAnswer,
  modal,
  segment,
  shown,
  switchButton,
  tapInModal,
  tile,
  title,
  toast,
} from '../app.ts';
import type { Scenario, Household } from './household.ts';

const status = (page: Page) => modal(page).getByRole('status');

/** Matching requests get no answer until the returned call. */
async function blockRequests(page: Page, path: RegExp) {
  // The handler never answers or continues the request, so it stays pending.
  await page.route(path, () => undefined);
  return () => page.unroute(path);
}

/** Sends a command that gets no answer, and waits until the phone cancels it. */
async function loseCommand(
  home: Household,
  page: Page,
  path: RegExp,
  sendCommand: () => Promise<void>,
) {
  const matches = (request: Request) => path.test(request.url());
  // The order matters: the block and the listener for the cancelled request must both exist before
  // the command is sent.
  const restore = await blockRequests(page, path);
  const cancelled = page.waitForEvent('requestfailed', matches);
  // The clock moves by one minute only after the request has left the page. Moved earlier, it
  // could not run out the time limit of a request that does not exist yet.
  const failed = Promise.all([page.waitForRequest(matches), sendCommand()]).then(() =>
    home.advanceHours(1 / 60),
  );
  await Promise.all([failed, cancelled]);
  // The block ends only after the cancellation, so later commands reach the platform again.
  await restore();
}

/** Each command ends with its own result. */
export const commands: Scenario[] = [
  {
    day: 2,
    title: 'Asha’s "Lock" hangs while Ravi unlocks the front door, and is not reported as locked',
    run: async (home) => {
      const { asha, ravi, platform } = home;
      // Both phones have the lock open before the fault is set, so opening it is not affected.
      await home.openLock(asha, 'Front Door');
      await home.openLock(ravi, 'Front Door');
      await platform.post('fault', { path: 'deviceevents/lock/operate', hang: true });
      await tapInModal(asha, 'Lock');
      // Ravi must act after Asha's command is on its way; this text shows that it is.
      await expect(modal(asha)).toContainText('Connecting');
      await tapInModal(ravi, 'Unlock');
      await expect(status(ravi)).toContainText('Unlocked');
      // The text names no state. Ravi has unlocked the door in the meantime, so "Locked" would be
      // wrong.
      await expect(status(asha)).toContainText('The lock was operated');
      // Outdated results are hidden.
      await expect(async () => {
        // Every attempt moves the clock by another six minutes and then gives each page half a
        // second to hide its result. The attempts repeat until both are gone.
        await home.advanceHours(0.1);
        for (const page of [asha, ravi])
          await expect(status(page)).toHaveCount(0, { timeout: 500 });
      }).toPass();
      await home.both(async (page) => {
        await expect(
          modal(page).getByRole('button', { name: 'Unlock', exact: true }),
        ).toBeVisible();
        await home.closeModals(page);
      });
    },
  },
  {
    day: 3,
    title: 'after a lost "Unlock" Asha has to ask the back door for its state',
    run: async (home) => {
      const { asha, ravi, platform } = home;
      platform.expectLog(/ERR_FAILED/);
      const operatePath = /gateway\/tp1/;
      await home.openLock(asha, 'Back Door');
      // Only the first request is aborted, so the "Lock" further down gets through.
      await asha.route(operatePath, (route) => route.abort(), { times: 1 });
      await tapInModal(asha, 'Unlock');
      await expect(modal(asha)).toContainText('It is not known whether the lock has obeyed');
      await tapInModal(asha, 'Go Back');
      await tapInModal(asha, 'Lock');
      await expect(modal(asha)).toContainText('The lock was operated');
      // Ravi unlocks after Asha has locked. The state she asks for is therefore the opposite of
      // her own last command, and can only come from the lock.
      await home.openLock(ravi, 'Back Door');
      await tapInModal(ravi, 'Unlock');
      await expect(status(ravi)).toContainText('Unlocked');
      await tapInModal(asha, 'Ask the Lock');
      await expect(status(asha).filter({ hasText: 'Unlocked' })).toBeVisible();
      await Promise.all([asha, ravi].map((page) => home.closeModals(page)));
    },
  },
  {
    day: 4,
    title:
      'a lost command to turn off the living room is not carried out after Ravi turns on the fan',
    run: async (home) => {
      const { asha, ravi, platform } = home;
      platform.expectLog(/ERR_CONNECTION/);
      // Relay 1 of this board is the fan; relay 0 is the ceiling light.
      const fan = async () => (await home.findDevice('Living Room Board')).state.switch!.relays[1];
      const boards = ['Living Room Board', 'Living Room Dimmer'];
      // Both boards of the room leave the LAN while the command is lost, and return before Ravi
      // uses the fan.
      for (const name of boards) await home.setDeviceState(name, { lan: false });
      await home.openTab(asha, 'Devices');
      await tile(asha, 'Living Room').getByRole('button', { name: 'Switch Off' }).click();
      // Confirming the dialog is what sends the command, so it has to happen inside loseCommand.
      await loseCommand(home, asha, /turnoff_room/, () =>
        answerDialog(asha, 'Switch Off', 'this switches off all'),
      );
      await expect(asha.getByText('See whether it worked')).toBeVisible();
      for (const name of boards) await home.setDeviceState(name, { lan: true });
      await home.openRoom(ravi, 'Living Room');
      await switchButton(ravi, 'Fan').click();
      await expect(switchButton(ravi, 'Fan')).toHaveAttribute('aria-pressed', 'true');
      // Six minutes give a command that was kept for later the time to be sent. The fan must still
      // be on afterwards.
      await home.advanceHours(0.1);
      expect(await fan()).toBe(1);
    },
  },
  {
    day: 4,
    title: 'Asha’s lost "on" is not carried out after she turns the fan on and off',
    run: async (home) => {
      const { asha, platform } = home;
      const relays = async () => (await home.findDevice('Living Room Board')).state.switch!.relays;
      const isOn = (on: boolean) =>
        expect(switchButton(asha, 'Fan')).toHaveAttribute('aria-pressed', String(on));
      // A report from the device sets a known start with all relays off, whatever earlier
      // scenarios have left.
      await platform.post('report', {
        device: (await home.findDevice('Living Room Board')).wd_id,
        payload: { relays: [0, 0, 0] },
      });
      await home.openRoom(asha, 'Living Room');
      await isOn(false);
      // The board does not answer on the LAN at all, as opposed to being absent from it with
      // false.
      await home.setDeviceState('Living Room Board', { lan: 'hang' });
      await loseCommand(home, asha, /deviceevents\/switch$/, () =>
        switchButton(asha, 'Fan').click(),
      );
      // The lost tap has to be over before the next one, or the taps below would meet a busy
      // switch.
      await expect(switchButton(asha, 'Fan')).toHaveAttribute('aria-busy', 'false');
      await home.setDeviceState('Living Room Board', { lan: true });
      for (const on of [true, false]) {
        await switchButton(asha, 'Fan').click();
        await isOn(on);
      }
      await home.advanceHours(0.1);
      // A late repeat of the lost "on" would show as a 1 in the middle.
      expect(await relays()).toEqual([0, 0, 0]);
    },
  },
  {
    day: 5,
    title:
      'Asha’s "on" is carried out late, after she has turned the fan on and off, and she reads it',
    run: async (home) => {
      const { asha, platform } = home;
      platform.expectLog(/ERR_CONNECTION/);
      const path = 'deviceevents/switch';
      // The pattern is anchored at both ends, so other paths that merely contain this one are not
      // counted.
      const sent = async () => (await platform.sent('cloud', `^${path}$`)).length;
      const { wd_id: device } = await home.findDevice('Living Room Board');
      const fan = switchButton(asha, 'Fan');
      await platform.post('report', { device, payload: { relays: [0, 0, 0] } });
      await home.setDeviceState('Living Room Board', { lan: false });
      await home.openRoom(asha, 'Living Room');
      await expect(fan).toHaveAttribute('aria-pressed', 'false');
      const before = await sent();
      // The platform holds the command for four seconds. It has arrived by then, as the count
      // shows, but the phone gets no answer.
      await platform.post('fault', { path, holdMs: 4000 });
      await fan.click();
      await expect.poll(sent).toBe(before + 1);
      // Ten seconds pass on the home's clock, after which the phone has given up and the switch is
      // free again.
      await home.advanceHours(10 / 3600);
      await expect(fan).toHaveAttribute('aria-busy', 'false');
      for (const on of [true, false]) {
        await fan.click();
        await expect(fan).toHaveAttribute('aria-pressed', String(on));
      }
      // The held "on" takes effect after the later "off", so Asha has to be told. The wait of ten
      // seconds is longer than the hold of four.
      await expect(toast(asha, 'may have taken effect late')).toBeVisible({ timeout: 10_000 });
      // The three are the held "on", and the "on" and "off" after it. The app must not send a
      // correction by itself.
      expect(await sent()).toBe(before + 3);
      await expect(fan).toHaveAttribute('aria-pressed', 'true');
      // The switch shows the real state again, so a single tap is enough to turn the fan off.
      await fan.click();
      await expect(fan).toHaveAttribute('aria-pressed', 'false');
      expect((await home.findDevice('Living Room Board')).state.switch!.relays).toEqual([0, 0, 0]);
      await home.setDeviceState('Living Room Board', { lan: true });
    },
  },
  {
    day: 5,
    title: 'Asha reads that her tap was lost, although Ravi has switched another lamp of the board',
    run: async (home) => {
      const { asha, ravi, platform } = home;
      platform.expectLog(/ERR_CONNECTION/);
      const path = /deviceevents\/switch$/;
      const fan = switchButton(asha, 'Fan');
      await home.setDeviceState('Living Room Board', { lan: false });
      await home.both((page) => home.openRoom(page, 'Living Room'));
      // Only Asha's page is blocked; Ravi's command for the same board gets through.
      const restore = await blockRequests(asha, path);
      await Promise.all([asha.waitForRequest(path), fan.click()]);
      await expect(fan).toHaveAttribute('aria-busy', 'true');
      await switchButton(ravi, 'Ceiling Light').click();
      // News of the board ends the busy state of Asha's fan, although it came from Ravi's lamp.
      await expect(fan).toHaveAttribute('aria-busy', 'false');
      await home.advanceHours(1 / 60);
      // The change of another lamp must not pass for the answer to her tap, so the warning still
      // has to appear.
      await expect(toast(asha, 'See whether it worked')).toBeVisible();
      await restore();
      await home.setDeviceState('Living Room Board', { lan: true });
    },
  },
  {
    day: 5,
    title: 'Ravi’s spoken "off" does not wait for the lost answer to his "on"',
    run: async (home) => {
      const { ravi, platform } = home;
      // Replays the latest shortcut that the app has donated under these words. It must have been
      // donated before, by an earlier use of the fan; otherwise nothing is found and the scenario
      // fails here.
      const runShortcut = async (words: string) => {
        const shortcuts = await platform.sent('phone', 'donate-shortcut');
        const { userInfo } = shortcuts.findLast(({ title: said }) => said === words)!;
        await home.sendPhoneEvent(ravi, { shortcut: null });
        await home.sendPhoneEvent(ravi, { shortcut: userInfo });
      };
      const countCommands = async () =>
        (await platform.sent('cloud', 'deviceevents/switch$')).length;
      const before = await countCommands();
      await home.openTab(ravi, 'Home');
      await platform.post('fault', { path: 'deviceevents/switch', hang: true });
      await runShortcut('Turn on Fan in Living Room');
      // The "on" must have reached the platform, and so be waiting for its answer, before "off" is
      // spoken.
      await expect.poll(countCommands).toBeGreaterThan(before);
      await runShortcut('Turn off Fan in Living Room');
      // The clock is not moved in this scenario, so the reply cannot come from the first command
      // running out of time.
      await answerDialog(ravi, 'Okay', 'Turned off Fan');
      expect((await home.findDevice('Living Room Board')).state.switch!.relays[1]).toBe(0);
    },
  },
  {
    day: 8,
    title: 'Asha changes colours while an answer is lost, and the light ends with the last one',
    run: async (home) => {
      const { asha, platform } = home;
      const path = 'deviceevents/light_actions';
      const sent = async () => (await platform.sent('cloud', path)).length;
      await home.openRoom(asha, 'Bedroom');
      await switchButton(asha, 'Bedside Light').click();
      await modal(asha).locator('ion-segment-button', { hasText: 'Color' }).click();
      const before = await sent();
      // Set after the count and before the first key, so that the answer to the first colour is
      // the one that is lost.
      await platform.post('fault', { path, hang: true });
      const wheel = modal(asha).getByRole('slider', { name: 'Color', exact: true });
      await wheel.press('ArrowRight');
      await expect.poll(sent).toBe(before + 1);
      await wheel.press('ArrowRight');
      await wheel.press('ArrowRight');
      // Two more key presses lead to just one more request: while an answer is pending, the newest
      // colour waits and replaces the one before it.
      await expect.poll(sent).toBe(before + 2);
      // The body of the last request holds the colour that the light must end with.
      const { value } = (await platform.sent('cloud', path)).at(-1)!.body as { value: string };
      await home.closeModals(asha);
      await home.advanceHours(0.05);
      expect((await home.findDevice('Bedside Light')).state.color).toMatchObject({ c: value });
      // After three more minutes the lost colour has not been sent again, which would have
      // overwritten the last one.
      expect(await sent()).toBe(before + 2);
    },
  },
  {
    day: 8,
    title: 'Asha plays "Good Night" while "Movie Night" is pending, and both are played',
    run: async (home) => {
      const { asha, platform } = home;
      const card = (name: string) => shown(asha).getByRole('button', { name });
      const play = async (name: string) => {
        // Tapping the card opens a group of keys with the scene's name, and Play is one of them.
        await card(name).click();
        const keys = shown(asha).getByRole('group', { name, exact: true });
        await keys.getByRole('button', { name: 'Play' }).click();
      };
      await home.openTab(asha, 'Scenes');
      await segment(asha, 'Scenes').click();
      const release = await holdAnswer(asha, /scenes\/trigger/);
      await play('Movie Night');
      // The loader of the pending scene covers the screen and has to go before another card can be
      // tapped.
      await dismissLoader(asha);
      await play('Good Night');
      // The answer for Movie Night is still held, so this toast belongs to Good Night. The first
      // card must stay busy until its own answer is released.
      await expect(toast(asha, 'Scene Activated')).toBeVisible();
      await expect(card('Movie Night')).toHaveAttribute('aria-busy', 'true');
      await release();
      await expect(card('Movie Night')).toHaveAttribute('aria-busy', 'false');
      const played = await platform.sent('cloud', 'scenes/trigger');
      // Earlier scenarios may have played scenes too, so just the last two are compared. They
      // arrive in the order of the taps, even though the first answer comes last.
      expect(played.slice(-2).map(({ body }) => (body as { sceneId: string }).sceneId)).toEqual([
        'movie-night',
        'good-night',
      ]);
    },
  },
  {
    day: 9,
    title: 'Asha sends the same message twice, and only the failed one can be sent again',
    run: async (home) => {
      const { asha, platform } = home;
      platform.expectLog(/status of 500/);
      const sendMessage = async () => {
        await button(asha, 'Send New Message').click();
        await dialog(asha).getByRole('textbox', { name: 'Enter your message' }).fill('Hello');
        await answerDialog(asha, 'Send', 'message');
      };
      const open = () =>
        shown(asha)
          .getByRole('button', { name: /No Notifications/ })
          .click();
      // Both messages have the same text, so the bubbles can be told apart only by their number
      // and by the button to send again.
      const ownMessages = asha.locator('support-chat-bubble').filter({ hasText: 'Hello' });
      await home.openTab(asha, 'Settings');
      await button(asha, 'Support').click();
      await button(asha, 'Raise a Complaint').click();
      await open();
      await sendMessage();
      await expect(ownMessages).toHaveCount(1);
      await platform.post('fault', { path: 'opsupport/comment', status: 500 });
      await sendMessage();
      await answerDialog(asha, 'Okay');
      await home.closeModals(asha);
      // The ticket is closed and opened again, so the failed message has to be kept beyond the
      // open dialog.
      await open();
      await expect(ownMessages).toHaveCount(2);
      await button(asha, 'Not sent. Send again').click();
      // One tap removes the last such button. If the message that had arrived offered it as well,
      // one would be left.
      await expect(button(asha, 'Not sent. Send again')).toHaveCount(0);
      // The message sent again takes the place of the failed one; a third bubble would mean that
      // it was added.
      await expect(ownMessages).toHaveCount(2);
      await home.closeModals(asha);
      await expect(title(asha)).toHaveText(/Tickets|Complaint/);
    },
  },
];
