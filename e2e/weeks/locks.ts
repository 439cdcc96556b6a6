/*
 * Walks through the door-lock scenarios of the two weeks, driving the lock's screens on Asha's and
 * Ravi's phones and comparing what they show with the device record that the platform keeps. The
 * usual pattern is to disturb something (Bluetooth, an answer, the clock), tap, check the message,
 * and then read the stored credentials, the lock's state or the number of gateway commands. The
 * platform and its clock carry over between scenarios, so the day order matters: the passcode
 * added on day 2 is the one added again on day 10. For the same reason a run lifts its
 * disturbances and closes its modals before it ends.
 */
import type { Page } from '@playwright/test';
import {
  answerDialog,
  button,
  choose,
  expect,
  holdAnswer,
  modal,
  shown,
  tapInModal,
  toast,
} from '../app.ts';
import { intents, loseAnswer, lockEndpoint } from '../locks.ts';
import type { Scenario, Household } from './household.ts';

/** What actually opens the back door. */
const storedCredentials = async (home: Household) =>
  (await home.findDevice('Back Door')).inside!.credentials.map(({ number }) => number);

/**
 * Counting, sending and disturbing gateway commands share this path, so that a planted fault hits
 * the same request that the counter sees.
 */
const gatewayPath = 'userdevices/gateway/tp1';
/**
 * Yields undefined when the record has no lock state, so a comparison with true fails then instead
 * of passing by accident.
 */
const isBackDoorLocked = async (home: Household) =>
  (await home.findDevice('Back Door')).state.lock?.locked;
/**
 * The list is not filtered by phone or by scenario. Callers therefore take the count beforehand
 * and expect a difference: with 4 earlier commands, one tap must give 5.
 */
const countGatewayCommands = async ({ platform }: Household) =>
  (await platform.sent('cloud', gatewayPath)).length;

/** Operates the back door through its gateway, as another phone would. */
async function operateBackDoor(home: Household, isLocked: boolean) {
  // The record's names differ from those the gateway expects: _id is sent as UDid, and home as
  // home_id.
  const { _id: UDid, home: home_id } = await home.findDevice('Back Door');
  // Intent 19 locks and 20 unlocks. The request goes straight to the platform in Ravi's name, so
  // neither phone's screen takes part in it.
  await home.platform.ask('ravi', gatewayPath, { intent: isLocked ? 19 : 20, home_id, UDid });
}

/**
 * Needs the list of passcodes to be open already. It stops after the last "Next" without checking
 * the outcome, because one caller expects an error and the others a success.
 */
async function addPasscode(page: Page, code: string, validity = 'Permanent') {
  await button(page, 'Add Passcode').click();
  // For a permanent passcode the form stays as it opens; another validity has to be chosen before
  // the first "Next".
  if (validity !== 'Permanent') await choose(page, 'Passcode Validity', validity);
  await button(page, 'Next').click();
  await shown(page).getByRole('textbox').fill(code);
  await button(page, 'Next').click();
}

/** Locks and their credentials. */
export const locks: Scenario[] = [
  {
    day: 1,
    title:
      'a passcode that the lock stored without confirming is deleted when Asha opens the lock the next day',
    run: async (home) => {
      const { asha, platform } = home;
      platform.expectLog(/status of 504/);
      await home.openLock(asha, 'Back Door', 'Lock Settings', 'Passcodes');
      await home.sendPhoneEvent(asha, { bluetooth: false });
      // From here the lock stores what it is sent but does not confirm it, which is why the screen
      // reports an error below while the credential exists.
      await home.setDeviceState('Back Door', { lock_trouble: 'mute' });
      await addPasscode(asha, '445566');
      await expect(modal(asha)).toContainText('(ETTFP104)');
      await tapInModal(asha, 'Close');
      await answerDialog(asha, 'Okay', 'It may still open the door.');
      await home.closeModals(asha);
      // Proves the premise of the scenario: the code is in the lock despite the reported error.
      // Without this check, its absence on day 2 would mean nothing.
      expect(await storedCredentials(home)).toContain('445566');

      // Both disturbances end before the next day, so that the phone can reach the lock and get
      // its answers when it deletes the code.
      await home.sendPhoneEvent(asha, { bluetooth: true });
      await home.setDeviceState('Back Door', { lock_trouble: 'none' });
      await home.advanceToDay(2);
      await home.openLock(asha, 'Back Door');
      // The deletion runs in the background after the lock's screen opens, so the record is polled
      // instead of being read once.
      await expect.poll(() => storedCredentials(home)).not.toContain('445566');
      await home.closeModals(asha);
    },
  },
  {
    day: 2,
    title: 'the cleaner gets a passcode for a week',
    run: async (home) => {
      await home.openLock(home.asha, 'Back Door', 'Lock Settings', 'Passcodes');
      // These digits come back on day 10, when this timed passcode has run out.
      await addPasscode(home.asha, '778899', 'Timed');
      await expect(shown(home.asha)).toContainText('Your passcode is successfully added');
      await home.closeModals(home.asha);
    },
  },
  {
    day: 2,
    title: 'a fingerprint with a lost answer is kept, and listed the next day',
    run: async (home) => {
      const { asha, platform } = home;
      // Other scenarios leave credentials behind, so the final check is relative to this count.
      const before = (await storedCredentials(home)).length;
      await home.openLock(asha, 'Back Door', 'Lock Settings', 'Fingerprints');
      // Losing the answer to the listing as well keeps the application from finding out by itself
      // that the fingerprint was added.
      await loseAnswer(asha, platform, [intents.addFingerprint, intents.listFingerprints]);
      await tapInModal(asha, 'Add Fingerprint');
      await tapInModal(asha, 'Next');
      await expect(modal(asha)).toContainText('(ETTFP104)');
      await tapInModal(asha, 'Close');
      await answerDialog(asha, 'Okay', 'The server does not say whether it has listed this');
      // The listing on day 3 uses the same endpoint, and its answer would be lost too if this
      // interception stayed.
      await asha.unroute(`**/${lockEndpoint}`);
      await home.closeModals(asha);
      await home.advanceToDay(3);
      await home.openLock(asha, 'Back Door', 'Lock Settings', 'Fingerprints');
      await expect(modal(asha).getByRole('button', { name: 'My Fingerprint' })).toBeVisible();
      // Exactly one more: with 3 credentials before, 4 are expected. A repeated command that
      // stored the fingerprint twice would give 5.
      expect(await storedCredentials(home)).toHaveLength(before + 1);
      await home.closeModals(asha);
    },
  },
  {
    day: 3,
    title: 'the answer to passage mode is lost, and both phones show the lock’s actual value',
    run: async (home) => {
      const { asha, ravi, platform } = home;
      // A lock without passage mode may have no value here; the double negation makes that false,
      // so it can be compared with isOn.
      const isPassageModeSet = async () => !!(await home.findDevice('Cellar Door')).inside!.passage;
      const mode = (page: Page) => modal(page).getByRole('switch', { name: 'Passage Mode' });
      // Goes through all the menus again, so the switch is judged on a newly opened screen. It
      // leaves that screen open for the next step.
      const expectMode = async (page: Page, isOn: boolean) => {
        await home.openLock(
          page,
          'Cellar Door',
          'Lock Settings',
          'Other Settings',
          'Set Passage Mode',
        );
        await expect(mode(page)).toBeChecked({ checked: isOn });
      };
      await expectMode(asha, false);
      // Asha switches the mode on and Ravi must see it on; then Ravi switches it off and Asha must
      // see it off. Each round starts on the screen that the preceding expectMode left open, and
      // the lock ends with its initial value.
      for (const [page, other, isOn] of [
        [asha, ravi, true],
        [ravi, asha, false],
      ] as const) {
        await modal(page).getByText('Passage Mode', { exact: true }).click();
        await loseAnswer(page, platform, [intents.setPassageMode]);
        await tapInModal(page, 'Save');
        await expect(toast(page, 'Success, Passage Mode set!')).toBeVisible();
        // The toast shows what the application believes; this shows what the lock has really
        // stored.
        expect(await isPassageModeSet()).toBe(isOn);
        await page.unroute(`**/${lockEndpoint}`);
        await home.closeModals(page);
        await expectMode(other, isOn);
      }
      await home.closeModals(asha);
    },
  },
  {
    day: 3,
    title: 'Ravi enables remote unlock, and Asha can still change the lock’s sound',
    run: async (home) => {
      const { asha, ravi } = home;
      const other = ['Lock Settings', 'Other Settings'];
      // Asha's screen opens before Ravi saves, so her own save later starts from a view that is
      // older than his change.
      await home.openLock(asha, 'Cellar Door', ...other, 'Lock Sound');
      await expect(modal(asha).getByRole('switch')).toBeChecked();
      await home.openLock(ravi, 'Cellar Door', ...other, 'Remote Unlock');
      await expect(modal(ravi).getByRole('switch')).not.toBeChecked();
      await modal(ravi).getByText('Remote Unlock', { exact: true }).click();
      await tapInModal(ravi, 'Save');
      await expect(toast(ravi, 'Success, Remote Unlock set!')).toBeVisible();
      await modal(asha).getByText('Lock Audio', { exact: true }).click();
      await tapInModal(asha, 'Save');
      await expect(toast(asha, 'Success, Lock Audio set!')).toBeVisible();
      // The sound was on at the start and was tapped once, so false means that her change reached
      // the lock.
      expect((await home.findDevice('Cellar Door')).inside!.makes_sounds).toBe(false);
      await home.both((page) => home.closeModals(page));
    },
  },
  {
    day: 6,
    title:
      'Asha’s phone sleeps before "Lock" is answered, and does not call the door locked that Ravi has unlocked since',
    run: async (home) => {
      const { asha, ravi } = home;
      const before = await countGatewayCommands(home);
      await home.both((page) => home.openLock(page, 'Back Door'));
      // Must be in place before the tap, or the answer could arrive before it can be held.
      const release = await holdAnswer(asha, /gateway\/tp1/);
      await tapInModal(asha, 'Lock');
      // Makes sure that the command has left the phone before the clocks jump; otherwise the sleep
      // could come before the request.
      await expect.poll(() => countGatewayCommands(home)).toBe(before + 1);
      // 0.01 hours are 36 seconds.
      await home.advanceHours(0.01);
      await tapInModal(ravi, 'Unlock');
      await expect(modal(ravi).getByRole('status')).toContainText('Unlocked');
      // The answer to "Lock" arrives after Ravi has unlocked the door, so showing "Locked" now
      // would be wrong.
      await release();
      await expect(modal(asha)).toContainText('It is not known whether the lock has obeyed');
      await home.both((page) => home.closeModals(page));
    },
  },
  {
    day: 7,
    title:
      'Asha’s "Unlock" hangs, she restarts the application, and after "Lock" she is told to look at the door',
    run: async (home) => {
      const { asha, platform } = home;
      const before = await countGatewayCommands(home);
      await home.openLock(asha, 'Back Door');
      await platform.post('fault', { path: gatewayPath, hang: true });
      await tapInModal(asha, 'Unlock');
      // Reloading too early could cancel the request before the platform has received it.
      await expect.poll(() => countGatewayCommands(home)).toBe(before + 1);
      // Loading the page again discards its memory, so the warning below cannot come from a
      // variable of the old page.
      await asha.goto(platform.url);
      await home.openLock(asha, 'Back Door');
      await tapInModal(asha, 'Lock');
      await expect(modal(asha)).toContainText('An earlier command may still reach the lock.');
      // The gateway carries out the first command late.
      await operateBackDoor(home, false);
      await tapInModal(asha, 'Ask the Lock');
      // The array demands exactly one status with exactly this text, which is stricter than
      // toContainText.
      await expect(modal(asha).getByRole('status')).toHaveText(['Unlocked']);
      await home.closeModals(asha);
    },
  },
  {
    day: 8,
    title:
      'Asha’s phone sleeps while "Unlock" waits for a new sign-in, and the door stays locked when it wakes',
    run: async (home) => {
      const { asha, platform } = home;
      platform.expectLog(/status of 401/);
      // The day before ended with the door unlocked. It has to be locked first, or the last check
      // could not show that "Unlock" had no effect.
      await operateBackDoor(home, true);
      await home.openLock(asha, 'Back Door');
      // Counted after operateBackDoor, so that its command is not mistaken for one from the phone.
      const before = await countGatewayCommands(home);
      await platform.post('fault', { path: gatewayPath, status: 401 });
      const release = await holdAnswer(asha, /user\/authenticate$/);
      // Playwright reports requests made after this call, so the wait has to begin before the tap.
      const signIn = asha.waitForRequest(/user\/authenticate$/);
      await tapInModal(asha, 'Unlock');
      await signIn;
      await home.advanceHours(1);
      await release();
      await expect(modal(asha)).toContainText('(ETC001)');
      // The one command is the refused one. Had the phone repeated it after the late sign-in, the
      // count would be before + 2 and the door open.
      expect(await countGatewayCommands(home)).toBe(before + 1);
      expect(await isBackDoorLocked(home)).toBe(true);
      await home.closeModals(asha);
    },
  },
  {
    day: 9,
    title: 'after a gateway’s failure Ravi reads that the door may have moved, and what to check',
    run: async (home) => {
      const { ravi, platform } = home;
      platform.expectLog(/status of 500/);
      await home.openLock(ravi, 'Back Door');
      await platform.post('fault', { path: 'userdevices/gateway/tp1', status: 500 });
      await tapInModal(ravi, 'Unlock');
      await expect(modal(ravi)).toContainText('The action might be happened');
      // Two separate checks: the first text admits that the outcome is unknown, the second tells
      // Ravi what to look at.
      await expect(modal(ravi)).toContainText('ensure remote unlock is enabled');
      await tapInModal(ravi, 'Go Back');
      await home.closeModals(ravi);
    },
  },
  {
    day: 9,
    title: 'Asha opens the back door remotely without Bluetooth, and each screen names the door',
    run: async (home) => {
      const { asha } = home;
      await home.sendPhoneEvent(asha, { bluetooth: false });
      await home.openLock(asha, 'Back Door');
      // Unlocking comes first, so the door is locked again at the end.
      for (const [key, message] of [
        ['Unlock', 'Unlocked'],
        ['Lock', 'Locked'],
      ] as const) {
        await tapInModal(asha, key);
        await expect(modal(asha).getByRole('status')).toContainText(message);
        await tapInModal(asha, 'Go Back');
      }
      // The header is read before each tap: on the lock's own screen, then in its settings, then
      // in the list of key cards.
      for (const name of ['Lock Settings', 'Key Cards', 'Spare Card']) {
        await expect(modal(asha).locator('ion-header')).toContainText('Back Door');
        await modal(asha).getByRole('button', { name }).click();
      }
      await expect(asha.getByRole('alertdialog')).toHaveCount(0);
      // The phones are shared with later scenarios, which would otherwise start without Bluetooth.
      await home.sendPhoneEvent(asha, { bluetooth: true });
      await home.closeModals(asha);
    },
  },
  {
    day: 10,
    title: 'the cleaner’s passcode has expired, and can be added again',
    run: async (home) => {
      await home.openLock(home.asha, 'Back Door', 'Lock Settings', 'Passcodes');
      // Uses the digits of day 2, this time as a permanent passcode, so success means that the
      // expired one does not stand in the way.
      await addPasscode(home.asha, '778899');
      await expect(shown(home.asha)).toContainText('Your passcode is successfully added');
      await home.closeModals(home.asha);
    },
  },
];
