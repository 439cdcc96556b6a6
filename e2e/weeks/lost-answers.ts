/*
 * Puts the application through answers that are lost, refused or late, outside the lock screens,
 * and checks that what a phone shows agrees with what the platform has recorded. Disturbances come
 * in two forms: a fault posted to the platform, where the request still arrives there, and a
 * Playwright route or held answer on one phone. Either has to be set up before the tap that sends
 * the request, and the expected log patterns are registered before the errors appear. Scenarios
 * share one household, so several of them undo their changes, such as Ravi's password or the
 * second set-top box.
 */
import type { Page } from '@playwright/test';
import {
  answerDialog,
  button,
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
import { row } from './household.ts';
import type { Scenario, Household } from './household.ts';

/**
 * Returns right after the last tap without waiting for a result, so that a caller can hold the
 * answer and act in the meantime.
 */
async function submitPassword(home: Household, page: Page, from: string, to: string) {
  await home.openTab(page, 'Settings');
  await button(page, 'Profile Settings').click();
  await button(page, 'View Profile').click();
  await button(page, 'Change Password').click();
  // The keys are the labels of the text boxes; the new password goes into two of them.
  const fields = { 'Present Password': from, 'New Password': to, 'Re-enter Password': to };
  for (const [name, text] of Object.entries(fields))
    await shown(page).getByRole('textbox', { name, exact: true }).fill(text);
  await button(page, 'Update Password').click();
}

/**
 * For a change that must be reported as successful, even when its answer was lost on the way.
 * Waiting for the profile page makes sure that the form has closed.
 */
async function changePassword(home: Household, page: Page, from: string, to: string) {
  await submitPassword(home, page, from, to);
  await expect(toast(page, 'Password Updated')).toBeVisible();
  await expect(title(page)).toHaveText('Profile');
}

/**
 * After a lost answer the application asks for the result before it reverts or reports anything.
 */
export const lostAnswers: Scenario[] = [
  {
    day: 3,
    title:
      'Asha cancels a schedule’s run, the answer is lost, and only the remaining action is offered',
    run: async (home) => {
      const { asha, platform } = home;
      platform.expectLog(/ERR_EMPTY_RESPONSE/);
      // Reads the platform's records on each call and counts the runs of this one schedule, so
      // that other schedules cannot disturb the comparison.
      const runs = async () =>
        (await platform.world()).runs.filter(({ of }) => of === 'porch-at-dusk').length;
      const before = await runs();
      // At 18:27 the run is still ahead, so its notice offers "Cancel".
      await home.advanceToTime(18, 27);
      await home.openTab(asha, 'Home');
      await asha.getByRole('button', { name: /^Notifications/ }).click();
      const notice = asha.locator('notifications-card', { hasText: 'about to run' }).first();
      // The platform carries out the dismissal, but the phone gets an empty response. Planted just
      // before the tap, so that this request is the one affected.
      await platform.post('fault', { path: 'schedules/dismiss_schedule', lost: true });
      await notice.getByRole('button', { name: 'Cancel' }).click();
      // "Cancel" has to disappear although its answer never came; the one button left is the
      // remaining action.
      await expect(notice.getByRole('button')).toHaveCount(1);
      await home.closeModals(asha);
      // 33 minutes later the announced run would have been recorded. An unchanged count proves
      // that the cancellation took effect and not just the button's disappearance.
      await home.advanceToTime(19);
      expect(await runs()).toBe(before);
    },
  },
  {
    day: 4,
    title: 'Asha removes a reminder, the answer is lost, and the reminder is shown as removed',
    run: async (home) => {
      const { asha, platform } = home;
      await home.openGuide(asha);
      await segment(asha, 'LATER').click();
      const card = shown(asha)
        .locator('guide-card:visible')
        .filter({ hasNotText: /Kestrel/ })
        .first();
      // Read before the card is opened, so that the title of the next page can prove that it
      // belongs to this programme.
      const name = await card.locator('p').innerText();
      await card.getByRole('button').click();
      await card.getByRole('button', { name: 'MORE' }).click();
      await expect(title(asha)).toHaveText(name);
      await button(asha, 'Set Reminder').click();
      await expect(toast(asha, 'Reminder added for')).toBeVisible();
      platform.expectLog(/ERR_EMPTY_RESPONSE/);
      // Planted after the reminder was added in the normal way, because a lost answer is wanted
      // for the removal alone.
      await platform.post('fault', { path: 'epg/reminder', method: 'POST', lost: true });
      await button(asha, 'Reminder Set').click();
      await expect(button(asha, 'Set Reminder')).toBeVisible();
      // An empty list is expected, not merely the absence of this programme, so a reminder left by
      // another scenario would fail here too.
      expect((await platform.world()).reminders).toEqual([]);
      await home.closeModals(asha);
    },
  },
  {
    day: 4,
    title: 'a colour that the bedside light refuses is reverted',
    run: async (home) => {
      const { asha, platform } = home;
      platform.expectLog(/status of 424/);
      await home.openRoom(asha, 'Bedroom');
      const icon = tile(asha, 'Bedside Light').locator('.ring i');
      // Takes the colour as the browser renders it, which allows a comparison without knowing how
      // the tile sets it.
      const readColour = () => icon.evaluate((it) => getComputedStyle(it).color);
      const before = await readColour();
      await switchButton(asha, 'Bedside Light').click();
      await modal(asha).locator('ion-segment-button', { hasText: 'Color' }).click();
      const wheel = modal(asha).getByRole('slider', { name: 'Color', exact: true });
      // The wheel's spoken value serves as its position: it must change after the key press and
      // return after the refusal.
      const previous = (await wheel.getAttribute('aria-valuetext'))!;
      await platform.post('fault', { path: 'deviceevents/light_actions', status: 424 });
      await wheel.press('ArrowRight');
      // The new colour shows before the light has answered. Without this step, a wheel that never
      // moved would pass the check for the revert.
      await expect(wheel).not.toHaveAttribute('aria-valuetext', previous);
      await answerDialog(asha, 'Okay', 'Device Unreachable');
      await expect(wheel).toHaveAttribute('aria-valuetext', previous);
      await home.closeModals(asha);
      // The tile behind the dialog has a colour of its own, which has to be back as well.
      expect(await readColour()).toBe(before);
    },
  },
  {
    day: 5,
    title: 'the heater gets a new secret in its setup, which the cloud receives later',
    run: async (home) => {
      const { asha, platform } = home;
      platform.expectLog(/WebSocket|broker|ERR_|status of 500/);
      const { wd_id, cs } = await home.findDevice('Water Heater');
      // Lists the bodies that reached the platform. Requests answered by a route inside the
      // browser do not appear here.
      const sentSecrets = async () =>
        (await platform.sent('cloud', 'updatecs')).map(({ body }) => body);
      await platform.ask('asha', 'deviceevents/rpc', { wd_id, action: 'delDevice' });
      await home.openSettingsList(asha, 'Devices');
      await button(asha, 'Water Heater').click();
      await shown(asha).getByRole('button', { name: 'Configure Device' }).click();
      // Puts the phone on the heater's own network, whose name ends with the device's wd_id.
      await home.sendPhoneEvent(asha, { wifi: { ssid: `DEBROM-${wd_id}` } });
      await modal(asha).getByRole('checkbox').click();
      await tapInModal(asha, 'Next');
      await modal(asha).getByText('Lake House', { exact: true }).click();
      await asha.getByRole('alertdialog').getByPlaceholder('Password').fill('open-sesame');
      await answerDialog(asha, 'Okay');
      await answerDialog(asha, 'Confirm Password', 'Confirm Password');
      await expect(modal(asha)).toContainText('Getting Confirmation');
      // Playwright answers this request itself, so the platform never receives it. That is why
      // sentSecrets is still empty after the setup has failed.
      await asha.route(/updatecs/, (route) => route.fulfill({ status: 500 }));
      // 36 seconds pass on all clocks, after which the setup gives up waiting.
      await home.advanceHours(0.01);
      await expect(modal(asha)).toContainText('Configuration failed');
      // It takes two taps to leave: the first "Cancel" goes back to the WiFi step, the second asks
      // for confirmation.
      for (const on of ['1. Connect to Device WiFi', '']) {
        await tapInModal(asha, 'Cancel');
        if (on) await expect(modal(asha).locator('ion-title')).toHaveText(on);
        else await answerDialog(asha, 'Exit', 'Exit Setup?');
      }
      expect(await sentSecrets()).toEqual([]);
      // Has to go before the clocks advance, or the later attempt would be answered with 500 as
      // well.
      await asha.unroute(/updatecs/);
      await home.advanceHours(1);
      // Exactly one request may have arrived, with these two fields and nothing else; a second
      // delivery would make the list too long.
      await expect.poll(sentSecrets).toEqual([{ cs, device_id: wd_id }]);
    },
  },
  {
    day: 5,
    title:
      'a second set-top box has its own channel numbers, which are loaded again after a failure',
    run: async (home) => {
      const { asha, platform } = home;
      platform.expectLog(/status of 500/);
      const { ir_appliances } = await platform.world();
      // The copy leaves out _id, so that it does not claim the identity of the first box. Its
      // other properties stay, except for the name and provider set below, which win because they
      // follow the spread.
      const { _id, ...box } = ir_appliances.find(({ type }) => type === 'Set Top Box')!;
      const second = { ...box, name: 'Coast Box', stb_provider_id: 'provider-3' };
      await platform.ask('ravi', 'ir_appliances/new', second);
      await home.openTab(asha, 'Remotes');
      // Ravi's account added the box without Asha's phone taking part, so her phone is woken
      // before the new tile is looked for.
      await home.wake(asha);
      // Fails the first request for this provider's channel numbers. Because of the limit of one,
      // the next request goes through to the platform.
      await asha.route(
        /provider_channel_map.*provider-3/,
        (route) => route.fulfill({ status: 500 }),
        {
          times: 1,
        },
      );
      await home.openGuide(asha, 'Coast Box');
      await segment(asha, 'GUIDE').click();
      // Picks an entry whose text ends in exactly three digits: "News 204" matches, "News 1204"
      // does not. Finding one shows that the numbers were loaded after the failure.
      const channel = shown(asha)
        .locator('guide-channel-entry:visible', { hasText: /\D\d{3}$/ })
        .first();
      const countRequests = async () => (await platform.sent('cloud', 'switch_to_channel')).length;
      const before = await countRequests();
      await channel.getByRole('button', { name: /^Watch/ }).click();
      await expect.poll(countRequests).toBe(before + 1);
      // Deletes the extra box again, so that later scenarios find the remotes as they were.
      await home.openSettingsList(asha, 'Remotes');
      await row(asha, 'Coast Box').click();
      await button(asha, 'Delete Remote').click();
      await answerDialog(asha, 'Delete', 'Are you sure');
    },
  },
  {
    day: 6,
    title: 'Ravi changes his password, the answer is lost, and the new one is used from then on',
    run: async (home) => {
      const { ravi, platform } = home;
      platform.expectLog(/ERR_EMPTY_RESPONSE|status of 401/);
      await platform.post('fault', { path: 'users/update_password', lost: true });
      await changePassword(home, ravi, 'sunflower', 'moonflower');
      // Refuses one request, so that the phone has to sign in again. That works if it has stored
      // the new password although the answer to the change was lost.
      await platform.post('fault', { path: 'rooms/allmyrooms', status: 401 });
      await home.openSettingsList(ravi, 'Rooms');
      await expect(button(ravi, 'Kitchen')).toBeVisible();
      // Restores the password that Ravi had before this scenario, this time with an answer.
      await changePassword(home, ravi, 'moonflower', 'sunflower');
    },
  },
  {
    day: 6,
    title: 'a guest signs up, the answers are lost, and the account works',
    run: async (home) => {
      const { asha, platform } = home;
      platform.expectLog(/ERR_EMPTY_RESPONSE|status of 4/);
      // A context of its own has separate cookies and storage, so the guest's sign-up does not
      // touch Asha's session.
      const guest = await (await asha.context().browser()!.newContext()).newPage();
      await guest.goto(`${platform.url}/signup?phone=guest`);
      const texts = {
        Name: 'Zoë Nair',
        Email: 'zoe@maplehouse.example',
        'Mobile Number': '9876543210',
        Password: 'garden-gate',
        'Repeat Password': 'garden-gate',
      };
      // Without exact, "Password" would also match "Repeat Password", and Playwright refuses to
      // fill a locator that finds two boxes.
      for (const [name, text] of Object.entries(texts))
        await shown(guest).getByRole('textbox', { name, exact: true }).fill(text);
      await button(guest, 'Sign Up').click();
      const otp = shown(guest).getByRole('textbox', { name: 'OTP', exact: true });
      await otp.waitFor();
      // The newest code is the guest's. The wait for the OTP box above ensures that it has been
      // issued by now.
      await otp.fill((await platform.world()).codes.at(-1)!.otp);
      await platform.post('fault', { path: 'user/authenticate/register', lost: true });
      await button(guest, 'Submit').click();
      await guest.waitForURL(/\/setup$/);
      await guest.context().close();
    },
  },
  {
    day: 7,
    title: 'lost and refused answers about a lamp and a room are reported correctly',
    run: async (home) => {
      const { asha, platform } = home;
      platform.expectLog(/ERR_EMPTY_RESPONSE|status of 500/);
      const isOn = (name: string, on: boolean) =>
        expect(switchButton(asha, name)).toHaveAttribute('aria-pressed', String(on));
      // Asks the platform each time, so that a later call sees the relays as they are then.
      const relays = async () => (await home.findDevice('Living Room Board')).state.switch!.relays;
      await home.openRoom(asha, 'Living Room');
      const [light] = await relays();
      await platform.post('fault', { path: 'deviceevents/switch', lost: true });
      await switchButton(asha, 'Ceiling Light').click();
      // The lamp may start on or off: a relay of 1 must now read as false, one of 0 as true.
      await isOn('Ceiling Light', !light);
      await expect(asha.getByRole('alertdialog')).toHaveCount(0);
      // Ends with the lamp on in both cases. If it started on, the first tap switched it off and a
      // second is needed; if it started off, it is on already. The check of the room below depends
      // on this.
      if (light) await switchButton(asha, 'Ceiling Light').click();
      await isOn('Ceiling Light', true);

      await home.openTab(asha, 'Devices');
      const busy = { path: 'deviceevents/turnoff_room', status: 500, body: { err: 'Busy' } };
      await platform.post('fault', busy);
      await tile(asha, 'Living Room').getByRole('button', { name: 'Switch Off' }).click();
      await answerDialog(asha, 'Switch Off', 'this switches off all');
      await answerDialog(asha, 'Okay', 'Busy');
      // The refusal is reported once; no second dialog may follow the one just answered.
      await expect(asha.getByRole('alertdialog')).toHaveCount(0);
      // The lamp was on and the room's command was refused, so its relay must still be 1.
      expect((await relays())[0]).toBe(1);
    },
  },
  {
    day: 14,
    title:
      'Leo changes his password and signs out before the answer, and Asha stays signed in on his phone',
    run: async (home) => {
      const { asha, platform } = home;
      const phone = await (await asha.context().browser()!.newContext()).newPage();
      await phone.goto(`${platform.url}/login?phone=leo`);
      await platform.submitSignIn(phone, 'leo');
      // Holds the answer to Leo's change, so that it can arrive after someone else has signed in.
      const release = await holdAnswer(phone, /update_password/);
      await submitPassword(home, phone, 'sunflower', 'moonflower');
      await dismissLoader(phone);
      await home.openTab(phone, 'Settings');
      await shown(phone).getByRole('button', { name: 'Logout' }).click();
      await answerDialog(phone, 'Yes');
      await phone.waitForURL(/login/);
      await platform.submitSignIn(phone, 'asha');
      // Leo's answer arrives during Asha's session. Were his new password stored now, it would
      // replace hers on this phone.
      await release();
      // The phone signs in again with the stored password.
      const signIn = phone.waitForRequest(/user\/authenticate$/);
      // A single 401 forces a new sign-in; the rooms request that follows reaches the platform.
      await phone.route(/allmyrooms/, (route) => route.fulfill({ status: 401 }), { times: 1 });
      await home.openSettingsList(phone, 'Rooms');
      await signIn;
      // The rooms appear if the repeated sign-in succeeded, which requires that Asha's own
      // password is still the stored one.
      await expect(button(phone, 'Kitchen')).toBeVisible();
      await phone.context().close();
    },
  },
];
