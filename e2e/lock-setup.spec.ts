/*
 * Drives the app's pages in a browser to pair a lock with a dongle and to add, interrupt, repeat
 * and undo the setup of locks and gateways. The page acts as the user's phone, while the platform
 * fixture changes devices ("power"), spoils cloud requests ("fault") and shows what the cloud
 * received. A fault or device state has to be in place before the tap that depends on it, and an
 * installed clock before the page opens, so that search and connection times can be skipped.
 * Results are checked on the screen and, where it matters, in the device's record or the requests
 * sent.
 */
import {
  answerDialog,
  choose,
  dialog,
  expect,
  holdAnswer,
  modal,
  modalTitle,
  shown,
  tabButton,
  tapInModal,
  test,
  title,
  toast,
} from './app.ts';
import { openDevices, openRoomSection } from './device-setup.ts';
import type { Page } from '@playwright/test';
import type { Platform } from './app.ts';

// Browsers report this as the prefers-reduced-motion setting, so pages that honour it do not hold
// up the clicks with animations.
test.use({ contextOptions: { reducedMotion: 'reduce' } });

/**
 * The first two belong to the home from the start; the last two have to be found by a search. The
 * same strings serve as keys for "power" and as the row text that selectLock looks for.
 */
const [shedLock, dongle, newLock, newGateway] = [
  'a4cf1200001c',
  'a4cf12000013',
  'a4cf12000108',
  'a4cf12000109',
];

/**
 * Requests of different kinds share one path, and only this number in the body tells them apart.
 * The cast checks nothing: a null body throws, while a body without the number gives undefined.
 */
const intentOf = (body: unknown) => (body as { intent: number }).intent;

/**
 * Ends with the dongle chosen but nothing sent, so that a test can still set a fault before
 * clickNext. "Next" is checked to be disabled before the choice, which shows that the choice is
 * what enables it.
 */
async function openPairing(page: Page, platform: Platform) {
  await openDevices(page, platform);
  await openRoomSection(page, 'Other');
  await shown(page).getByText('Shed Door', { exact: true }).click();
  await shown(page).getByText('Pair with Dongle', { exact: true }).click();
  await expect(title(page)).toHaveText('Pair with Dongle');
  await expect(shown(page).getByRole('button', { name: 'Next' })).toBeDisabled();
  await choose(page, 'Dongle to Pair', 'Lock Dongle');
}
/**
 * Playwright waits until the button is enabled, so this also works for a second attempt while the
 * page is still returning to its form.
 */
const clickNext = (page: Page) => shown(page).getByRole('button', { name: 'Next' }).click();

test('a lock that is paired with a dongle opens remotely', async ({ page, platform }) => {
  const { _id: ud_id } = await platform.device(shedLock);
  await openPairing(page, platform);
  // The dongle confirms before the cloud has answered.
  const release = await holdAnswer(page, /send_offline_key/);
  // The hold has to be in place before this click, because the click starts the exchange that ends
  // in the held request.
  await clickNext(page);
  await expect(shown(page)).toContainText('Pairing Now');
  // A dongle without any keys yields an empty list, so the poll tries again instead of throwing.
  const keys = async () => Object.keys((await platform.device(dongle)).offline_keys ?? {});
  await expect.poll(keys).toContain(shedLock);
  // The key is already on the dongle here, so the page gets the two confirmations in the unusual
  // order and still has to finish.
  await release();
  await expect(shown(page)).toContainText('Pairing Done!');

  // This command goes to the cloud from outside the page, so the page's own Bluetooth connection
  // cannot be what opens the lock.
  await platform.ask('asha', 'deviceevents/lock/operate', { ud_id, command: 'UNLOCK' });
  await expect.poll(async () => (await platform.device(shedLock)).state.lock?.locked).toBe(false);
});

test('pairing fails safely while the dongle is offline, and works when it is back', async ({
  page,
  platform,
}) => {
  // Timers that the page had started before this call would run in real time and ignore runFor.
  await page.clock.install();
  await platform.post('power', { devices: { [dongle]: { broker: false } } });
  await openPairing(page, platform);
  await clickNext(page);
  await expect(shown(page)).toContainText('Trying to contact the dongle');
  // A status report that arrives during the wait must neither end it nor count as contact with the
  // dongle; the next check, 19 seconds on, shows that the page is still trying.
  await platform.post('report', { device: dongle, status: '0' });
  await page.clock.runFor(19_000);
  await expect(shown(page)).toContainText('Trying to contact the dongle');
  // Together this makes 20.5 seconds: at 19 the page still tries, now it has given up. An
  // installed clock also keeps running by itself, so the real duration of the steps is added to
  // these sums.
  await page.clock.runFor(1500);
  await answerDialog(page, 'Okay', 'Unable to reach Device');
  // The page gave up before it asked for a session with the lock, so nothing was begun that would
  // have to be undone.
  expect(await platform.sent('cloud', 'lock/session')).toEqual([]);

  // The second attempt starts while the dongle is still offline. Its connection comes back only
  // afterwards, so the waiting page has to notice that without another click.
  await clickNext(page);
  await platform.post('power', { devices: { [dongle]: { broker: true } } });
  await expect(shown(page)).toContainText('Pairing Done!');
});

test('pairing stops if the lock is unreachable or the page is left, and can be restarted', async ({
  page,
  platform,
}) => {
  await page.clock.install();
  await platform.post('power', { devices: { [shedLock]: { bluetooth: false } } });
  await openPairing(page, platform);
  await clickNext(page);
  await expect(shown(page)).toContainText('Connecting');
  // Runs past the time allowed for connecting to a lock whose Bluetooth is off.
  await page.clock.runFor(10_500);
  await expect(shown(page)).toContainText('(ET002)');
  await shown(page).getByRole('button', { name: 'Go Back' }).click();

  // Now the lock accepts the connection but does not answer, which keeps the page at "Pairing Now"
  // until the test leaves it.
  await platform.post('power', {
    devices: { [shedLock]: { bluetooth: true, lock_trouble: 'silent' } },
  });
  await clickNext(page);
  await expect(shown(page)).toContainText('Pairing Now');
  await page.getByRole('tab', { name: 'Home' }).click();
  // The link disappears when the phone disconnects. Without this, the abandoned pairing would keep
  // the lock occupied and the next attempt could not be judged.
  await expect.poll(async () => (await platform.device(shedLock)).link).toBeUndefined();
  await page.getByRole('tab', { name: 'Settings' }).click();
  await platform.post('power', { devices: { [shedLock]: { lock_trouble: 'none' } } });
  // The form is still there with its dongle chosen, so going back to the tab and clicking is
  // enough to start again.
  await clickNext(page);
  await expect(shown(page)).toContainText('Pairing Done!');
});

/**
 * The type is the text of an entry in step 1. For a lock, step 2 begins with the search; for a
 * gateway, a checkbox has to be ticked first, which is left to the caller.
 */
async function openSetup(page: Page, platform: Platform, type: string) {
  await openDevices(page, platform);
  await shown(page).getByRole('button', { name: 'Add Device' }).click();
  await tapInModal(page, type);
  await tapInModal(page, 'Next');
  await expect(modalTitle(page)).toHaveText('2. Configure Lock');
}
/**
 * The id may be just a part of the row's text. The click waits for the row, so it also waits for
 * the search to find the device.
 */
const selectLock = (page: Page, id: string) =>
  modal(page).locator('ui-row', { hasText: id }).click();

test('a lock that the cloud refused can be registered again', async ({ page, platform }) => {
  platform.expectLog(/500/);
  await openSetup(page, platform, 'Door Lock Pro');
  await selectLock(page, newLock);
  // Going back and choosing the same lock again must lead to the name form as it did the first
  // time.
  await tapInModal(page, 'Back');
  await selectLock(page, newLock);
  await modal(page).getByRole('textbox').fill('Attic Door');
  // The fault spoils one request: it is not withdrawn, and yet the retry below succeeds. It
  // therefore has to be set right before the registration.
  await platform.post('fault', { path: 'userdevices/lock/tp1', status: 500 });
  await tapInModal(page, 'Next');
  await expect(modal(page)).toContainText('(ETLI200)');
  // Names match as substrings by default, so without "exact" this would also count the "Go Back"
  // button, which is present here.
  await expect(modal(page).getByRole('button', { name: 'Back', exact: true })).toHaveCount(0);
  await tapInModal(page, 'Go Back');
  await expect(dialog(page)).toContainText('it is offered after the search');
  // "Continue" closes only the question. The setup stays open with its data, which the retry below
  // needs.
  await answerDialog(page, 'Continue');
  await expect(page.getByRole('alertdialog')).toHaveCount(0);

  await tapInModal(page, 'Retry');
  await expect(modal(page)).toContainText('Device added successfully');
  await tapInModal(page, 'Done');
  await expect(page.locator('ion-modal')).toHaveCount(0);
  await openRoomSection(page, 'Other');
  await expect(shown(page).getByText('Attic Door', { exact: true })).toBeVisible();
  const requests = await platform.sent('cloud', 'lock/tp1');
  // The path also carries requests with other numbers, so only those with intent 1 are kept. They
  // are in order of arrival: the refused one first, then the retry.
  const [refused, registered] = requests.filter(({ body }) => intentOf(body) === 1);
  // A retry has to repeat the same data. Two absent requests would also be equal here, and the
  // next check rules that out.
  expect(registered?.body).toEqual(refused?.body);
  expect(registered?.body).toMatchObject({ lockAlias: 'Attic Door', device_id: newLock });
});

test('a lock is registered although the answer was lost', async ({ page, platform }) => {
  platform.expectLog(/ERR_/);
  await openSetup(page, platform, 'Door Lock Pro');
  await selectLock(page, newLock);
  // The cloud carries out the request, but its answer does not reach the page. Success has to
  // appear without a tap on "Retry".
  await platform.post('fault', { path: 'userdevices/lock/tp1', lost: true });
  await tapInModal(page, 'Next');
  await expect(modal(page)).toContainText('Device added successfully');
});

test('an interrupted registration of a lock is offered again', async ({ page, platform }) => {
  platform.expectLog(/500/);
  await page.clock.install();
  await openSetup(page, platform, 'Door Lock Pro');
  await selectLock(page, newLock);
  await platform.post('fault', { path: 'userdevices/lock/tp1', status: 500 });
  await tapInModal(page, 'Next');
  await expect(modal(page)).toContainText('(ETLI200)');
  await tapInModal(page, 'Go Back');
  await answerDialog(page, 'Exit');
  await expect(page.locator('ion-modal')).toHaveCount(0);
  // Reloading discards all that the page held in memory, so the lock can be offered again only
  // from what was kept elsewhere.
  await page.reload();

  await tabButton(page, 'Settings').click();
  await shown(page).locator('ui-row').getByText('Devices', { exact: true }).click();
  await shown(page).getByRole('button', { name: 'Add Device' }).click();
  await tapInModal(page, 'Door Lock Pro');
  await tapInModal(page, 'Next');
  await expect(modal(page)).toContainText('Scanning for devices nearby');
  // An interrupted lock is listed once the search has ended, not while it runs, so the clock has
  // to pass the whole search before the row can be selected.
  await page.clock.runFor(10_500);
  await selectLock(page, newLock);
  await modal(page).getByRole('textbox').fill('Attic Door');
  await tapInModal(page, 'Next');
  await expect(modal(page)).toContainText('Device added successfully');
  // The name was typed after the reload, so the record shows that the resumed registration takes
  // new input and not just the old data.
  expect(await platform.device(newLock)).toMatchObject({ device_name: 'Attic Door' });
});

test('the search for locks can be repeated and cancelled', async ({ page, platform }) => {
  await page.clock.install();
  await platform.post('power', { devices: { [newLock]: { bluetooth: false } } });
  await openSetup(page, platform, 'Door Lock Pro');
  await expect(modal(page)).toContainText('Scanning for devices nearby');
  // Nothing can be found while the lock's Bluetooth is off, so the search has to run out before
  // the advice and "Try again" appear.
  await page.clock.runFor(10_500);
  await expect(modal(page)).toContainText('No nearby Devices Found');
  await expect(modal(page)).toContainText('must be reset before it can be found');
  await platform.post('power', { devices: { [newLock]: { bluetooth: true } } });
  await tapInModal(page, 'Try again');
  // A list of one pattern demands exactly one row, so a lock that was listed twice would fail
  // here. The pattern allows other text around the id.
  await expect(modal(page).locator('ui-row')).toHaveText([new RegExp(newLock)]);
  await tapInModal(page, 'Back');
  await expect(modalTitle(page)).toHaveText('1. Select Device Type');
  // The device type is still selected after going back, so "Next" works without another choice.
  await tapInModal(page, 'Next');
  await expect(modalTitle(page)).toHaveText('2. Configure Lock');
  await tapInModal(page, 'Cancel');
  await answerDialog(page, 'Exit');
  await expect(page.locator('ion-modal')).toHaveCount(0);
});

// In the second case the status is undefined: the fault then only delays the answer, and the
// registration succeeds.
for (const [outcome, status] of [['refused', 500] as const, ['added'] as const])
  test(`a user who leaves during a lock’s registration is told that it was ${outcome}`, async ({
    page,
    platform,
  }) => {
    platform.expectLog(/500/);
    await openSetup(page, platform, 'Door Lock Pro');
    await selectLock(page, newLock);
    await modal(page).getByRole('textbox').fill('Attic Door');
    // Three seconds leave time to cancel and confirm while the request is still on its way. An
    // immediate answer would end the step before the question could be asked.
    await platform.post('fault', { path: 'userdevices/lock/tp1', status, delayMs: 3000 });
    await tapInModal(page, 'Next');
    await expect(modal(page)).toContainText('Configuring the Device');
    await tapInModal(page, 'Cancel');
    await answerDialog(page, 'Exit', 'This goes on when you leave');
    await expect(page.locator('ion-modal')).toHaveCount(0);
    // With status 500 the test ends here, and returning the promise makes the runner wait for the
    // check. Without a status it goes on to the success message. In both cases the setup is
    // already closed, so the result has to appear outside it.
    if (status) return expect(dialog(page)).toContainText('it is offered after the search');
    await expect(toast(page, 'Device added successfully')).toBeVisible();
    await openRoomSection(page, 'Other');
    await expect(shown(page).getByText('Attic Door', { exact: true })).toBeVisible();
  });

test('a lock is reset before it is deleted from the home, unless that was already done', async ({
  page,
  platform,
}) => {
  // Stops after the confirmation, because what follows differs: an error, a return to the list or
  // a question about distance.
  const remove = async () => {
    await openRoomSection(page, 'Other');
    await shown(page).getByText('Door Lock Pro', { exact: true }).click();
    // Dongles do not support third-party locks.
    await expect(shown(page)).not.toContainText('Pair with Dongle');
    await shown(page).getByText('Delete Device', { exact: true }).click();
    await answerDialog(page, 'Delete', 'this deletes all device details');
  };
  // True after a reset, and false again once the lock has been registered; both changes are
  // checked below.
  const isReset = async () => (await platform.device(newLock)).access_point;
  // Expects the list of devices on the screen. No name is typed, so the lock keeps the default
  // name by which remove finds it.
  const addLock = async () => {
    await shown(page).getByRole('button', { name: 'Add Device' }).click();
    await tapInModal(page, 'Door Lock Pro');
    await tapInModal(page, 'Next');
    await selectLock(page, newLock);
    await tapInModal(page, 'Next');
    await tapInModal(page, 'Done');
    await expect(page.locator('ion-modal')).toHaveCount(0);
  };
  await openDevices(page, platform);
  await addLock();
  platform.expectLog(/500/);
  await platform.post('fault', { path: 'userdevices/userdevice/delete', status: 500 });
  await remove();
  await answerDialog(page, 'Okay', 'Internal Server Error');
  // The cloud refused the deletion, yet the lock is already reset. This proves the order: the lock
  // first, then the cloud.
  expect(await isReset()).toBe(true);

  await shown(page).getByRole('button', { name: 'back' }).click();
  // A reset lock can be found by the search, so it can be added again although the cloud had
  // refused to delete it.
  await addLock();
  expect(await isReset()).toBe(false);
  // It was reset by hand or by another phone.
  await platform.post('power', { devices: { [newLock]: { access_point: true } } });
  await remove();
  await expect(title(page)).toHaveText('Devices');
  // The list alone could hide a lock that the cloud still assigns to the home, so the record is
  // checked as well.
  expect((await platform.device(newLock)).home).toBeFalsy();

  await addLock();
  await platform.post('power', { devices: { [newLock]: { bluetooth: false } } });
  await remove();
  // This lock is neither reset nor within reach, so the deletion stops and asks. Compare the case
  // above, where a lock that was already reset could be deleted.
  await answerDialog(page, 'Cancel', 'Try again close to it');
  await platform.post('power', { devices: { [newLock]: { bluetooth: true } } });
  await shown(page).getByRole('button', { name: 'back' }).click();
  await remove();
  await expect(title(page)).toHaveText('Devices');
  expect(await isReset()).toBe(true);
});

const password = (page: Page) => dialog(page).getByPlaceholder('Password');
const selectNetwork = (page: Page, name: string) =>
  modal(page).getByText(name, { exact: true }).click();

test('a gateway joins the Wi-Fi with the right password, and each step can be corrected', async ({
  page,
  platform,
}) => {
  await openSetup(page, platform, 'Lock Gateway');
  // The checkbox has to be ticked before the search for a gateway can start.
  await expect(modal(page).getByRole('button', { name: 'Next' })).toBeDisabled();
  await modal(page).getByRole('checkbox').click();
  await tapInModal(page, 'Next');
  await selectLock(page, newGateway);
  await expect(modal(page)).toContainText('Select your home Wi-Fi');

  await selectNetwork(page, 'Next Door');
  await password(page).fill('not-ours');
  await answerDialog(page, 'Okay', 'Please enter the Wi-Fi password');
  // Choosing a network leads through two dialogs: one takes the password, the other has it
  // confirmed. A wrong password shows only when the gateway is set up.
  await answerDialog(page, 'Confirm Password', 'If the given password is wrong');
  await tapInModal(page, 'Next');
  await expect(modal(page)).toContainText('(ETGI200)');

  // Each "Back" undoes one step, so the name form comes first and the list of networks second.
  for (const before of ['Enter a name for the device', 'Select your home Wi-Fi']) {
    await tapInModal(page, 'Back');
    await expect(modal(page)).toContainText(before);
  }
  await selectNetwork(page, 'Lake House');
  // Another network's password is not filled in.
  await expect(password(page)).toHaveValue('');
  await password(page).fill('open-sesame');
  await answerDialog(page, 'Okay', 'Please enter the Wi-Fi password');
  await answerDialog(page, 'Confirm Password', 'If the given password is wrong');
  await modal(page).getByRole('textbox').fill('Hall Gateway');

  // The cloud registers the gateway, but refuses the following update.
  platform.expectLog(/500/);
  // The intent decides here, which a fault for the whole path could not do. Both kinds of request
  // count towards the limit of two: 15 passes, the first 16 is refused, and the retried 16 reaches
  // the cloud.
  await page.route(
    /gateway\/tp1/,
    (route) =>
      intentOf(route.request().postDataJSON()) === 16
        ? route.fulfill({ status: 500, json: {} })
        : route.continue(),
    { times: 2 },
  );
  await tapInModal(page, 'Next');
  await expect(modal(page)).toContainText('(ETGU200)');
  await tapInModal(page, 'Retry');
  await expect(modal(page)).toContainText('Device added successfully');
  const sent = await platform.sent('cloud', 'gateway/tp1');
  // The refused 16 was answered in the browser, so the cloud saw only the second one. A single 15
  // shows that the retry did not register the gateway again, and that the attempt with the wrong
  // password sent nothing here.
  expect(sent.map(({ body }) => intentOf(body))).toEqual([15, 16]);
  await tapInModal(page, 'Done');
  await openRoomSection(page, 'Other');
  await expect(shown(page).getByText('Hall Gateway', { exact: true })).toBeVisible();
});

test('an interrupted registration of a gateway is offered again, with its Wi-Fi', async ({
  page,
  platform,
}) => {
  platform.expectLog(/500|ERR_/);
  // Leaves the search running. Callers that expect an interrupted gateway have to move the clock
  // past its end first.
  const scan = async () => {
    await shown(page).getByRole('button', { name: 'Add Device' }).click();
    await tapInModal(page, 'Lock Gateway');
    await tapInModal(page, 'Next');
    await modal(page).getByRole('checkbox').click();
    await tapInModal(page, 'Next');
    await expect(modal(page)).toContainText('Scanning for devices nearby');
  };
  await page.clock.install();
  await openDevices(page, platform);
  await scan();
  await selectLock(page, newGateway);
  await selectNetwork(page, 'Lake House');
  await password(page).fill('open-sesame');
  await answerDialog(page, 'Okay', 'Please enter the Wi-Fi password');
  await answerDialog(page, 'Confirm Password', 'If the given password is wrong');
  await platform.post('fault', { path: 'userdevices/gateway/tp1', status: 500 });
  await tapInModal(page, 'Next');
  await expect(modal(page)).toContainText('(ETGI200)');
  await tapInModal(page, 'Go Back');
  await answerDialog(page, 'Exit', 'The gateway is not in your home yet');
  await expect(page.locator('ion-modal')).toHaveCount(0);

  // The cloud registers it, but the application closes before the answer.
  await scan();
  await page.clock.runFor(10_500);
  // The name form follows directly: the network and its password are remembered from the first
  // attempt, so "Next" is enough.
  await selectLock(page, newGateway);
  await platform.post('fault', { path: 'userdevices/gateway/tp1', lost: true });
  await tapInModal(page, 'Next');
  // The page shows the same code for a lost answer as for a refusal, although this time the cloud
  // has registered the gateway.
  await expect(modal(page)).toContainText('(ETGI200)');
  await page.reload();

  await expect(shown(page).locator('ui-row').first()).toBeVisible();
  await scan();
  await page.clock.runFor(10_500);
  await selectLock(page, newGateway);
  await expect(modal(page)).not.toContainText('No Wi-Fi is chosen');
  await modal(page).getByRole('textbox').fill('Hall Gateway');
  await tapInModal(page, 'Next');
  await expect(modal(page)).toContainText('Device added successfully');
  // The network was chosen only once, before two failures and a reload, and still has to arrive
  // with the final registration.
  expect(await platform.device(newGateway)).toMatchObject({
    device_name: 'Hall Gateway',
    device_config: { modelNum: 'G2', networkName: 'Lake House' },
  });
  await tapInModal(page, 'Done');

  await scan();
  await page.clock.runFor(10_500);
  // After a success the gateway is no longer kept as interrupted, so even a complete search must
  // not offer it again.
  await expect(modal(page)).toContainText('No nearby Devices Found');
});

test('a gateway without Wi-Fi is reported as offline before and after it is added', async ({
  page,
  platform,
}) => {
  await openSetup(page, platform, 'Lock Gateway');
  await modal(page).getByRole('checkbox').click();
  await tapInModal(page, 'Next');
  await selectLock(page, newGateway);
  // No network has been chosen. The first "Next" brings the warning, and the second one accepts
  // it.
  await tapInModal(page, 'Next');
  await expect(modal(page)).toContainText('the gateway stays offline');
  await tapInModal(page, 'Next');
  await expect(modal(page)).toContainText('Device added successfully');
  await expect(modal(page)).toContainText('the gateway stays offline');
  expect((await platform.device(newGateway)).broker).toBe(false);
});
