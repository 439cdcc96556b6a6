import type { Page } from '@playwright/test';
import { answerDialog, choose, expect, test, toast } from './app.ts';
import type { Platform } from './app.ts';
import { goToLock, intents, loseAnswer, openLock, otherPhone, refuse, relay } from './locks.ts';
import { press, step as setting } from './setup.ts';

const cellar = 'a4cf1200001d';
interface Intent {
  intent: number;
}
/** The lock's actual settings. */
const inside = async (platform: Platform) => (await platform.device(cellar)).inside;

async function open(page: Page, platform: Platform, name: string) {
  await openLock(page, platform, 'Cellar Door');
  await press(page, 'Lock Settings');
  await press(page, 'Other Settings');
  await press(page, name);
}
const again = async (page: Page, name: string) => {
  await press(page, 'Other Settings');
  await press(page, name);
};

test('the auto lock time is set on the lock and in the cloud', async ({
  page,
  platform,
}) => {
  await open(page, platform, 'Set Auto Lock Time');
  const next = setting(page).getByRole('button', { name: 'Next' });
  await expect(next).toBeDisabled();
  await choose(page, 'Auto Lock Time \\(sec\\)', 'Custom Time');
  await setting(page).getByRole('textbox').fill('4');
  await next.click();
  await answerDialog(page, 'Okay', 'Custom Time should be atleast 5 seconds!');
  await setting(page).getByRole('textbox').fill('7');
  await next.dblclick();
  await expect(setting(page)).toContainText('Automatic Lock Time set successfully');
  expect((await inside(platform))?.auto_lock).toBe(7);
  const asked = (await platform.sent('cloud', relay)).map(({ body }) => body as Intent);
  const set = asked.filter(({ intent }) => intent === intents.setAutoLockTime);
  expect(set).toMatchObject([{ seconds: 7 }]);

  await press(page, 'Done');
  await again(page, 'Set Auto Lock Time');
  await choose(page, 'Auto Lock Time \\(sec\\)', '30s');
  await platform.post('power', { devices: { [cellar]: { lock_trouble: '0x401' } } });
  await next.click();
  await expect(setting(page)).toContainText('The lock refused (0x401)');
  expect((await inside(platform))?.auto_lock).toBe(7);
});

test('a setting that the lock refuses shows the lock’s actual value', async ({ page, platform }) => {
  await open(page, platform, 'Lock Sound');
  const sound = setting(page).getByRole('switch');
  await expect(sound).toBeChecked();
  await setting(page).getByText('Lock Audio', { exact: true }).click();
  await platform.post('power', { devices: { [cellar]: { lock_trouble: 'refuses' } } });
  await press(page, 'Save');
  await expect(toast(page, 'Failed!, Please Try Again')).toBeVisible();
  await expect(sound).toBeChecked();

  await platform.post('power', { devices: { [cellar]: { lock_trouble: 'none' } } });
  await setting(page).getByText('Lock Audio', { exact: true }).click();
  await press(page, 'Save');
  await expect(toast(page, 'Success, Lock Audio set!')).toBeVisible();
  await again(page, 'Lock Sound');
  await expect(sound).not.toBeChecked();
});

test('a lock with remote unlock enabled opens through its gateway, and records it', async ({
  page,
  platform,
}) => {
  await open(page, platform, 'Remote Unlock');
  await expect(setting(page).getByRole('switch')).not.toBeChecked();
  await setting(page).getByText('Remote Unlock', { exact: true }).click();
  await press(page, 'Save');
  await expect(toast(page, 'Success, Remote Unlock set!')).toBeVisible();
  await press(page, 'Close');
  await press(page, 'Unlock');
  await expect(setting(page).getByRole('status')).toContainText('Unlocked');
  await press(page, 'Go Back');
  await press(page, 'Lock Settings');
  // The cloud has the lock's new access data as well.
  await again(page, 'Operation History');
  await expect(setting(page).locator('ui-row').nth(1)).toContainText('Unlock Gateway');
});

test('access data that the cloud refuses is sent again later', async ({
  page,
  platform,
}) => {
  const isKnown = async () => {
    const { inside, lock_record } = await platform.device(cellar);
    return inside?.lockData === lock_record?.lockData;
  };
  await open(page, platform, 'Remote Unlock');
  await expect(setting(page).getByRole('switch')).not.toBeChecked();
  await setting(page).getByText('Remote Unlock', { exact: true }).click();
  const agree = await refuse(page, platform, intents.updateLockData);
  await press(page, 'Save');
  await answerDialog(page, 'Okay', 'The feature might not work properly. Please try again.');
  await expect(toast(page, 'Success, Remote Unlock set!')).toHaveCount(0);
  expect(await isKnown()).toBe(false);
  await again(page, 'Remote Unlock');
  await expect(setting(page).getByRole('switch')).toBeChecked();

  // Sent again after the restart, without a tap.
  await page.reload();
  await agree();
  await expect.poll(isKnown).toBe(true);
});

test('access data that is never answered does not flood the cloud with requests', async ({
  page,
  platform,
}) => {
  await open(page, platform, 'Remote Unlock');
  await expect(setting(page).getByRole('switch')).not.toBeChecked();
  await setting(page).getByText('Remote Unlock', { exact: true }).click();
  await loseAnswer(page, platform, [intents.updateLockData], false);
  let requests = 0;
  page.on('request', (request) => (requests += Number(request.url().endsWith(relay))));
  await press(page, 'Save');
  await answerDialog(page, 'Okay', 'The feature might not work properly. Please try again.');
  await page.waitForTimeout(3000);
  expect(requests).toBeLessThan(15);
});

test('passage mode reaches the cloud although the application was closed meanwhile', async ({
  page,
  platform,
}) => {
  await openLock(page, platform, 'Cellar Door');
  await setting(page).getByText('Use Bluetooth to Operate').click();
  await press(page, 'Lock Settings');
  await again(page, 'Set Passage Mode');
  await setting(page).getByText('Passage Mode', { exact: true }).click();
  await setting(page).getByRole('checkbox', { name: 'Monday' }).click();
  await loseAnswer(page, platform, [intents.setPassageMode], false);
  const asked = page.waitForRequest(
    (request) => (request.postDataJSON() as Intent | null)?.intent === intents.setPassageMode,
  );
  await press(page, 'Save');
  await asked;
  await page.reload();
  await page.unroute(`**/${relay}`);
  expect((await inside(platform))?.passage).toMatchObject({ weekDays: [1] });

  await goToLock(page, 'Cellar Door');
  await expect
    .poll(async () => (await platform.device(cellar)).lock_record?.passage)
    .toMatchObject({ passageMode: 1, weekDays: [1] });
});

test('passage mode is reverted on the lock if the cloud refuses it', async ({ page, platform }) => {
  await openLock(page, platform, 'Cellar Door');
  await setting(page).getByText('Use Bluetooth to Operate').click();
  await press(page, 'Lock Settings');
  await again(page, 'Set Passage Mode');
  await setting(page).getByText('Passage Mode', { exact: true }).click();
  const agree = await refuse(page, platform, intents.setPassageMode);
  await press(page, 'Save');
  await answerDialog(page, 'Okay', 'Not now');
  await expect(toast(page, 'Failed!, Please Try Again')).toBeVisible();
  expect((await inside(platform))?.passage).toBeNull();
  await agree();
  await press(page, 'Save');
  await expect(toast(page, 'Success, Passage Mode set!')).toBeVisible();
  expect((await inside(platform))?.passage).toBeTruthy();

  // The lock's actual value is shown although the cloud's differs.
  await refuse(page, platform, intents.setPassageMode);
  await again(page, 'Set Passage Mode');
  await setting(page).getByText('Passage Mode', { exact: true }).click();
  await press(page, 'Save');
  await answerDialog(page, 'Okay', 'Not now');
  await press(page, 'Close');
  expect((await inside(platform))?.passage).toBeNull();
  await page.unroute(`**/${relay}`);
  await again(page, 'Set Passage Mode');
  const mode = setting(page).getByRole('switch', { name: 'Passage Mode' });
  await expect(mode).not.toBeChecked();
  await expect
    .poll(async () => (await platform.device(cellar)).lock_record?.passage)
    .toMatchObject({ passageMode: 2 });
});

test('passage mode is set although the answer was lost', async ({ page, platform }) => {
  await open(page, platform, 'Set Passage Mode');
  await setting(page).getByText('Passage Mode', { exact: true }).click();
  await loseAnswer(page, platform, [intents.setPassageMode]);
  await press(page, 'Save');
  await expect(toast(page, 'Success, Passage Mode set!')).toBeVisible();
  expect((await inside(platform))?.passage).toBeTruthy();
});

test('a setting works although another phone has changed the lock’s access data', async ({
  browser,
  page,
  platform,
}) => {
  await open(page, platform, 'Lock Sound');
  await expect(setting(page).getByRole('switch')).toBeChecked();
  const other = await otherPhone(browser, platform);
  await open(other, platform, 'Remote Unlock');
  await expect(setting(other).getByRole('switch')).not.toBeChecked();
  await setting(other).getByText('Remote Unlock', { exact: true }).click();
  await press(other, 'Save');
  await expect(toast(other, 'Success, Remote Unlock set!')).toBeVisible();
  await other.context().close();

  await setting(page).getByText('Lock Audio', { exact: true }).click();
  await press(page, 'Save');
  await expect(toast(page, 'Success, Lock Audio set!')).toBeVisible();
  expect((await inside(platform))?.makes_sounds).toBe(false);
});

test('passage mode is set through the gateway or over Bluetooth', async ({
  page,
  platform,
}) => {
  await open(page, platform, 'Set Passage Mode');
  await setting(page).getByText('Passage Mode', { exact: true }).click();
  await setting(page).getByText('All Hours in Day').click();
  const save = setting(page).getByRole('button', { name: 'Save' });
  await expect(save).toBeDisabled();
  await choose(page, 'Start Time', '08');
  await choose(page, 'End Time', '18');
  await setting(page).getByRole('checkbox', { name: 'Sunday' }).click();
  await save.click();
  await expect(toast(page, 'Success, Passage Mode set!')).toBeVisible();
  const passage = { start: 480, end: 1080, weekDays: [7] };
  expect((await inside(platform))?.passage).toMatchObject(passage);

  await press(page, 'Close');
  await setting(page).getByText('Use Bluetooth to Operate').click();
  await press(page, 'Lock Settings');
  await again(page, 'Set Passage Mode');
  await setting(page).getByText('Passage Mode', { exact: true }).click();
  await save.click();
  await expect.poll(async () => (await inside(platform))?.passage).toBeFalsy();
});

test('saving passage mode keeps the changes of another phone', async ({
  page,
  platform,
}) => {
  await open(page, platform, 'Set Passage Mode');
  const save = setting(page).getByRole('button', { name: 'Save' });
  await expect(save).toBeVisible();
  const { _id: UDid, home: home_id } = await platform.device(cellar);
  const hours = { passageMode: 1, isAllDay: 2, startDate: 540, endDate: 1020, autoUnlock: 2 };
  const order = { intent: intents.setPassageMode, home_id, UDid, type: 2, ...hours };
  await platform.ask('asha', relay, { ...order, weekDays: [1, 2] });
  const passage = async () => (await inside(platform))?.passage;
  await save.click();
  await expect(page.locator('page-passage-mode')).toHaveCount(0);
  expect(await passage()).toEqual({ start: 540, end: 1020, weekDays: [1, 2] });

  await again(page, 'Set Passage Mode');
  await setting(page).getByRole('checkbox', { name: 'Sunday' }).click();
  await platform.ask('asha', relay, { ...order, startDate: 600, weekDays: [1, 2] });
  await save.click();
  await expect(toast(page, 'Success, Passage Mode set!')).toBeVisible();
  expect(await passage()).toEqual({ start: 600, end: 1020, weekDays: [1, 2, 7] });
});
