/*
 * Drives the lock's page in a browser: unlocking and locking over Bluetooth, a dongle or a
 * gateway, then settings, credentials and battery level. The page sends its commands while the
 * platform fixture changes devices, spoils requests or acts as another phone. Most tests compare
 * what the screen claims with the state the lock really has, because a wrong claim about a door is
 * the failure that matters here. Tests with time limits install the clock before the page opens.
 */
import type { Page } from '@playwright/test';
import { answerDialog, dialog, expect, tapInModal, test, tile, toast } from './app.ts';
import type { Platform } from './app.ts';
import { goToLock, openLock } from './locks.ts';

/**
 * The keys are the names on the screen, the values the ids on the platform. By default the Shed
 * Door works over Bluetooth, the Front Door over the dongle, and the Back Door and the Cellar Door
 * over the gateway.
 */
const locks = {
  'Front Door': 'a4cf12000012',
  'Back Door': 'a4cf12000014',
  'Shed Door': 'a4cf1200001c',
  'Cellar Door': 'a4cf1200001d',
};
type Name = keyof typeof locks;
const dongle = 'a4cf12000013';
const gateway = 'a4cf12000015';

const screen = (page: Page) => page.locator('page-lock-lock');
/**
 * The exact match is essential: as a substring, "Lock" would also match "Unlock" and "Lock
 * Settings", and Playwright refuses to click when several buttons match.
 */
const press = (page: Page, name: string) =>
  screen(page).getByRole('button', { name, exact: true }).click();

/**
 * Reads the lock's own state, independently of the screen. Without a known state it gives
 * undefined, which passes neither as locked nor as unlocked.
 */
const isLocked = async (platform: Platform, name: Name) =>
  (await platform.device(locks[name])).state.lock?.locked;

/**
 * These conditions last until they are set again, unlike a "fault", which is used up by a request.
 * Tests that go on to a success have to withdraw them.
 */
const setFaults = (platform: Platform, id: string, faults: object) =>
  platform.post('power', { devices: { [id]: faults } });

/** The lock commands that the cloud received, in order. */
async function sentCommands(platform: Platform) {
  const sent = await platform.sent('cloud', 'lock/session|lock/operate|gateway/tp1');
  return sent.map(({ body }) => {
    // Object() turns a null or undefined body into an empty object, so that taking it apart does
    // not throw.
    const { action, command, intent } = Object(body) as Record<string, unknown>;
    // Each channel names its command in a different field: a gateway body with intent 20 gives 20,
    // a dongle body with command "UNLOCK" gives "UNLOCK".
    return intent ?? command ?? action;
  });
}

/**
 * The first command reveals which channel was really used, as the screen looks alike for all of
 * them. Without a switch label the lock's default channel is tested.
 */
const channels: [
  channel: string,
  name: Name,
  switchLabel: string | undefined,
  firstCommand: unknown,
][] = [
  ['Bluetooth', 'Shed Door', undefined, 'start_with_bytes'],
  ['the dongle', 'Front Door', undefined, 'UNLOCK'],
  ['Bluetooth instead of the dongle', 'Front Door', 'Use Dongle to Operate', 'start_with_bytes'],
  ['the gateway', 'Back Door', undefined, 20],
  ['Bluetooth instead of the gateway', 'Back Door', 'Use Bluetooth to Operate', 23],
];
for (const [channel, name, switchLabel, firstCommand] of channels)
  test(`a door unlocks and locks over ${channel}`, async ({ page, platform }) => {
    await openLock(page, platform, name);
    if (switchLabel) await screen(page).getByText(switchLabel).click();
    // A double click sends one command.
    await screen(page).getByRole('button', { name: 'Unlock', exact: true }).dblclick();
    await expect(screen(page).getByRole('status')).toContainText(['Unlocked']);
    expect(await isLocked(platform, name)).toBe(false);
    // Other commands may follow on the same channel, so only repetitions of the first are counted.
    // A second one would mean that the double click had unlocked twice.
    const isFirst = (command: unknown) => command === firstCommand;
    await expect
      .poll(async () => (await sentCommands(platform)).filter(isFirst))
      .toEqual([firstCommand]);
    // The connection is closed, so that other phones can connect.
    await expect.poll(async () => (await platform.device(locks[name])).link).toBeUndefined();
    await press(page, 'Go Back');
    await press(page, 'Lock');
    // The comparison is case-sensitive, so an "Unlocked" left over from the first half does not
    // pass as "Locked".
    await expect(screen(page).getByRole('status')).toContainText(['Locked']);
    expect(await isLocked(platform, name)).toBe(true);
  });

test('a door is unlocked with the keyboard alone', async ({ page, platform }) => {
  // Focuses the button directly and presses Enter, without the mouse. The Tab key is used only
  // where the order of focus is itself under test.
  const key = async (name: string) => {
    await screen(page).getByRole('button', { name, exact: true }).focus();
    await page.keyboard.press('Enter');
  };
  const heading = (name: string) => screen(page).getByRole('heading', { name, exact: true });
  await openLock(page, platform, 'Back Door');
  await key('Unlock');
  // The button that was pressed is gone with its view, so focus has to move to the new heading;
  // otherwise a keyboard user would start again from the top of the page.
  await expect(heading('Unlocked')).toBeFocused();
  // From the heading, one Tab has to reach the button that leads back.
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  await expect(heading('Lock')).toBeFocused();
  await key('Lock Settings');
  await expect(heading('Lock')).toBeFocused();
  const others = screen(page).getByRole('button', { name: 'Other Settings' });
  await expect(others).toHaveAttribute('aria-expanded', 'false');
  await key('Other Settings');
  await expect(others).toHaveAttribute('aria-expanded', 'true');
  // Expanding a section does not replace the view, so here the focus stays on the button.
  await expect(others).toBeFocused();
});

const unknownResult = 'The action might be happened';
/**
 * The last column is true where the command may have reached the lock before contact was lost. A
 * refusal, or a lock that was never reached, leaves no such doubt.
 */
const failures: [what: string, fault: object, message: string, isUnknown: boolean][] = [
  ['refuses', { lock_trouble: 'refuses' }, '(EA003)', false],
  ['ends the session', { lock_trouble: 'expires' }, '(EA001)', false],
  ['waits for its configuration', { lock_trouble: 'configuring' }, '(E206)', false],
  ['loses the connection', { lock_trouble: 'drops' }, '(E303)', true],
  ['does not answer', { lock_trouble: 'silent' }, '(ET004)', true],
  ['is out of reach', { bluetooth: 'hang' }, '(ET001)', false],
];
for (const [what, fault, message, isUnknown] of failures)
  test(`a lock that ${what} is not reported as unlocked`, async ({ page, platform }) => {
    await page.clock.install();
    await openLock(page, platform, 'Shed Door');
    await setFaults(platform, locks['Shed Door'], fault);
    await press(page, 'Unlock');
    // The clock may jump only once the command is on its way. An earlier jump could end the
    // connecting stage instead and bring a different message.
    if (message === '(ET004)') await expect(screen(page)).toContainText('Sending Command');
    // Codes that begin with "(ET" appear after a wait, here (ET004) and (ET001), and 41 seconds
    // pass both limits. The other failures show up without moving the clock.
    if (message.startsWith('(ET')) await page.clock.fastForward('00:41');
    await expect(screen(page)).toContainText(message);
    await expect(screen(page).getByText(unknownResult)).toHaveCount(isUnknown ? 1 : 0);
    expect(await isLocked(platform, 'Shed Door')).toBe(true);
    // Resets both kinds of fault, whichever was set. The second attempt then shows that the
    // failure left nothing behind that blocks the next command.
    await setFaults(platform, locks['Shed Door'], { lock_trouble: 'none', bluetooth: true });
    await press(page, 'Go Back');
    await press(page, 'Unlock');
    await expect(screen(page).getByRole('status')).toContainText(['Unlocked']);
  });

test('a door is not reported as locked if the dongle carried out another phone’s command', async ({
  page,
  platform,
}) => {
  await openLock(page, platform, 'Front Door');
  const path = 'deviceevents/lock/operate';
  // The page's own "Lock" gets no answer, so any change it sees in the lock must come from
  // elsewhere.
  await platform.post('fault', { path, hang: true });
  await press(page, 'Lock');
  await expect(screen(page)).toContainText('Connecting');
  const { _id: ud_id } = await platform.device(locks['Front Door']);
  // Sent only after the page shows "Connecting", so that the foreign command falls into the time
  // in which the page waits for its own.
  await platform.ask('asha', path, { command: 'UNLOCK', ud_id });
  // The lock did move, but in the other direction. The page may say that something happened, not
  // that the door is locked.
  await expect(screen(page).getByRole('status')).toContainText(['The lock was operated']);
});

test('after a lost "Unlock" the result of "Lock" is unknown until the lock is asked', async ({
  page,
  platform,
}) => {
  platform.expectLog(/ERR_FAILED/);
  await openLock(page, platform, 'Back Door');
  const path = 'userdevices/gateway/tp1';
  // The request is cut off in the browser, so the cloud does not receive it. The page cannot know
  // that and has to treat the outcome as open.
  await page.route(`**/${path}`, (route) => route.abort(), { times: 1 });
  await press(page, 'Unlock');
  await expect(screen(page)).toContainText('It is not known whether the lock has obeyed');
  await press(page, 'Go Back');
  await press(page, 'Lock');
  // This "Lock" gets through, but the lost "Unlock" might still be carried out after it, so the
  // page does not claim "Locked".
  await expect(screen(page)).toContainText('The lock was operated');
  // The lost command arrives late.
  const { _id: UDid, home: home_id } = await platform.device(locks['Back Door']);
  // Intent 20 is the gateway's unlock command, as in the table of channels. After it the door is
  // open, although "Lock" was the last thing pressed.
  await platform.ask('asha', path, { intent: 20, home_id, UDid });
  await press(page, 'Ask the Lock');
  await expect(screen(page).getByRole('status')).toHaveText(['Unlocked']);

  // The lock's clock is set back: the last record no longer has the latest date.
  await press(page, 'Go Back');
  for (const name of ['Lock Settings', 'Other Settings', 'Calibrate Lock']) await press(page, name);
  // Sets the page's time back by 86,400,000 ms, which is one day, without firing timers.
  // Calibrating passes this time on to the lock. Date.now() here is the test's own clock, so the
  // later call restores the real time.
  await page.clock.setSystemTime(Date.now() - 86_400_000);
  await tapInModal(page, 'Calibrate');
  await tapInModal(page, 'Done');
  await page.clock.setSystemTime(Date.now());
  await press(page, 'Close');
  await page.route(`**/${path}`, (route) => route.abort(), { times: 1 });
  await press(page, 'Lock');
  await press(page, 'Go Back');
  await press(page, 'Unlock');
  // The new records are dated a day before the older ones. The latest date no longer marks the
  // last operation, so the page has to admit that it cannot tell.
  await press(page, 'Ask the Lock');
  await expect(screen(page)).toContainText('does not say whether it is locked');
});

for (const [channel, name] of [
  ['gateway', 'Back Door'],
  ['dongle', 'Front Door'],
] as const)
  test(`unlocking through the ${channel} does not ask for Bluetooth`, async ({
    page,
    platform,
  }) => {
    await page.goto(platform.url);
    await platform.post('phone', { bluetooth: false });
    await openLock(page, platform, name);
    await press(page, 'Unlock');
    await expect(screen(page).getByRole('status')).toContainText(['Unlocked']);
    // Checked after the door has opened. Right after the press, a count of zero would prove
    // nothing, as a dialog might still have been about to appear.
    await expect(dialog(page)).toHaveCount(0);
  });

test('a lock’s screens show its name, and close when it is deleted', async ({ page, platform }) => {
  await openLock(page, platform, 'Back Door');
  const { _id: id } = await platform.device(locks['Back Door']);
  await platform.ask('asha', 'userdevices/userdevice', { id, device_name: 'Garden Door' });
  // Returning to the foreground makes the app fetch its devices again, which is how it learns of
  // the other user's change.
  await platform.post('phone', { resume: true });
  await expect(screen(page)).toContainText('Garden Door');
  await press(page, 'Lock Settings');
  await press(page, 'Passcodes');
  await press(page, 'Cleaner');
  const details = page.locator('app-fingerprint-details');
  await expect(details).toContainText('Garden Door');
  await platform.ask('asha', 'userdevices/userdevice/delete', { id });
  // The details are open on top of the lock's page at this moment, so both have to close and not
  // just the upper one.
  await platform.post('phone', { resume: true });
  await expect(toast(page, 'This device is no longer in the home.')).toBeVisible();
  await expect(page.locator('ion-modal')).toHaveCount(0);
});

test('a door does not open when the question about Bluetooth is answered too late', async ({
  page,
  platform,
}) => {
  // Matches "Ping timeout" as well as "Timeout": the jumps of the clock also run out the message
  // connection's own time limits.
  platform.expectLog(/Message broker: (Ping t|T)imeout/);
  await page.clock.install();
  await platform.signIn(page);
  await platform.post('phone', { bluetooth: false });
  await goToLock(page, 'Shed Door');
  // A locator is evaluated at each use, so the same constant finds the second question further
  // down.
  const question = dialog(page, 'Bluetooth is disabled, enable?');
  await press(page, 'Unlock');
  await expect(question).toContainText('Unlock Shed Door');
  // Just over a minute goes by without an answer. The question has to withdraw itself, as agreeing
  // later would open a door that nobody is waiting at any more.
  await page.clock.runFor(61_000);
  await expect(question).toHaveCount(0);
  await answerDialog(page, 'Okay', 'Please go to Settings and Enable Bluetooth');
  await press(page, 'Go Back');

  await press(page, 'Unlock');
  await expect(question).toBeVisible();
  // The phone sleeps.
  await page.clock.fastForward('01:00:00');
  await expect(question).toHaveCount(0);
  // Even after an hour's sleep, neither question has led to a command.
  expect(await isLocked(platform, 'Shed Door')).toBe(true);
});

test('a lock whose dongle is offline can be unlocked nearby', async ({ page, platform }) => {
  await openLock(page, platform, 'Front Door');
  const useDongle = screen(page).getByRole('switch', { name: 'Use Dongle to Operate' });
  await expect(useDongle).toBeChecked();
  await setFaults(platform, dongle, { broker: false });
  // The dongle went offline while the page was open, so the switch has to follow without a reload.
  await expect(useDongle).not.toBeChecked();
  await expect(screen(page).getByAltText('No Dongle Connected')).toBeVisible();

  platform.expectLog(/424/);
  // Turns the dongle on again against the page's advice, which is the way to reach the question
  // below.
  await screen(page).getByText('Use Dongle to Operate').click();
  await press(page, 'Unlock');
  await answerDialog(page, 'Cancel', 'Unable to reach dongle');
  await press(page, 'Unlock');
  // This answer sends the command over Bluetooth instead; the "Cancel" before it left the door as
  // it was.
  await answerDialog(page, "I'm Nearby", 'Unable to reach dongle');
  await expect(screen(page).getByRole('status')).toContainText(['Unlocked']);
  expect(await isLocked(platform, 'Front Door')).toBe(false);
});

test('a dongle’s failure is explained', async ({ page, platform }) => {
  await openLock(page, platform, 'Front Door');
  // The dongle itself is online but cannot reach the lock, so the error comes from the dongle and
  // not from the cloud.
  await setFaults(platform, locks['Front Door'], { bluetooth: false });
  await press(page, 'Unlock');
  await expect(screen(page)).toContainText('(ED100)');
  expect(await isLocked(platform, 'Front Door')).toBe(true);
});

test('a lock that its gateway cannot unlock offers its settings and Bluetooth', async ({
  page,
  platform,
}) => {
  platform.expectLog(/400|424/);
  await openLock(page, platform, 'Cellar Door');
  await press(page, 'Unlock');
  await expect(screen(page)).toContainText('Enable Remote Unlock settings');
  await press(page, 'Go To Settings');
  const settings = page.locator('page-remote-unlock');
  await settings.getByRole('button', { name: 'Close' }).click();
  // Closing the settings returns to the failed attempt, which still has to be dismissed with "Go
  // Back".
  await expect(settings).toHaveCount(0);
  await press(page, 'Go Back');

  await setFaults(platform, gateway, { broker: false });
  await press(page, 'Unlock');
  await expect(screen(page)).toContainText('(ETGO101)');
  expect(await isLocked(platform, 'Cellar Door')).toBe(true);
  // A successful status with a list that is not a list: the page has to report an error instead of
  // relying on the status alone.
  const nonsense = { status: 200, body: { list: 'none' } };
  await platform.post('fault', { path: 'userdevices/lock/tp1', method: 'POST', ...nonsense });
  await press(page, 'Try Bluetooth');
  await expect(screen(page)).toContainText('(ETTO104)');
  await press(page, 'Go Back');
  // The spoiled answer was used up by the first attempt, so the same path now leads over Bluetooth
  // to an open door.
  await press(page, 'Unlock');
  await press(page, 'Try Bluetooth');
  await expect(screen(page).getByRole('status')).toContainText(['Unlocked']);
  expect(await isLocked(platform, 'Cellar Door')).toBe(false);
});

test('auto lock is enabled on a lock, and leaving during a command asks first', async ({
  page,
  platform,
}) => {
  await openLock(page, platform, 'Shed Door');
  await press(page, 'Lock Settings');
  await press(page, 'Enable Auto Lock');
  await expect(screen(page)).toContainText('Success!');
  // Asks the lock itself, since the success message could appear without the setting having
  // arrived.
  expect((await platform.device(locks['Shed Door'])).inside?.auto_lock).toBeGreaterThan(0);
  await press(page, 'Go Back');

  // A silent lock keeps the command pending, and only then does leaving need a confirmation.
  await setFaults(platform, locks['Shed Door'], { lock_trouble: 'silent' });
  await press(page, 'Unlock');
  await expect(screen(page)).toContainText('Sending Command');
  await press(page, 'Close');
  // "Wait" must leave the command running, which the next check confirms.
  await answerDialog(page, 'Wait', unknownResult);
  await expect(screen(page)).toContainText('Sending Command');
  // The phone's back button.
  await platform.post('phone', { back: true });
  await answerDialog(page, 'Go Back', unknownResult);
  // No command is pending any more, so this time the page closes without a question.
  await press(page, 'Close');
  await expect(screen(page)).toHaveCount(0);
});

test('credentials are reloaded after their details close, and "Close" goes back one step', async ({
  page,
  platform,
}) => {
  await openLock(page, platform, 'Back Door');
  await press(page, 'Lock Settings');
  const rows = screen(page).locator('ui-row');
  for (const [kind, name] of [
    ['Fingerprints', "Asha's Thumb"],
    ['Passcodes', 'Cleaner'],
    ['Key Cards', 'Spare Card'],
  ] as const) {
    await press(page, kind);
    // The list demands exactly one row, so credentials of another kind that were left in the list
    // would fail here.
    await expect(rows).toHaveText([name]);
    await press(page, 'Close');
  }

  const { _id: UDid } = await platform.device(locks['Back Door']);
  const code = { keyboardPwd: 123456, keyboardPwdName: '', startDate: 0, endDate: 0, addType: 1 };
  await press(page, 'Passcodes');
  await press(page, 'Cleaner');
  // The passcode is added from outside while the details are open, so the list behind them is
  // outdated. Only reloading it on close can show the second row.
  await platform.ask('asha', 'userdevices/lock/tp1', {
    intent: 8,
    home_id: 'lake-house',
    UDid,
    ...code,
  });
  const details = page.locator('app-fingerprint-details');
  await details.getByRole('button', { name: 'Close' }).click();
  await expect(rows).toHaveText(['Cleaner', 'Custom Passcode 2']);

  platform.expectLog(/500/);
  await press(page, 'Close');
  await platform.post('fault', { path: 'userdevices/lock/tp1', method: 'POST', status: 500 });
  await press(page, 'Passcodes');
  await answerDialog(page, 'Okay');
  // When loading fails, the rows from the last success stay visible instead of an empty list.
  await expect(rows).toHaveCount(2);
  // The first "Close" leads from the passcodes to the settings, the second from there to the main
  // view. Each is recognised by a button found there.
  for (const left of ['Passcodes', 'Unlock']) {
    await press(page, 'Close');
    await expect(screen(page).getByRole('button', { name: left, exact: true })).toBeVisible();
  }
});

test('the battery level is read again when it is outdated', async ({ page, platform }) => {
  await page.clock.install();
  await openLock(page, platform, 'Back Door');
  const level = screen(page).getByText(/^\d+%$/);
  await expect(level).toBeVisible();
  // Opening the page reads the level through this path, so the number of requests shows whether a
  // remembered value was used.
  const reads = async () => (await platform.sent('cloud', 'lock/tp1')).length;
  // Closes the page completely and opens it from the home's tile. The count is taken once a level
  // is visible, whether remembered or new.
  const again = async () => {
    await press(page, 'Close');
    await expect(screen(page)).toHaveCount(0);
    await tile(page, 'Back Door').getByRole('button').first().click();
    await expect(level).toBeVisible();
    return reads();
  };
  // Still the single request from the first opening: a recent level is shown again without asking
  // the lock.
  expect(await again()).toBe(1);
  // Five minutes later the remembered level counts as outdated, so the next opening adds one
  // request.
  await page.clock.fastForward('05:00');
  expect(await again()).toBe(2);
});
