/*
 * Drives the lock dialogs in a browser and checks each outcome in up to three places: what the
 * screen says, what the lock itself holds (`inside`) and what the cloud has recorded
 * (`lock_record`). Lock faults are posted to the platform under `power`, while cloud faults come
 * from intercepting requests to `lockEndpoint`. Where a save is to fail, the fault starts only
 * once the dialog is open, so that loading the setting is not disturbed. The helpers walk the
 * modals in a fixed order, so each step relies on the modal that the previous one left on screen.
 */
import type { Page } from '@playwright/test';
import { answerDialog, choose, expect, modal, tapInModal, test, toast } from './app.ts';
import type { Platform } from './app.ts';
import {
  goToLock,
  intents,
  loseAnswer,
  openLock,
  otherPhone,
  refuseIntent,
  lockEndpoint,
} from './locks.ts';

/**
 * Key of the lock in platform calls. The screens find the same lock by the name "Cellar Door", so
 * the two must keep referring to one device.
 */
const cellar = 'a4cf1200001d';
/**
 * The part of a request body that the tests read to tell requests to the one lock endpoint apart.
 * Bodies are cast to it without a check at run time.
 */
interface Intent {
  intent: number;
}
/** The lock's actual settings. */
const lockState = async (platform: Platform) => (await platform.device(cellar)).inside;

/**
 * Starts from outside the lock's modal and ends in the dialog called `name`. Use `reopen` instead
 * when the lock settings are already on screen.
 */
async function openSetting(page: Page, platform: Platform, name: string) {
  await openLock(page, platform, 'Cellar Door');
  await tapInModal(page, 'Lock Settings');
  await tapInModal(page, 'Other Settings');
  await tapInModal(page, name);
}
/**
 * Needs the lock settings modal to be showing, because its first tap is on "Other Settings". A
 * dialog still open on top must be closed first, unless a successful save has already closed it.
 */
const reopen = async (page: Page, name: string) => {
  await tapInModal(page, 'Other Settings');
  await tapInModal(page, name);
};

test('the auto lock time is set on the lock and in the cloud', async ({ page, platform }) => {
  await openSetting(page, platform, 'Set Auto Lock Time');
  const next = modal(page).getByRole('button', { name: 'Next' });
  await expect(next).toBeDisabled();
  await choose(page, 'Auto Lock Time \\(sec\\)', 'Custom Time');
  // One below the minimum of 5, so the dialog must reject it.
  await modal(page).getByRole('textbox').fill('4');
  await next.click();
  await answerDialog(page, 'Okay', 'Custom Time should be atleast 5 seconds!');
  await modal(page).getByRole('textbox').fill('7');
  // The double click imitates an impatient user. Both clicks together may cause only one request,
  // which is checked below.
  await next.dblclick();
  await expect(modal(page)).toContainText('Automatic Lock Time set successfully');
  expect((await lockState(platform))?.auto_lock).toBe(7);
  const asked = (await platform.sent('cloud', lockEndpoint)).map(({ body }) => body as Intent);
  const set = asked.filter(({ intent }) => intent === intents.setAutoLockTime);
  // `toMatchObject` also compares array lengths, so this proves that exactly one request was sent:
  // none for the rejected 4 and no second one for the double click.
  expect(set).toMatchObject([{ seconds: 7 }]);

  await tapInModal(page, 'Done');
  await reopen(page, 'Set Auto Lock Time');
  await choose(page, 'Auto Lock Time \\(sec\\)', '30s');
  // Set after the choice of 30s, so that the fault meets the write itself. The lock must then
  // still hold 7, not 30.
  await platform.post('power', { devices: { [cellar]: { lock_trouble: '0x401' } } });
  await next.click();
  await expect(modal(page)).toContainText('Lock is busy, tap keys on lock and try again');
  expect((await lockState(platform))?.auto_lock).toBe(7);

  await tapInModal(page, 'Go Back');
  await platform.post('power', { devices: { [cellar]: { bluetooth: false } } });
  await reopen(page, 'Lock Sound');
  // The message appears on opening the setting, before anything is saved.
  await expect(modal(page)).toContainText('The lock is out of reach. Go closer to it');
});

test('after a lost answer to "Remote Unlock" the lock is asked whether it accepts the home’s phones', async ({
  page,
  platform,
}) => {
  // Replaces the lock's fault; 'none' ends it. It has to be awaited before the tap that should
  // meet the fault.
  const setFault = (lock_trouble: string) =>
    platform.post('power', { devices: { [cellar]: { lock_trouble } } });
  await openSetting(page, platform, 'Remote Unlock');
  const remoteUnlock = modal(page).getByRole('switch');
  await expect(remoteUnlock).not.toBeChecked();
  await modal(page).getByText('Remote Unlock', { exact: true }).click();
  await setFault('drops');
  await tapInModal(page, 'Save');
  await expect(modal(page)).toContainText('The lock has not said whether it has changed this');
  await setFault('none');
  await tapInModal(page, 'Retry');
  // The lock did not take the change under 'drops', so asking it again shows the switch off, and
  // the next click turns it on once more.
  await expect(remoteUnlock).not.toBeChecked();

  // The lock changes its access data, but its answer is lost.
  await modal(page).getByText('Remote Unlock', { exact: true }).click();
  await setFault('mute');
  await tapInModal(page, 'Save');
  await expect(modal(page)).toContainText('Reset it by hand');
  // The advice stands in the modal itself, so no separate alert may be left over it.
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
});

test('a lock that accepts no phone of the home says so on every screen', async ({
  page,
  platform,
}) => {
  await openLock(page, platform, 'Back Door');
  const { devices } = await platform.world();
  // The lock is looked up by name because this test uses another device than `cellar`. The `!`
  // relies on the platform's world containing it.
  const { _id: UDid, home: home_id } = devices.find((one) => one.device_name === 'Back Door')!;
  const accessData = { intent: intents.updateLockData, home_id, UDid, lockData: 'outdated' };
  // Sent as another user, directly to the cloud. The home's phones then receive access data that
  // the lock does not accept.
  await platform.ask('asha', lockEndpoint, accessData);
  const advice = 'Reset it by hand';

  await modal(page).getByText('Use Bluetooth to Operate').click();
  await tapInModal(page, 'Unlock');
  await expect(modal(page)).toContainText(advice);
  await tapInModal(page, 'Go Back');

  await tapInModal(page, 'Lock Settings');
  await tapInModal(page, 'Key Cards');
  await tapInModal(page, 'Spare Card');
  await tapInModal(page, 'Delete');
  // Deleting a card reports the advice in an alert that must be answered, whereas unlocking,
  // adding a card and calibrating show it inside the modal.
  await answerDialog(page, 'Okay', advice);
  await tapInModal(page, 'Close');
  await tapInModal(page, 'Add Key Card');
  await tapInModal(page, 'Next');
  await expect(modal(page)).toContainText(advice);
  await tapInModal(page, 'Close');
  // The second Close leaves the card list, since "Other Settings" is tapped from the lock
  // settings.
  await tapInModal(page, 'Close');

  await tapInModal(page, 'Other Settings');
  await tapInModal(page, 'Calibrate Lock');
  await expect(modal(page)).toContainText(advice);
  await tapInModal(page, 'Go Back');
  await reopen(page, 'Set Passage Mode');
  await modal(page).getByText('Passage Mode', { exact: true }).click();
  await tapInModal(page, 'Save');
  await answerDialog(page, 'Okay', advice);
});

test('a setting that the lock refuses shows the lock’s actual value', async ({
  page,
  platform,
}) => {
  await openSetting(page, platform, 'Lock Sound');
  // A locator is looked up anew at each use, so this one also serves after the dialog has been
  // closed and reopened.
  const sound = modal(page).getByRole('switch');
  await expect(sound).toBeChecked();
  await modal(page).getByText('Lock Audio', { exact: true }).click();
  await platform.post('power', { devices: { [cellar]: { lock_trouble: 'refuses' } } });
  await tapInModal(page, 'Save');
  await expect(toast(page, 'Failed!, Please Try Again')).toBeVisible();
  // The click had turned the switch off. After the refusal it must go back to on, the value the
  // lock still has.
  await expect(sound).toBeChecked();

  await platform.post('power', { devices: { [cellar]: { lock_trouble: 'none' } } });
  // One click is enough to turn the sound off, because the refused attempt put the switch back to
  // on.
  await modal(page).getByText('Lock Audio', { exact: true }).click();
  await tapInModal(page, 'Save');
  await expect(toast(page, 'Success, Lock Audio set!')).toBeVisible();
  await reopen(page, 'Lock Sound');
  await expect(sound).not.toBeChecked();
});

test('a lock with remote unlock enabled opens through its gateway, and records it', async ({
  page,
  platform,
}) => {
  await openSetting(page, platform, 'Remote Unlock');
  await expect(modal(page).getByRole('switch')).not.toBeChecked();
  await modal(page).getByText('Remote Unlock', { exact: true }).click();
  await tapInModal(page, 'Save');
  await expect(toast(page, 'Success, Remote Unlock set!')).toBeVisible();
  await tapInModal(page, 'Close');
  await tapInModal(page, 'Unlock');
  // With an array, `toContainText` accepts several status elements as long as one of them contains
  // the text. A plain string would require a single match.
  await expect(modal(page).getByRole('status')).toContainText(['Unlocked']);
  await tapInModal(page, 'Go Back');
  await tapInModal(page, 'Lock Settings');
  // The cloud has the lock's new access data as well.
  await reopen(page, 'Operation History');
  // `nth` counts from zero, so this is the second row of the history.
  await expect(modal(page).locator('ui-row').nth(1)).toContainText('Unlock Gateway');
});

test('access data that the cloud refuses is sent again later', async ({ page, platform }) => {
  // Compares the access data in the lock with the copy in the cloud. They differ once the lock has
  // changed its data and the cloud has not stored it.
  const isSynchronized = async () => {
    const { inside, lock_record } = await platform.device(cellar);
    return inside?.lockData === lock_record?.lockData;
  };
  await openSetting(page, platform, 'Remote Unlock');
  await expect(modal(page).getByRole('switch')).not.toBeChecked();
  await modal(page).getByText('Remote Unlock', { exact: true }).click();
  const release = await refuseIntent(page, platform, intents.updateLockData);
  await tapInModal(page, 'Save');
  await answerDialog(page, 'Okay', 'The feature might not work properly. Please try again.');
  await expect(toast(page, 'Success, Remote Unlock set!')).toHaveCount(0);
  // The lock is changed before the cloud is told, so a refusal by the cloud leaves the two apart.
  expect(await isSynchronized()).toBe(false);
  await reopen(page, 'Remote Unlock');
  // The switch is on despite the error, because the lock did take the change.
  await expect(modal(page).getByRole('switch')).toBeChecked();

  // Sent again after the restart, without a tap.
  await page.reload();
  // The refusal is lifted only after the reload, so the synchronization that follows cannot come
  // from the page on which Save was tapped.
  await release();
  await expect.poll(isSynchronized).toBe(true);
});

test('access data that is never answered does not flood the cloud with requests', async ({
  page,
  platform,
}) => {
  await openSetting(page, platform, 'Remote Unlock');
  await expect(modal(page).getByRole('switch')).not.toBeChecked();
  await modal(page).getByText('Remote Unlock', { exact: true }).click();
  await loseAnswer(page, platform, [intents.updateLockData], false);
  let requests = 0;
  // Counts requests of any intent to the lock endpoint, adding 1 for a match and 0 otherwise. It
  // is registered after the dialog has opened, so loading is not counted.
  page.on('request', (request) => (requests += Number(request.url().endsWith(lockEndpoint))));
  await tapInModal(page, 'Save');
  await answerDialog(page, 'Okay', 'The feature might not work properly. Please try again.');
  // A fixed wait is needed here: the test is about requests that should not come, and there is no
  // event to wait for. Up to 14 requests pass.
  await page.waitForTimeout(3000);
  expect(requests).toBeLessThan(15);
});

test('passage mode reaches the cloud although the application was closed meanwhile', async ({
  page,
  platform,
}) => {
  await openLock(page, platform, 'Cellar Door');
  await modal(page).getByText('Use Bluetooth to Operate').click();
  await tapInModal(page, 'Lock Settings');
  await reopen(page, 'Set Passage Mode');
  await modal(page).getByText('Passage Mode', { exact: true }).click();
  await modal(page).getByRole('checkbox', { name: 'Monday' }).click();
  await loseAnswer(page, platform, [intents.setPassageMode], false);
  // The wait starts before the tap on Save. Started afterwards, it could miss a request that had
  // already gone out. A request without a body yields null, hence the `?.`.
  const asked = page.waitForRequest(
    (request) => (request.postDataJSON() as Intent | null)?.intent === intents.setPassageMode,
  );
  await tapInModal(page, 'Save');
  await asked;
  // The reload stands for closing the application while the cloud's answer is still outstanding.
  await page.reload();
  await page.unroute(`**/${lockEndpoint}`);
  // The lock already has the new value, with Monday as day 1, so only the cloud is behind.
  expect((await lockState(platform))?.passage).toMatchObject({ weekDays: [1] });

  // Going to the lock again is enough for the cloud to receive the change; Save is not tapped a
  // second time. The record is polled because this happens in the background.
  await goToLock(page, 'Cellar Door');
  await expect
    .poll(async () => (await platform.device(cellar)).lock_record?.passage)
    .toMatchObject({ passageMode: 1, weekDays: [1] });
});

test('passage mode is reverted on the lock if the cloud refuses it', async ({ page, platform }) => {
  await openLock(page, platform, 'Cellar Door');
  await modal(page).getByText('Use Bluetooth to Operate').click();
  await tapInModal(page, 'Lock Settings');
  await reopen(page, 'Set Passage Mode');
  await modal(page).getByText('Passage Mode', { exact: true }).click();
  const release = await refuseIntent(page, platform, intents.setPassageMode);
  await tapInModal(page, 'Save');
  await answerDialog(page, 'Okay', 'Not now');
  await expect(toast(page, 'Failed!, Please Try Again')).toBeVisible();
  // `null` is what the lock holds while passage mode is off. Here it means that the refused change
  // did not remain on the lock.
  expect((await lockState(platform))?.passage).toBeNull();
  await release();
  // The dialog stayed open with the switch still on, so the same change is saved again without
  // another click.
  await tapInModal(page, 'Save');
  await expect(toast(page, 'Success, Passage Mode set!')).toBeVisible();
  expect((await lockState(platform))?.passage).toBeTruthy();

  // The lock's actual value is shown although the cloud's differs.
  await refuseIntent(page, platform, intents.setPassageMode);
  await reopen(page, 'Set Passage Mode');
  await modal(page).getByText('Passage Mode', { exact: true }).click();
  await tapInModal(page, 'Save');
  await answerDialog(page, 'Okay', 'Not now');
  await tapInModal(page, 'Close');
  // Turning the mode off is not undone, unlike turning it on above: the lock stays off although
  // the cloud refused.
  expect((await lockState(platform))?.passage).toBeNull();
  await page.unroute(`**/${lockEndpoint}`);
  await reopen(page, 'Set Passage Mode');
  const mode = modal(page).getByRole('switch', { name: 'Passage Mode' });
  await expect(mode).not.toBeChecked();
  // Opening the setting also brings the cloud's record into line with the lock, without a tap on
  // Save. In these records `passageMode` is 1 for on and 2 for off.
  await expect
    .poll(async () => (await platform.device(cellar)).lock_record?.passage)
    .toMatchObject({ passageMode: 2 });
});

test('passage mode stays off although an earlier save ends later', async ({ page, platform }) => {
  await openLock(page, platform, 'Cellar Door');
  await modal(page).getByText('Use Bluetooth to Operate').click();
  await tapInModal(page, 'Lock Settings');
  await reopen(page, 'Set Passage Mode');
  const mode = modal(page).getByRole('switch', { name: 'Passage Mode' });
  await modal(page).getByText('Passage Mode', { exact: true }).click();
  // The phone looks up the lock's access data before it writes to the lock.
  const { promise, resolve: answer } = Promise.withResolvers<void>();
  let lookups = 0;
  await page.route(`**/${lockEndpoint}`, async (route) => {
    const { intent } = route.request().postDataJSON() as Intent;
    // Holds back only the first lookup. `lookups++` yields 0 then, so the condition is true; the
    // second time it yields 1 and the request goes straight on.
    if (intent === intents.lockDetails && !lookups++) await promise;
    await route.continue();
  });
  await tapInModal(page, 'Save');
  // Makes sure that the first save is really waiting at its lookup before the dialog is closed.
  await expect.poll(() => lookups).toBe(1);
  await tapInModal(page, 'Close');
  await reopen(page, 'Set Passage Mode');
  // The reopened dialog shows the value still being saved, so the next click turns the mode off.
  await expect(mode).toBeChecked();
  await modal(page).getByText('Passage Mode', { exact: true }).click();
  await tapInModal(page, 'Save');
  // Releases the first save, which turns the mode on, only after the second one has been started.
  // The lock and the cloud must still end with the later choice.
  answer();
  // Waits until the dialog is gone, since the two checks below read the state once and do not
  // retry.
  await expect(page.locator('page-passage-mode')).toHaveCount(0);
  expect((await lockState(platform))?.passage).toBeNull();
  expect((await platform.device(cellar)).lock_record?.passage).toMatchObject({ passageMode: 2 });
});

test('passage mode is set although the answer was lost', async ({ page, platform }) => {
  await openSetting(page, platform, 'Set Passage Mode');
  await modal(page).getByText('Passage Mode', { exact: true }).click();
  await loseAnswer(page, platform, [intents.setPassageMode]);
  await tapInModal(page, 'Save');
  await expect(toast(page, 'Success, Passage Mode set!')).toBeVisible();
  expect((await lockState(platform))?.passage).toBeTruthy();
});

test('passage mode is unknown after the gateway has not answered, and can be turned off', async ({
  page,
  platform,
}) => {
  // The browser logs the failed request with status 504, so this message is announced before the
  // fault provokes it.
  platform.expectLog(/status of 504/);
  const setFault = (lock_trouble: string) =>
    platform.post('power', { devices: { [cellar]: { lock_trouble } } });
  await openSetting(page, platform, 'Set Passage Mode');
  await modal(page).getByText('Passage Mode', { exact: true }).click();
  await setFault('mute');
  await tapInModal(page, 'Save');
  await answerDialog(page, 'Okay', 'Nobody has said whether the lock has taken this');
  await answerDialog(page, 'Okay', 'Gateway Timeout');
  await tapInModal(page, 'Close');
  // The lock has in fact taken the change, although neither the gateway nor the dialog could
  // confirm it.
  expect((await lockState(platform))?.passage).toBeTruthy();

  await setFault('none');
  await reopen(page, 'Set Passage Mode');
  // The switch shows off while the lock is on, so the note about the unconfirmed change is what
  // tells the user that the position is not certain.
  await expect(modal(page).getByRole('switch', { name: 'Passage Mode' })).not.toBeChecked();
  await expect(modal(page)).toContainText('The last change was not confirmed');
  // Saved without touching the switch: its off position must still be sent to the lock, which ends
  // at `null`.
  await tapInModal(page, 'Save');
  await expect(toast(page, 'Success, Passage Mode set!')).toBeVisible();
  expect((await lockState(platform))?.passage).toBeNull();
});

test('a setting works although another phone has changed the lock’s access data', async ({
  browser,
  page,
  platform,
}) => {
  // This phone opens the setting before the other one acts, so the change of access data happens
  // while its dialog is already open.
  await openSetting(page, platform, 'Lock Sound');
  await expect(modal(page).getByRole('switch')).toBeChecked();
  const other = await otherPhone(browser, platform);
  await openSetting(other, platform, 'Remote Unlock');
  await expect(modal(other).getByRole('switch')).not.toBeChecked();
  await modal(other).getByText('Remote Unlock', { exact: true }).click();
  await tapInModal(other, 'Save');
  await expect(toast(other, 'Success, Remote Unlock set!')).toBeVisible();
  await other.context().close();

  await modal(page).getByText('Lock Audio', { exact: true }).click();
  await tapInModal(page, 'Save');
  await expect(toast(page, 'Success, Lock Audio set!')).toBeVisible();
  expect((await lockState(platform))?.makes_sounds).toBe(false);
});

test('passage mode is set through the gateway or over Bluetooth', async ({ page, platform }) => {
  await openSetting(page, platform, 'Set Passage Mode');
  await modal(page).getByText('Passage Mode', { exact: true }).click();
  await modal(page).getByText('All Hours in Day').click();
  const save = modal(page).getByRole('button', { name: 'Save' });
  // Without all hours, the dialog cannot be saved until a start and an end have been chosen.
  await expect(save).toBeDisabled();
  await choose(page, 'Start Time', '08');
  await choose(page, 'End Time', '18');
  await modal(page).getByRole('checkbox', { name: 'Sunday' }).click();
  await save.click();
  await expect(toast(page, 'Success, Passage Mode set!')).toBeVisible();
  // The lock keeps times as minutes after midnight: 8 × 60 = 480 and 18 × 60 = 1080. Sunday is day
  // 7, not 0.
  const passage = { start: 480, end: 1080, weekDays: [7] };
  expect((await lockState(platform))?.passage).toMatchObject(passage);

  await tapInModal(page, 'Close');
  // From here on the same lock is operated over Bluetooth, and the single click below turns the
  // mode off again.
  await modal(page).getByText('Use Bluetooth to Operate').click();
  await tapInModal(page, 'Lock Settings');
  await reopen(page, 'Set Passage Mode');
  await modal(page).getByText('Passage Mode', { exact: true }).click();
  await save.click();
  await expect.poll(async () => (await lockState(platform))?.passage).toBeFalsy();
});

test('saving passage mode keeps the changes of another phone', async ({ page, platform }) => {
  await openSetting(page, platform, 'Set Passage Mode');
  const save = modal(page).getByRole('button', { name: 'Save' });
  // The dialog must have loaded the old values before the other phone changes them; otherwise
  // there would be nothing outdated to save.
  await expect(save).toBeVisible();
  const { _id: UDid, home: home_id } = await platform.device(cellar);
  // Minutes after midnight again: 540 is 09:00 and 1020 is 17:00.
  const hours = { passageMode: 1, isAllDay: 2, startDate: 540, endDate: 1020, autoUnlock: 2 };
  const passageRequest = { intent: intents.setPassageMode, home_id, UDid, type: 2, ...hours };
  await platform.ask('asha', lockEndpoint, { ...passageRequest, weekDays: [1, 2] });
  const passage = async () => (await lockState(platform))?.passage;
  // Nothing was edited on this phone, so saving must not put its older values back over the other
  // phone's hours and days.
  await save.click();
  await expect(page.locator('page-passage-mode')).toHaveCount(0);
  expect(await passage()).toEqual({ start: 540, end: 1020, weekDays: [1, 2] });

  await reopen(page, 'Set Passage Mode');
  await modal(page).getByRole('checkbox', { name: 'Sunday' }).click();
  await platform.ask('asha', lockEndpoint, { ...passageRequest, startDate: 600, weekDays: [1, 2] });
  await save.click();
  await expect(toast(page, 'Success, Passage Mode set!')).toBeVisible();
  // The result merges both sides: the start of 600 (10:00) comes from the other phone, and day 7
  // from the click here, added to days 1 and 2. `toEqual` would also fail on an extra field with a
  // value.
  expect(await passage()).toEqual({ start: 600, end: 1020, weekDays: [1, 2, 7] });
});
