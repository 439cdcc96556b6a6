/*
 * Checks how the app adds, shows and deletes the fingerprints, passcodes and key cards of one
 * smart lock. A credential lives in two places, on the lock and in the cloud's list, and many
 * tests interrupt the way between them: by a trouble of the lock, a refused or lost cloud answer,
 * a closed screen or a restart. They then read `storedCredentials` and `listedNames`, mostly to
 * see that the two agree again. Faults are set before the tap that they concern and taken back
 * before a recovery is checked.
 */
import type { Page } from '@playwright/test';
import { answerDialog, button, choose, expect, shown, test, title, toast } from './app.ts';
import type { Platform } from './app.ts';
import {
  goToLock,
  intents,
  lockEndpoint,
  loseAnswer,
  openLock,
  otherPhone,
  refuseIntent,
} from './locks.ts';

/**
 * Reads the platform anew on each call, so a record kept in a test, such as `inside`, should not
 * be relied on for later changes.
 */
const backDoor = async (platform: Platform) =>
  (await platform.world()).devices.find(({ device_name }) => device_name === 'Back Door')!;

/** What actually opens the lock. */
const storedCredentials = async (platform: Platform) =>
  (await backDoor(platform)).inside!.credentials.map(({ number }) => number);
/** The names of the credentials that the cloud lists. */
const listedNames = async (platform: Platform) =>
  (await platform.world()).credentials.map(
    (one) => one.fingerprintName ?? one.keyboardPwdName ?? one.cardName,
  );
/**
 * In the order of the cloud's list: tests rely on the passcode being at index 1 and the key card
 * last, and `slice(0, 2)` is the list without the card.
 */
const seeded = ["Asha's Thumb", 'Cleaner', 'Spare Card'];

/**
 * The different lock requests go to one endpoint and differ in the `intent` of their body, so the
 * path alone does not tell them apart.
 */
const asked = async (platform: Platform, intent: number) =>
  (await platform.sent('cloud', lockEndpoint))
    .map(({ body }) => body as Record<string, unknown>)
    .filter((body) => body.intent === intent);

/**
 * Troubles are keyed by the `wd_id` of the device, which has to be looked up first. A test ends a
 * trouble by setting 'none'.
 */
const setFault = async (platform: Platform, lock_trouble: string) =>
  platform.post('power', { devices: { [(await backDoor(platform)).wd_id]: { lock_trouble } } });

/** Opens one of the credential lists of the back door. */
async function openList(
  page: Page,
  platform: Platform,
  name: string,
  { byBluetooth = false } = {},
) {
  await openLock(page, platform, 'Back Door');
  if (byBluetooth) await shown(page).getByRole('switch', { name: 'Use Bluetooth' }).click();
  await button(page, 'Lock Settings').click();
  await row(page, name).click();
}
const row = (page: Page, name: string) => shown(page).getByRole('button', { name });
/**
 * Playwright refuses to act on a locator with several matches, so this serves screens with a
 * single text field.
 */
const field = (page: Page) => shown(page).getByRole('textbox');

/**
 * The first Next leaves the opening step as proposed, which is how the passcode gets the name 'My
 * Passcode' and a permanent validity. The second Next submits the code.
 */
async function addPasscode(page: Page, code: string) {
  await button(page, 'Add Passcode').click();
  await button(page, 'Next').click();
  await field(page).fill(code);
  await button(page, 'Next').click();
}

test('a fingerprint is added for a week and deleted, on the lock and in the cloud', async ({
  page,
  platform,
}) => {
  await openList(page, platform, 'Fingerprints');
  await button(page, 'Add Fingerprint').click();
  await field(page).fill('');
  await button(page, 'Next').click();
  await answerDialog(page, 'Okay', 'Fingerprint name cant be empty');
  await field(page).fill('Leo');
  await choose(page, 'Validity', 'Timed');
  // The double click must not start two additions: the later comparison with a list of one request
  // also checks its length.
  await button(page, 'Next').dblclick();
  await expect(shown(page)).toContainText('Start tapping on fingerprint sensor');
  await expect(shown(page).getByRole('heading', { name: 'Done' })).toBeVisible();
  await button(page, 'Go Back').click();

  const { inside } = await backDoor(platform);
  const finger = inside!.credentials.at(-1)!;
  // `setDate` changes the date in place and returns the new time in milliseconds, so `end` is a
  // number. It counts calendar days: from 3 May, 10:00 to 10 May, 10:00. Across a clock change
  // this is not the same as adding 168 hours.
  const start = new Date(finger.start);
  const end = start.setDate(start.getDate() + 7);
  expect(finger).toMatchObject({ kind: 'fingerprint', end });
  expect(inside!.credentials).toHaveLength(4);
  expect(await asked(platform, intents.addFingerprint)).toMatchObject([
    { fingerprintNumber: finger.number, startDate: finger.start, endDate: finger.end },
  ]);

  await row(page, 'Leo').click();
  await expect(title(page)).toHaveText('Leo');
  await expect(shown(page)).toContainText('Timed');
  await button(page, 'Delete').dblclick();
  await expect(toast(page, 'Deleted successfully')).toBeVisible();
  await expect(row(page, "Asha's Thumb")).toBeVisible();
  await expect(row(page, 'Leo')).toHaveCount(0);
  expect(await storedCredentials(platform)).not.toContain(finger.number);
  expect(await listedNames(platform)).toEqual(seeded);
  expect(await asked(platform, intents.deleteFingerprint)).toHaveLength(1);
});

test('a fingerprint that the cloud refuses can be sent again, or is removed from the lock', async ({
  page,
  platform,
}) => {
  const bodies: unknown[] = [];
  // Listens to the page itself, whose event fires even for requests that a route answers. For
  // other addresses `&&` stops before the body is parsed.
  page.on('request', (request) => {
    const body =
      request.url().endsWith(lockEndpoint) && (request.postDataJSON() as { intent: number });
    if (body && body.intent === intents.addFingerprint) bodies.push(body);
  });
  const startAdding = async () => {
    await button(page, 'Add Fingerprint').click();
    await button(page, 'Next').click();
    await expect(shown(page)).toContainText('Start tapping');
  };
  await openList(page, platform, 'Fingerprints');
  let release = await refuseIntent(page, platform, intents.addFingerprint);
  await startAdding();
  await expect(shown(page)).toContainText('(ETTFP104)');
  await release();
  await button(page, 'Retry').click();
  await button(page, 'Go Back').click();
  await expect(row(page, 'My Fingerprint')).toBeVisible();
  expect(bodies).toHaveLength(2);
  // A retry has to repeat the same body, with the same number and dates. The finger is on the lock
  // already, so a different body would list something that the lock does not hold.
  expect(bodies[1]).toEqual(bodies[0]);
  const knownCredentials = await storedCredentials(platform);
  expect(knownCredentials).toHaveLength(4);

  release = await refuseIntent(page, platform, intents.addFingerprint);
  await startAdding();
  await expect(shown(page)).toContainText('(ETTFP104)');
  // Four known credentials and the refused one. It stays on the lock while a retry is still
  // possible and goes when the screen is closed.
  expect(await storedCredentials(platform)).toHaveLength(5);
  await button(page, 'Close').click();
  await expect.poll(() => storedCredentials(platform)).toEqual(knownCredentials);
  await release();

  // The screen is closed before the cloud refuses.
  release = await refuseIntent(page, platform, intents.addFingerprint);
  await startAdding();
  await button(page, 'Close').click();
  await release();
  await answerDialog(page, 'Okay', 'Not now');
  expect(await storedCredentials(platform)).toEqual(knownCredentials);
  expect(await listedNames(platform)).toEqual([...seeded, 'My Fingerprint']);

  // Closed before the cloud accepts: the list shows the result.
  await startAdding();
  await button(page, 'Close').click();
  await expect(row(page, 'My Fingerprint')).toHaveCount(2);
});

test('a passcode keeps its leading zeros, and succeeds only after the lock has accepted it', async ({
  page,
  platform,
}) => {
  await openList(page, platform, 'Passcodes', { byBluetooth: true });
  await setFault(platform, 'refuses');
  await addPasscode(page, '007007');
  await expect(shown(page)).toContainText('The lock refused');
  // Over Bluetooth the lock is asked first; after its refusal the cloud must not hear of the
  // passcode at all.
  expect(await asked(platform, intents.addPasscode)).toEqual([]);
  await button(page, 'Go Back').click();

  await setFault(platform, 'none');
  await addPasscode(page, '00700');
  await answerDialog(page, 'Okay', 'Passcode should be 6 - 9 digits long');
  await field(page).fill('007007');
  await button(page, 'Next').click();
  await expect(shown(page)).toContainText('Your passcode is successfully added');
  await expect(shown(page).locator('output')).toHaveText('007007');
  await button(page, 'Done').click();
  // Compared as text: a code that went through a number would arrive as 7007.
  expect(await storedCredentials(platform)).toContain('007007');
  expect(await asked(platform, intents.addPasscode)).toMatchObject([
    { keyboardPwd: '007007', startDate: 1546257943265, endDate: 4102401981944, addType: 1 },
  ]);

  await row(page, 'My Passcode').click();
  await expect(shown(page)).toContainText('007007');
  await expect(shown(page)).toContainText('Permanent');
});

test('a passcode whose registration was not answered is shown if the cloud has listed it', async ({
  page,
  platform,
}) => {
  await openList(page, platform, 'Passcodes', { byBluetooth: true });
  await button(page, 'Add Passcode').click();
  await button(page, 'Next').click();
  await field(page).fill('123456');
  await loseAnswer(page, platform, [intents.addPasscode]);
  await button(page, 'Next').click();
  await expect(shown(page)).toContainText('Please check your internet connection');
  const listRequests = async () => (await asked(platform, intents.listPasscodes)).length;
  const before = await listRequests();
  await button(page, 'Close').click();
  await expect(row(page, 'My Passcode')).toBeVisible();
  // One request by the list, and one that resolves the pending passcode.
  await expect.poll(listRequests).toBe(before + 2);
  expect(await storedCredentials(platform)).toContain('123456');
});

test('a passcode is found on the lock although the connection broke before its confirmation', async ({
  page,
  platform,
}) => {
  await openList(page, platform, 'Passcodes', { byBluetooth: true });
  // An expired passcode can be used again.
  const { _id: UDid, home: home_id } = await backDoor(platform);
  const expired = { keyboardPwd: '445566', keyboardPwdName: 'Old', startDate: 1, endDate: 2 };
  const intent = intents.addPasscode;
  // Both dates are long past, so the digits are free for a new passcode, although the cloud goes
  // on listing the old one under them.
  await platform.ask('asha', lockEndpoint, { intent, home_id, UDid, ...expired, addType: 1 });
  await button(page, 'Add Passcode').click();
  await button(page, 'Next').click();
  await field(page).fill('445566');
  // The lock will carry out the command but not confirm it. The app has to look at what the lock
  // holds to tell this from a failure.
  await setFault(platform, 'mute');
  await button(page, 'Next').click();
  await expect(shown(page)).toContainText('Your passcode is successfully added');
  expect(await storedCredentials(platform)).toContain('445566');
  expect(await listedNames(platform)).toEqual([...seeded, 'Old', 'My Passcode']);

  // The expired one does not keep it on the lock.
  await setFault(platform, 'none');
  await button(page, 'Done').click();
  await row(page, 'My Passcode').click();
  await button(page, 'Delete').click();
  await expect(toast(page, 'Deleted successfully')).toBeVisible();
  expect(await storedCredentials(platform)).not.toContain('445566');
  expect(await listedNames(platform)).toEqual([...seeded, 'Old']);
});

test('a passcode that the cloud does not list is deleted when the user has signed out and opens the lock again', async ({
  page,
  platform,
}) => {
  await openList(page, platform, 'Passcodes');
  // With Bluetooth off, the phone cannot reach the lock by itself. The mute lock stores the code,
  // but the request ends in a timeout, so the passcode works without being listed.
  await platform.post('phone', { bluetooth: false });
  await setFault(platform, 'mute');
  await button(page, 'Add Passcode').click();
  await button(page, 'Next').click();
  await field(page).fill('445566');
  platform.expectLog(/status of 504/);
  await button(page, 'Next').click();
  await expect(shown(page)).toContainText('(ETTFP104)');
  await button(page, 'Close').click();
  await answerDialog(page, 'Okay', 'It may still open the door.');
  expect(await storedCredentials(platform)).toContain('445566');

  await page.goto(`${platform.url}/app/settings`);
  await button(page, 'Logout').click();
  await answerDialog(page, 'Yes');
  await page.waitForURL(/login/);
  await platform.post('phone', { bluetooth: true });
  await setFault(platform, 'none');
  // The note about the leftover passcode has to outlive the logout: opening the lock with
  // Bluetooth available must remove it.
  await openLock(page, platform, 'Back Door');
  await expect.poll(() => storedCredentials(platform)).not.toContain('445566');
  expect(await listedNames(platform)).toEqual(seeded);
});

// Two runs of the same steps. `isListed` decides whether the cloud carried out the request whose
// answer gets lost, and so whether the fingerprint has to stay or go.
for (const isListed of [true, false])
  test(`a fingerprint with a lost answer is kept until it is known to be ${isListed ? '' : 'not '}listed`, async ({
    page,
    platform,
  }) => {
    await openList(page, platform, 'Fingerprints');
    const knownCredentials = await storedCredentials(platform);
    await loseAnswer(page, platform, [intents.addFingerprint], isListed);
    await button(page, 'Add Fingerprint').click();
    await button(page, 'Next').click();
    await expect(shown(page)).toContainText('(ETTFP104)');
    // The question whether it was listed gets lost as well. Without an answer the app may not
    // remove a fingerprint that could be listed, so it stays on the lock for now.
    await loseAnswer(page, platform, [intents.listFingerprints]);
    await button(page, 'Close').click();
    await answerDialog(page, 'Okay', 'The server does not say whether it has listed this');
    expect(await storedCredentials(platform)).toHaveLength(knownCredentials.length + 1);

    // Resolved when the lock is opened the next time, after a restart.
    await page.unroute(`**/${lockEndpoint}`);
    await page.reload();
    await goToLock(page, 'Back Door');
    const listRequests = async () => (await asked(platform, intents.listFingerprints)).length;
    await expect.poll(listRequests).toBeGreaterThan(0);
    // Starting from three credentials, a listed fingerprint leaves four and an unlisted one leaves
    // three.
    await expect
      .poll(() => storedCredentials(platform))
      .toHaveLength(knownCredentials.length + (isListed ? 1 : 0));
    expect(await listedNames(platform)).toHaveLength(seeded.length + (isListed ? 1 : 0));
  });

for (const [kind, add, prompt] of [
  ['Fingerprints', 'Add Fingerprint', 'Start tapping'],
  ['Key Cards', 'Add Key Card', 'Tap the new Key Card'],
] as const)
  test(`a credential that was added while the application was closed is removed: ${kind}`, async ({
    browser,
    page,
    platform,
  }) => {
    // The clock outruns the connection to the broker.
    platform.expectLog(/Message broker: (Ping t|T)imeout|WebSocket is closed before/);
    // Installed before the lock's screens are opened, so that the app's timers run on this clock
    // and can be advanced later.
    await page.clock.install();
    // The application closes before the lock says that it has added something.
    await page.routeWebSocket(/sim\/phone/, (phone) => {
      // Once a handler is set on the server's side, Playwright no longer passes its messages on by
      // itself, so the handler forwards everything but the messages that announce an added
      // credential. Messages from the page to the server still go through unaided.
      const simulator = phone.connectToServer();
      simulator.onMessage((message) => {
        if (!/"cardNum"|"finished"/.test(String(message))) phone.send(message);
      });
    });
    await openList(page, platform, kind);
    const knownCredentials = await storedCredentials(platform);
    const addOn = async (phone: Page) => {
      await button(phone, add).click();
      await button(phone, 'Next').click();
    };
    await addOn(page);
    await expect(shown(page)).toContainText(prompt);
    await expect.poll(() => storedCredentials(platform)).toHaveLength(knownCredentials.length + 1);
    await page.reload();

    // Another phone has added one, and is about to list it.
    const other = await otherPhone(browser, platform);
    await openList(other, platform, kind);
    // Holds the other phone's request to the cloud until `list` is called. Until then its
    // credential is on the lock but not listed, just like the interrupted one, and the first phone
    // must not confuse the two.
    const { promise, resolve: list } = Promise.withResolvers<void>();
    await other.route(`**/${lockEndpoint}`, async (route) => {
      const { intent } = route.request().postDataJSON() as { intent: number };
      if ([intents.addFingerprint, intents.addKeyCard].includes(intent)) await promise;
      await route.continue();
    });
    await addOn(other);
    await expect.poll(() => storedCredentials(platform)).toHaveLength(knownCredentials.length + 2);
    // New credentials are at the end in the order of their addition, so the interrupted one comes
    // before that of the other phone.
    const [interrupted, added] = (await storedCredentials(platform)).slice(-2);
    await goToLock(page, 'Back Door');
    // The lock is opened only after the phone has read its credentials.
    await shown(page).getByRole('switch', { name: 'Use Bluetooth' }).click();
    await button(page, 'Unlock').click();
    await expect(shown(page).getByRole('status')).toContainText(['Unlocked']);
    expect(await storedCredentials(platform)).toContain(added);
    list();
    await expect.poll(() => listedNames(platform)).toHaveLength(seeded.length + 1);
    // Lets the page's timers fire for a minute without waiting for it. By now the other phone's
    // credential is listed, which leaves the interrupted one as the only one unaccounted for.
    await page.clock.runFor(60_000);
    await expect.poll(() => storedCredentials(platform)).not.toContain(interrupted);
    expect(await storedCredentials(platform)).toEqual([...knownCredentials, added]);
  });

test('the gateway sends a passcode to the lock without the phone', async ({ page, platform }) => {
  await openList(page, platform, 'Passcodes');
  await platform.post('phone', { bluetooth: false });
  await button(page, 'Add Passcode').click();
  await button(page, 'Next').click();
  await field(page).fill('482913');
  await button(page, 'Next').click();
  await answerDialog(page, 'Okay', 'This passcode opens the lock already');
  await field(page).fill('001100');
  platform.expectLog(/status of 424/);
  await setFault(platform, '0x401');
  await button(page, 'Next').click();
  await expect(shown(page)).toContainText('The gateway does not reach the lock');
  await setFault(platform, 'none');
  await button(page, 'Retry').click();
  await expect(shown(page)).toContainText('Your passcode is successfully added');
  expect(await storedCredentials(platform)).toEqual(expect.arrayContaining(['482913', '001100']));
});

test('a user who has closed the screen is told that the gateway has not added a passcode', async ({
  page,
  platform,
}) => {
  platform.expectLog(/status of 424/);
  await openList(page, platform, 'Passcodes');
  await setFault(platform, '0x401');
  const { promise: closed, resolve: onClosed } = Promise.withResolvers<void>();
  await page.route(`**/${lockEndpoint}`, async (route) => {
    const { intent } = route.request().postDataJSON() as { intent: number };
    // Holds back the addition alone. The list that appears after closing needs this endpoint too,
    // and waiting for every intent would keep the row Cleaner from loading, so `onClosed` would
    // never be called.
    if (intent === intents.addPasscode) await closed;
    await route.continue();
  });
  await addPasscode(page, '001100');
  await expect(shown(page)).toContainText('Getting data');
  await button(page, 'Close').click();
  await expect(row(page, 'Cleaner')).toBeVisible();
  onClosed();
  await answerDialog(page, 'Okay', 'The gateway does not reach the lock');
});

test('the cloud generates a one-time passcode', async ({ page, platform }) => {
  await openList(page, platform, 'Passcodes');
  await button(page, 'Add Passcode').click();
  await choose(page, 'Passcode Validity', 'OTP');
  await button(page, 'Next').click();
  await expect(shown(page)).toContainText('Your passcode is successfully added');
  const { keyboardPwd, startDate, endDate } = (await platform.world()).credentials.at(-1)!;
  await expect(shown(page).locator('output')).toHaveText(String(keyboardPwd));
  // 6 × 60 × 60 × 1000 ms, a validity of six hours.
  expect(Number(endDate) - Number(startDate)).toBe(21_600_000);
  // Formatted in the time zone of the test run, so the page has to use the same one; 15:05 becomes
  // 03:05 PM.
  const hour = new Date(Number(endDate)).toLocaleTimeString('en', {
    hour: '2-digit',
    minute: '2-digit',
  });
  await expect(shown(page)).toContainText(new RegExp(`Valid until .*${hour}`));
  await button(page, 'Done').click();
  await row(page, `OTP${String(startDate)}`).click();
  await expect(shown(page)).toContainText('OTP');
  await button(page, 'Delete').click();
  // Deleting takes the passcode off the cloud's list, but the user is told that the lock may
  // accept it until it expires.
  await answerDialog(page, 'Okay', new RegExp(`may still open the door until .*${hour}`));
  expect(await listedNames(platform)).toEqual(seeded);
});

test.describe('in another time zone', () => {
  // The page should derive the name 'Kiritimati' from this zone, both in the form for a timed
  // passcode and in the result for a one-time passcode.
  test.use({ timezoneId: 'Pacific/Kiritimati' });

  test('the times of a passcode name the phone’s time zone', async ({ page, platform }) => {
    await openList(page, platform, 'Passcodes');
    await button(page, 'Add Passcode').click();
    await choose(page, 'Passcode Validity', 'Timed');
    await expect(shown(page)).toContainText('Time in Kiritimati');
    await choose(page, 'Passcode Validity', 'OTP');
    await button(page, 'Next').click();
    await expect(shown(page)).toContainText('Time in Kiritimati');
  });
});

test('a generated passcode is shown although the answer was lost', async ({ page, platform }) => {
  await openList(page, platform, 'Passcodes');
  await button(page, 'Add Passcode').click();
  await choose(page, 'Passcode Validity', 'OTP');
  // The digits are made by the cloud, so the app cannot know them without the answer and has to
  // get them in another way.
  await loseAnswer(page, platform, [intents.generatePasscode]);
  await button(page, 'Next').click();
  await expect(shown(page)).toContainText('Your passcode is successfully added');
  const { keyboardPwd } = (await platform.world()).credentials.at(-1)!;
  await expect(shown(page).locator('output')).toHaveText(String(keyboardPwd));
});

test('adding a passcode closes if the lock was deleted meanwhile', async ({ page, platform }) => {
  await openList(page, platform, 'Passcodes');
  await button(page, 'Add Passcode').click();
  await button(page, 'Next').click();
  await field(page).fill('778899');
  const { _id: id } = await backDoor(platform);
  // The lock disappears after the code was typed but before it is sent, so the 404 meets an open
  // dialog, which has to close.
  await platform.ask('asha', 'userdevices/userdevice/delete', { id });
  platform.expectLog(/status of 404/);
  await button(page, 'Next').click();
  await expect(toast(page, 'no longer in the home')).toBeVisible();
  await expect(page.locator('ion-modal')).toHaveCount(0);
});

test('a key card that the lock has deleted without an answer leaves the list', async ({
  page,
  platform,
}) => {
  await openList(page, platform, 'Key Cards');
  await row(page, 'Spare Card').click();
  // The lock deletes the card without saying so. The app must not take the silence for a failure,
  // as the card would stay listed though it no longer works.
  await setFault(platform, 'mute');
  await button(page, 'Delete').click();
  await expect(toast(page, 'Deleted successfully')).toBeVisible();
  expect(await listedNames(platform)).toEqual(seeded.slice(0, 2));
});

test('a key card is kept if the lock or the cloud refuses its deletion', async ({
  page,
  platform,
}) => {
  await openList(page, platform, 'Key Cards');
  await row(page, 'Spare Card').click();
  await setFault(platform, '0x401');
  await button(page, 'Delete').click();
  await expect(toast(page, 'Lock is busy, tap keys on lock and try again')).toBeVisible();
  expect(await listedNames(platform)).toEqual(seeded);

  await setFault(platform, 'none');
  // This time the lock deletes the card and the cloud refuses to drop its entry. The details stay
  // open so that the deletion can be repeated.
  const release = await refuseIntent(page, platform, intents.deleteKeyCard);
  await button(page, 'Delete').click();
  await answerDialog(page, 'Okay', 'Not now');
  await expect(title(page)).toHaveText('Key Card Details');
  await expect(toast(page, 'Deleted successfully')).toHaveCount(0);

  // The lock has already deleted it.
  await release();
  // A card that the lock no longer has must count as deleted, or its entry could not be removed by
  // trying again.
  await button(page, 'Delete').click();
  await expect(toast(page, 'Deleted successfully')).toBeVisible();
  expect(await listedNames(platform)).toEqual(seeded.slice(0, 2));
});

test('a key card that another phone has deleted disappears', async ({ page, platform }) => {
  await openList(page, platform, 'Key Cards');
  await row(page, 'Spare Card').click();
  const { _id: UDid, home: home_id } = await backDoor(platform);
  const { cardId } = (await platform.world()).credentials.at(-1)!;
  await platform.ask('asha', lockEndpoint, {
    intent: intents.deleteKeyCard,
    home_id,
    UDid,
    cardId,
  });
  platform.expectLog(/status of 404/);
  await button(page, 'Delete').click();
  await answerDialog(page, 'Okay', 'This is no longer available');
  await expect(shown(page)).toContainText('No Key Cards added yet');
  expect(await storedCredentials(platform)).toHaveLength(2);
});

test('deleting a passcode keeps a newer one with the same digits', async ({ page, platform }) => {
  await openList(page, platform, 'Passcodes');
  await row(page, 'Cleaner').click();
  const { _id: UDid, home: home_id } = await backDoor(platform);
  // Index 1 is Cleaner. The page keeps showing this entry while the passcode behind it is replaced
  // by Nanny, which has the same digits but is a new entry. A deletion that went by the digits
  // alone would lock Nanny out.
  const { keyboardPwdId } = (await platform.world()).credentials[1]!;
  const lock = { home_id, UDid };
  const validity = { startDate: 1546257943265, endDate: 4102401981944 };
  await platform.ask('asha', lockEndpoint, {
    intent: intents.deletePasscode,
    ...lock,
    keyboardPwdId,
  });
  await platform.ask('asha', lockEndpoint, {
    intent: intents.addPasscode,
    ...lock,
    ...validity,
    keyboardPwd: '482913',
    keyboardPwdName: 'Nanny',
    addType: 1,
  });
  platform.expectLog(/status of 404/);
  await button(page, 'Delete').click();
  await answerDialog(page, 'Okay', 'This is no longer available');
  await expect(row(page, 'Nanny')).toBeVisible();
  expect(await storedCredentials(platform)).toContain('482913');
});

test('a passcode that the lock has deleted leaves the list, also after a restart', async ({
  page,
  platform,
}) => {
  await openList(page, platform, 'Passcodes');
  await row(page, 'Cleaner').click();
  // The `false` keeps the cloud from carrying out the deletion, so the lock has dropped the
  // passcode while the list still shows it.
  await loseAnswer(page, platform, [intents.deletePasscode], false);
  await button(page, 'Delete').click();
  await expect(toast(page, 'No answer came')).toBeVisible();
  expect(await storedCredentials(platform)).not.toContain('482913');
  expect(await listedNames(platform)).toEqual(seeded);
  // Removes the routes for this endpoint, so that requests after the restart get through. The app
  // must remember the unfinished deletion across the reload and complete it on its own when the
  // lock is opened.
  await page.unroute(`**/${lockEndpoint}`);
  await page.reload();
  await goToLock(page, 'Back Door');
  await expect.poll(() => listedNames(platform)).not.toContain('Cleaner');
});
