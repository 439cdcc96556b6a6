import type { Page } from '@playwright/test';
import { answerDialog, button, choose, expect, shown, toast } from '../app.ts';
import { intents, loseAnswer, relay } from '../locks.ts';
import { press, step } from '../setup.ts';
import type { Scenario, Household } from './household.ts';

/** What actually opens the back door. */
const opens = async (home: Household) =>
  (await home.device('Back Door')).inside!.credentials.map(({ number }) => number);

async function addPasscode(page: Page, code: string, validity = 'Permanent') {
  await button(page, 'Add Passcode').click();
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
      await home.door(asha, 'Back Door', 'Lock Settings', 'Passcodes');
      await home.happenTo(asha, { bluetooth: false });
      await home.power('Back Door', { lock_trouble: 'mute' });
      await addPasscode(asha, '445566');
      await expect(step(asha)).toContainText('(ETTFP104)');
      await press(asha, 'Close');
      await answerDialog(asha, 'Okay', 'It may still open the door.');
      await home.close(asha);
      expect(await opens(home)).toContain('445566');

      await home.happenTo(asha, { bluetooth: true });
      await home.power('Back Door', { lock_trouble: 'none' });
      await home.advanceToDay(2);
      await home.door(asha, 'Back Door');
      await expect.poll(() => opens(home)).not.toContain('445566');
      await home.close(asha);
    },
  },
  {
    day: 2,
    title: 'the cleaner gets a passcode for a week',
    run: async (home) => {
      await home.door(home.asha, 'Back Door', 'Lock Settings', 'Passcodes');
      await addPasscode(home.asha, '778899', 'Timed');
      await expect(shown(home.asha)).toContainText('Your passcode is successfully added');
      await home.close(home.asha);
    },
  },
  {
    day: 2,
    title:
      'a fingerprint with a lost answer is kept, and listed the next day',
    run: async (home) => {
      const { asha, platform } = home;
      const before = (await opens(home)).length;
      await home.door(asha, 'Back Door', 'Lock Settings', 'Fingerprints');
      await loseAnswer(asha, platform, [intents.addFingerprint, intents.listFingerprints]);
      await press(asha, 'Add Fingerprint');
      await press(asha, 'Next');
      await expect(step(asha)).toContainText('(ETTFP104)');
      await press(asha, 'Close');
      await answerDialog(asha, 'Okay', 'The server does not say whether it has listed this');
      await asha.unroute(`**/${relay}`);
      await home.close(asha);
      await home.advanceToDay(3);
      await home.door(asha, 'Back Door', 'Lock Settings', 'Fingerprints');
      await expect(step(asha).getByRole('button', { name: 'My Fingerprint' })).toBeVisible();
      expect(await opens(home)).toHaveLength(before + 1);
      await home.close(asha);
    },
  },
  {
    day: 3,
    title: 'the answer to passage mode is lost, and both phones show the lock’s actual value',
    run: async (home) => {
      const { asha, ravi, platform } = home;
      const passage = async () => !!(await home.device('Cellar Door')).inside!.passage;
      const mode = (page: Page) => step(page).getByRole('switch', { name: 'Passage Mode' });
      const look = async (page: Page, isOn: boolean) => {
        await home.door(page, 'Cellar Door', 'Lock Settings', 'Other Settings', 'Set Passage Mode');
        await expect(mode(page)).toBeChecked({ checked: isOn });
      };
      await look(asha, false);
      for (const [page, other, isOn] of [
        [asha, ravi, true],
        [ravi, asha, false],
      ] as const) {
        await step(page).getByText('Passage Mode', { exact: true }).click();
        await loseAnswer(page, platform, [intents.setPassageMode]);
        await press(page, 'Save');
        await expect(toast(page, 'Success, Passage Mode set!')).toBeVisible();
        expect(await passage()).toBe(isOn);
        await page.unroute(`**/${relay}`);
        await home.close(page);
        await look(other, isOn);
      }
      await home.close(asha);
    },
  },
  {
    day: 3,
    title: 'Ravi enables remote unlock, and Asha can still change the lock’s sound',
    run: async (home) => {
      const { asha, ravi } = home;
      const other = ['Lock Settings', 'Other Settings'];
      await home.door(asha, 'Cellar Door', ...other, 'Lock Sound');
      await expect(step(asha).getByRole('switch')).toBeChecked();
      await home.door(ravi, 'Cellar Door', ...other, 'Remote Unlock');
      await expect(step(ravi).getByRole('switch')).not.toBeChecked();
      await step(ravi).getByText('Remote Unlock', { exact: true }).click();
      await press(ravi, 'Save');
      await expect(toast(ravi, 'Success, Remote Unlock set!')).toBeVisible();
      await step(asha).getByText('Lock Audio', { exact: true }).click();
      await press(asha, 'Save');
      await expect(toast(asha, 'Success, Lock Audio set!')).toBeVisible();
      expect((await home.device('Cellar Door')).inside!.makes_sounds).toBe(false);
      await home.both((page) => home.close(page));
    },
  },
  {
    day: 9,
    title:
      'after a gateway’s failure Ravi reads that the door may have moved, and what to check',
    run: async (home) => {
      const { ravi, platform } = home;
      platform.expectLog(/status of 500/);
      await home.door(ravi, 'Back Door');
      await platform.post('fault', { path: 'userdevices/gateway/tp1', status: 500 });
      await press(ravi, 'Unlock');
      await expect(step(ravi)).toContainText('The action might be happened');
      await expect(step(ravi)).toContainText('ensure remote unlock is enabled');
      await press(ravi, 'Go Back');
      await home.close(ravi);
    },
  },
  {
    day: 9,
    title:
      'Asha opens the back door remotely without Bluetooth, and each screen names the door',
    run: async (home) => {
      const { asha } = home;
      await home.happenTo(asha, { bluetooth: false });
      await home.door(asha, 'Back Door');
      for (const [key, said] of [
        ['Unlock', 'Unlocked'],
        ['Lock', 'Locked'],
      ] as const) {
        await press(asha, key);
        await expect(step(asha).getByRole('status')).toContainText(said);
        await press(asha, 'Go Back');
      }
      for (const name of ['Lock Settings', 'Key Cards', 'Spare Card']) {
        await expect(step(asha).locator('ion-header')).toContainText('Back Door');
        await step(asha).getByRole('button', { name }).click();
      }
      await expect(asha.getByRole('alertdialog')).toHaveCount(0);
      await home.happenTo(asha, { bluetooth: true });
      await home.close(asha);
    },
  },
  {
    day: 10,
    title: 'the cleaner’s passcode has expired, and can be added again',
    run: async (home) => {
      await home.door(home.asha, 'Back Door', 'Lock Settings', 'Passcodes');
      await addPasscode(home.asha, '778899');
      await expect(shown(home.asha)).toContainText('Your passcode is successfully added');
      await home.close(home.asha);
    },
  },
];
