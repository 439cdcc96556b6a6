import {
  answerDialog,
  choose,
  dialog,
  expect,
  holdAnswer,
  shown,
  tabButton,
  test,
  title,
  toast,
} from './app.ts';
import { openDevices, press, step, title as stepTitle, unfold } from './setup.ts';
import type { Page } from '@playwright/test';
import type { Platform } from './app.ts';

test.use({ contextOptions: { reducedMotion: 'reduce' } });

const [shed, dongle, newLock, newGateway] = [
  'a4cf1200001c',
  'a4cf12000013',
  'a4cf12000108',
  'a4cf12000109',
];

async function openPairing(page: Page, platform: Platform) {
  await openDevices(page, platform);
  await unfold(page, 'Other');
  await shown(page).getByText('Shed Door', { exact: true }).click();
  await shown(page).getByText('Pair with Dongle', { exact: true }).click();
  await expect(title(page)).toHaveText('Pair with Dongle');
  await expect(shown(page).getByRole('button', { name: 'Next' })).toBeDisabled();
  await choose(page, 'Dongle to Pair', 'Lock Dongle');
}
const next = (page: Page) => shown(page).getByRole('button', { name: 'Next' }).click();

test('a lock that is paired with a dongle opens remotely', async ({ page, platform }) => {
  const { _id: ud_id } = await platform.device(shed);
  await openPairing(page, platform);
  // The dongle confirms before the cloud has answered.
  const release = await holdAnswer(page, /send_offline_key/);
  await next(page);
  await expect(shown(page)).toContainText('Pairing Now');
  const keys = async () => Object.keys((await platform.device(dongle)).offline_keys ?? {});
  await expect.poll(keys).toContain(shed);
  await release();
  await expect(shown(page)).toContainText('Pairing Done!');

  await platform.ask('asha', 'deviceevents/lock/operate', { ud_id, command: 'UNLOCK' });
  await expect.poll(async () => (await platform.device(shed)).state.lock?.locked).toBe(false);
});

test('pairing fails safely while the dongle is offline, and works when it is back', async ({
  page,
  platform,
}) => {
  await page.clock.install();
  await platform.post('power', { devices: { [dongle]: { broker: false } } });
  await openPairing(page, platform);
  await next(page);
  await expect(shown(page)).toContainText('Trying to contact the dongle');
  await platform.post('report', { device: dongle, status: '0' });
  await page.clock.runFor(19_000);
  await expect(shown(page)).toContainText('Trying to contact the dongle');
  await page.clock.runFor(1500);
  await answerDialog(page, 'Okay', 'Unable to reach Device');
  expect(await platform.sent('cloud', 'lock/session')).toEqual([]);

  await next(page);
  await platform.post('power', { devices: { [dongle]: { broker: true } } });
  await expect(shown(page)).toContainText('Pairing Done!');
});

test('pairing stops if the lock is unreachable or the page is left, and can be restarted', async ({
  page,
  platform,
}) => {
  await page.clock.install();
  await platform.post('power', { devices: { [shed]: { bluetooth: false } } });
  await openPairing(page, platform);
  await next(page);
  await expect(shown(page)).toContainText('Connecting');
  await page.clock.runFor(10_500);
  await expect(shown(page)).toContainText('(ET002)');
  await shown(page).getByRole('button', { name: 'Go Back' }).click();

  await platform.post('power', {
    devices: { [shed]: { bluetooth: true, lock_trouble: 'silent' } },
  });
  await next(page);
  await expect(shown(page)).toContainText('Pairing Now');
  await page.getByRole('tab', { name: 'Home' }).click();
  await expect.poll(async () => (await platform.device(shed)).link).toBeUndefined();
  await page.getByRole('tab', { name: 'Settings' }).click();
  await platform.post('power', { devices: { [shed]: { lock_trouble: 'none' } } });
  await next(page);
  await expect(shown(page)).toContainText('Pairing Done!');
});

async function add(page: Page, platform: Platform, type: string) {
  await openDevices(page, platform);
  await shown(page).getByRole('button', { name: 'Add Device' }).click();
  await press(page, type);
  await press(page, 'Next');
  await expect(stepTitle(page)).toHaveText('2. Configure Lock');
}
const pick = (page: Page, id: string) => step(page).locator('ui-row', { hasText: id }).click();

test('a lock that the cloud refused can be registered again', async ({
  page,
  platform,
}) => {
  platform.expectLog(/500/);
  await add(page, platform, 'Door Lock Pro');
  await pick(page, newLock);
  await press(page, 'Back');
  await pick(page, newLock);
  await step(page).getByRole('textbox').fill('Attic Door');
  await platform.post('fault', { path: 'userdevices/lock/tp1', status: 500 });
  await press(page, 'Next');
  await expect(step(page)).toContainText('(ETLI200)');
  await expect(step(page).getByRole('button', { name: 'Back', exact: true })).toHaveCount(0);
  await press(page, 'Go Back');
  await expect(dialog(page)).toContainText('the lock must be reset');
  await answerDialog(page, 'Continue');
  await expect(page.getByRole('alertdialog')).toHaveCount(0);

  await press(page, 'Retry');
  await expect(step(page)).toContainText('Device added successfully');
  await press(page, 'Done');
  await expect(page.locator('ion-modal')).toHaveCount(0);
  await unfold(page, 'Other');
  await expect(shown(page).getByText('Attic Door', { exact: true })).toBeVisible();
  const [refused, registered] = await platform.sent('cloud', 'lock/tp1');
  expect(registered?.body).toEqual(refused?.body);
  expect(registered?.body).toMatchObject({ lockAlias: 'Attic Door', device_id: newLock });
});

test('an interrupted registration of a lock is offered again', async ({ page, platform }) => {
  platform.expectLog(/500/);
  await page.clock.install();
  await add(page, platform, 'Door Lock Pro');
  await pick(page, newLock);
  await platform.post('fault', { path: 'userdevices/lock/tp1', status: 500 });
  await press(page, 'Next');
  await expect(step(page)).toContainText('(ETLI200)');
  await page.reload();

  await tabButton(page, 'Settings').click();
  await shown(page).locator('ui-row').getByText('Devices', { exact: true }).click();
  await shown(page).getByRole('button', { name: 'Add Device' }).click();
  await press(page, 'Door Lock Pro');
  await press(page, 'Next');
  await expect(step(page)).toContainText('Scanning for devices nearby');
  await page.clock.runFor(10_500);
  await pick(page, newLock);
  await step(page).getByRole('textbox').fill('Attic Door');
  await press(page, 'Next');
  await expect(step(page)).toContainText('Device added successfully');
  expect(await platform.device(newLock)).toMatchObject({ device_name: 'Attic Door' });
});

test('the search for locks can be repeated and cancelled', async ({
  page,
  platform,
}) => {
  await page.clock.install();
  await platform.post('power', { devices: { [newLock]: { bluetooth: false } } });
  await add(page, platform, 'Door Lock Pro');
  await expect(step(page)).toContainText('Scanning for devices nearby');
  await page.clock.runFor(10_500);
  await expect(step(page)).toContainText('No nearby Devices Found');
  await expect(step(page)).toContainText('must be reset before it can be found');
  await platform.post('power', { devices: { [newLock]: { bluetooth: true } } });
  await press(page, 'Try again');
  await expect(step(page).locator('ui-row')).toHaveText(new RegExp(newLock));
  await press(page, 'Back');
  await expect(stepTitle(page)).toHaveText('1. Select Device Type');
  await press(page, 'Next');
  await expect(stepTitle(page)).toHaveText('2. Configure Lock');
  await press(page, 'Cancel');
  await answerDialog(page, 'Exit');
  await expect(page.locator('ion-modal')).toHaveCount(0);
});

for (const [outcome, status] of [['refused', 500] as const, ['added'] as const])
  test(`a user who leaves during a lock’s registration is told that it was ${outcome}`, async ({
    page,
    platform,
  }) => {
    platform.expectLog(/500/);
    await add(page, platform, 'Door Lock Pro');
    await pick(page, newLock);
    await step(page).getByRole('textbox').fill('Attic Door');
    await platform.post('fault', { path: 'userdevices/lock/tp1', status, delayMs: 3000 });
    await press(page, 'Next');
    await expect(step(page)).toContainText('Configuring the Device');
    await press(page, 'Cancel');
    await answerDialog(page, 'Exit');
    await expect(page.locator('ion-modal')).toHaveCount(0);
    if (status) return expect(dialog(page)).toContainText('the lock must be reset');
    await expect(toast(page, 'Device added successfully')).toBeVisible();
    await unfold(page, 'Other');
    await expect(shown(page).getByText('Attic Door', { exact: true })).toBeVisible();
  });

test('a lock is reset before it is deleted from the home, unless that was already done', async ({
  page,
  platform,
}) => {
  const remove = async () => {
    await unfold(page, 'Other');
    await shown(page).getByText('Door Lock Pro', { exact: true }).click();
    // Dongles do not support third-party locks.
    await expect(shown(page)).not.toContainText('Pair with Dongle');
    await shown(page).getByText('Delete Device', { exact: true }).click();
    await answerDialog(page, 'Delete', 'this deletes all device details');
  };
  const waits = async () => (await platform.device(newLock)).access_point;
  const addNameless = async () => {
    await shown(page).getByRole('button', { name: 'Add Device' }).click();
    await press(page, 'Door Lock Pro');
    await press(page, 'Next');
    await pick(page, newLock);
    await press(page, 'Next');
    await press(page, 'Done');
    await expect(page.locator('ion-modal')).toHaveCount(0);
  };
  await openDevices(page, platform);
  await addNameless();
  platform.expectLog(/500/);
  await platform.post('fault', { path: 'userdevices/userdevice/delete', status: 500 });
  await remove();
  await answerDialog(page, 'Okay', 'Internal Server Error');
  expect(await waits()).toBe(true);

  await shown(page).getByRole('button', { name: 'back' }).click();
  await addNameless();
  expect(await waits()).toBe(false);
  // It was reset by hand or by another phone.
  await platform.post('power', { devices: { [newLock]: { access_point: true } } });
  await remove();
  await expect(title(page)).toHaveText('Devices');
  expect((await platform.device(newLock)).home).toBeFalsy();

  await addNameless();
  await platform.post('power', { devices: { [newLock]: { bluetooth: false } } });
  await remove();
  await answerDialog(page, 'Okay', 'keep the mobile nearby');
  await platform.post('power', { devices: { [newLock]: { bluetooth: true } } });
  await shown(page).getByRole('button', { name: 'back' }).click();
  await remove();
  await expect(title(page)).toHaveText('Devices');
  expect(await waits()).toBe(true);
});

const password = (page: Page) => dialog(page).getByPlaceholder('Password');
const network = (page: Page, name: string) => step(page).getByText(name, { exact: true }).click();

test('a gateway joins the Wi-Fi with the right password, and each step can be corrected', async ({
  page,
  platform,
}) => {
  await add(page, platform, 'Lock Gateway');
  await expect(step(page).getByRole('button', { name: 'Next' })).toBeDisabled();
  await step(page).getByRole('checkbox').click();
  await press(page, 'Next');
  await pick(page, newGateway);
  await expect(step(page)).toContainText('Select your home Wi-Fi');

  await network(page, 'Next Door');
  await password(page).fill('not-ours');
  await answerDialog(page, 'Okay', 'Please enter the Wi-Fi password');
  await answerDialog(page, 'Confirm Password', 'If the given password is wrong');
  await press(page, 'Next');
  await expect(step(page)).toContainText('(ETGI200)');

  for (const before of ['Enter a name for the device', 'Select your home Wi-Fi']) {
    await press(page, 'Back');
    await expect(step(page)).toContainText(before);
  }
  await network(page, 'Lake House');
  // Another network's password is not filled in.
  await expect(password(page)).toHaveValue('');
  await password(page).fill('open-sesame');
  await answerDialog(page, 'Okay', 'Please enter the Wi-Fi password');
  await answerDialog(page, 'Confirm Password', 'If the given password is wrong');
  await step(page).getByRole('textbox').fill('Hall Gateway');

  // The cloud registers the gateway, but refuses the following update.
  platform.expectLog(/500/);
  const intentIn = (body: unknown) => (body as { intent: number }).intent;
  await page.route(
    /gateway\/tp1/,
    (route) =>
      intentIn(route.request().postDataJSON()) === 16
        ? route.fulfill({ status: 500, json: {} })
        : route.continue(),
    { times: 2 },
  );
  await press(page, 'Next');
  await expect(step(page)).toContainText('(ETGU200)');
  await press(page, 'Retry');
  await expect(step(page)).toContainText('Device added successfully');
  const sent = await platform.sent('cloud', 'gateway/tp1');
  expect(sent.map(({ body }) => intentIn(body))).toEqual([15, 16]);
  await press(page, 'Done');
  await unfold(page, 'Other');
  await expect(shown(page).getByText('Hall Gateway', { exact: true })).toBeVisible();
});

test('an interrupted registration of a gateway is offered again, with its Wi-Fi', async ({
  page,
  platform,
}) => {
  platform.expectLog(/500|ERR_/);
  const scan = async () => {
    await shown(page).getByRole('button', { name: 'Add Device' }).click();
    await press(page, 'Lock Gateway');
    await press(page, 'Next');
    await step(page).getByRole('checkbox').click();
    await press(page, 'Next');
    await expect(step(page)).toContainText('Scanning for devices nearby');
  };
  await page.clock.install();
  await openDevices(page, platform);
  await scan();
  await pick(page, newGateway);
  await network(page, 'Lake House');
  await password(page).fill('open-sesame');
  await answerDialog(page, 'Okay', 'Please enter the Wi-Fi password');
  await answerDialog(page, 'Confirm Password', 'If the given password is wrong');
  await platform.post('fault', { path: 'userdevices/gateway/tp1', status: 500 });
  await press(page, 'Next');
  await expect(step(page)).toContainText('(ETGI200)');
  await press(page, 'Go Back');
  await answerDialog(page, 'Exit', 'The gateway is not in your home yet');
  await expect(page.locator('ion-modal')).toHaveCount(0);

  // The cloud registers it, but the application closes before the answer.
  await scan();
  await page.clock.runFor(10_500);
  await pick(page, newGateway);
  await platform.post('fault', { path: 'userdevices/gateway/tp1', lost: true });
  await press(page, 'Next');
  await expect(step(page)).toContainText('(ETGI200)');
  await page.reload();

  await expect(shown(page).locator('ui-row').first()).toBeVisible();
  await scan();
  await page.clock.runFor(10_500);
  await pick(page, newGateway);
  await expect(step(page)).not.toContainText('No Wi-Fi is chosen');
  await step(page).getByRole('textbox').fill('Hall Gateway');
  await press(page, 'Next');
  await expect(step(page)).toContainText('Device added successfully');
  expect(await platform.device(newGateway)).toMatchObject({
    device_name: 'Hall Gateway',
    device_config: { modelNum: 'G2', networkName: 'Lake House' },
  });
  await press(page, 'Done');

  await scan();
  await page.clock.runFor(10_500);
  await expect(step(page)).toContainText('No nearby Devices Found');
});

test('a gateway without Wi-Fi is reported as offline before and after it is added', async ({
  page,
  platform,
}) => {
  await add(page, platform, 'Lock Gateway');
  await step(page).getByRole('checkbox').click();
  await press(page, 'Next');
  await pick(page, newGateway);
  await press(page, 'Next');
  await expect(step(page)).toContainText('the gateway stays offline');
  await press(page, 'Next');
  await expect(step(page)).toContainText('Device added successfully');
  await expect(step(page)).toContainText('the gateway stays offline');
  expect((await platform.device(newGateway)).broker).toBe(false);
});
