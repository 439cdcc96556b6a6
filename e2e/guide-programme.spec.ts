/*
 * Takes a programme's details page through watching, favourites, reminders and recordings, and
 * opens it from a notification. Except in the notification test, `openFirstChannel` first fixes
 * what the guide's first row holds, and `openDetails` or a tap on its card then leads to the page.
 * Results are checked on the page and, where something is stored or tuned, on the platform. Some
 * tests change the platform, its clock or its answers while the page is open, to see whether the
 * page catches up.
 */
import type { Page } from '@playwright/test';
import {
  answerDialog,
  button,
  expect,
  holdAnswer,
  segment,
  shown,
  test,
  tile,
  title,
  toast,
} from './app.ts';
import type { Platform } from './app.ts';
import { setTopBox, openGuide } from './guide.ts';

/**
 * Waits until the page has left the document, so that later locators cannot match the buttons of a
 * page that is still closing.
 */
const close = async (page: Page) => {
  await button(page, 'Close').click();
  await expect(page.locator('page-program-details')).toHaveCount(0);
};

/**
 * Opens the guide; its first row shows the current and the following programme of the first
 * channel.
 */
async function openFirstChannel(page: Page, platform: Platform) {
  // The route must exist before the guide asks for its programmes. It replaces everything from
  // `languages=` to the end of the address with a query for all programmes of channel 1. It also
  // outlives a reload, which the test of favourites and reminders depends on.
  await page.route(/queryType=current/, (route) => {
    const all = route
      .request()
      .url()
      .replace(/languages=.*/, 'channelid=1&queryType=all');
    return route.continue({ url: all });
  });
  await openGuide(page, platform);
}

/**
 * The first card is the running programme and the second the one after it, which holds only with
 * the row that `openFirstChannel` sets up. The title is compared at the end, so that a test cannot
 * go on with the details of another programme.
 */
async function openDetails(page: Page, when: 'now' | 'later') {
  const cards = page.locator('guide-now-row').first().locator('guide-card');
  const card = cards.nth(when === 'now' ? 0 : 1);
  const name = await card.locator('p').textContent();
  // Its buttons may still be visible from before.
  if (await card.getByRole('button', { name: `${name}, ` }).isVisible())
    await card.getByRole('button', { name: `${name}, ` }).click();
  await card.getByRole('button', { name: 'MORE' }).click();
  await expect(title(page)).toHaveText(name!);
}

test('the current programme is tuned, or the failure explained', async ({ page, platform }) => {
  await openFirstChannel(page, platform);
  await openDetails(page, 'now');
  await expect(shown(page).getByText('Reel One - 101')).toBeVisible();
  // The absence of a button proves something only once the page has loaded, hence the check for
  // the channel's text before it.
  await expect(button(page, 'Record')).toHaveCount(0);
  await button(page, 'Watch Now').click();
  await expect(toast(page, 'Now Playing')).toBeVisible();
  expect((await setTopBox(platform)).channel).toBe(101);

  platform.expectLog(/ERR_/);
  await platform.post('power', { devices: { a4cf12000009: { broker: false, lan: false } } });
  await button(page, 'Watch Now').click();
  await answerDialog(page, 'Okay', 'Unable to Communicate');
  // The failure must leave the page open and the button usable for another attempt.
  await expect(button(page, 'Watch Now')).toBeVisible();
});

test('favourites and reminders of a programme can be set and removed', async ({
  page,
  platform,
}) => {
  // Gives reminders and favourite programmes as a pair, so both are checked at once: from [1, 2],
  // adding one of each has to lead to [2, 3].
  const countStored = async () => {
    const { reminders, favourites } = await platform.world();
    return [reminders.length, favourites.filter(({ kind }) => kind === 'program').length];
  };
  const before = await countStored();
  const favouriteButton = button(page, 'Favourite');
  await openFirstChannel(page, platform);
  await openDetails(page, 'later');
  await favouriteButton.click();
  await expect(favouriteButton).toHaveAttribute('aria-pressed', 'true');
  await button(page, 'Set Reminder').click();
  await expect(toast(page, 'Reminder added for')).toBeVisible();
  expect(await countStored()).toEqual(before.map((count) => count + 1));

  // Also after a restart.
  await page.reload();
  await tile(page, 'Set Top Box').getByRole('button').click();
  await openDetails(page, 'later');
  await expect(favouriteButton).toHaveAttribute('aria-pressed', 'true');
  await favouriteButton.click();
  await expect(favouriteButton).toHaveAttribute('aria-pressed', 'false');
  // After a lost answer the application asks the cloud for the result.
  platform.expectLog(/ERR_EMPTY_RESPONSE/);
  await platform.post('fault', { path: 'epg/reminder', method: 'POST', lost: true });
  // The platform removes the reminder although its answer gets lost, so the button must change
  // without a second tap. As the favourite was removed before, both counts are back at their
  // start.
  await button(page, 'Reminder Set').click();
  await expect(button(page, 'Set Reminder')).toBeVisible();
  expect(await countStored()).toEqual(before);

  // Another phone removes it.
  await button(page, 'Set Reminder').click();
  await expect(button(page, 'Reminder Set')).toBeVisible();
  // Relies on the platform adding new reminders at the end of its list.
  const { programid } = (await platform.world()).reminders.at(-1)!;
  await platform.ask('asha', 'epg/reminder', { programid, action: 'remove' });
  // The removal did not come from this page, which learns of it when the phone resumes.
  await platform.post('phone', { resume: true });
  await expect(button(page, 'Set Reminder')).toBeVisible();
});

test('a programme that started while the phone slept cannot be recorded or reminded of', async ({
  page,
  platform,
}) => {
  await page.clock.install();
  await openFirstChannel(page, platform);
  // Kept to prove at the end that the late tap did not change the channel.
  const { channel } = await setTopBox(platform);
  await openDetails(page, 'later');
  await expect(button(page, 'Record')).toBeVisible();
  const hours = 6 * 3_600_000;
  await platform.post('clock', { advanceMs: hours });
  // The time has passed, but no timer has fired yet.
  await page.clock.setSystemTime(Date.now() + hours);
  // The button is still there because the page has not noticed the time yet. The tap makes it do
  // so, and both actions for future programmes disappear.
  await button(page, 'Set Reminder').click();
  await expect(button(page, 'Set Reminder')).toHaveCount(0);
  await expect(button(page, 'Record')).toHaveCount(0);
  expect((await setTopBox(platform)).channel).toBe(channel);
});

test('a new favourite programme is listed at once', async ({ page, platform }) => {
  const emptyList = shown(page).getByText('No Favoutite Programs to show!');
  await openFirstChannel(page, platform);
  await segment(page, 'FAV').click();
  await button(page, 'PROGRAMS').click();
  await expect(emptyList).toBeVisible();
  await segment(page, 'NOW').click();
  await openDetails(page, 'later');
  const name = await title(page).innerText();
  await button(page, 'Favourite').click();
  await expect(button(page, 'Favourite')).toHaveAttribute('aria-pressed', 'true');
  await close(page);
  // With the answer held back, the list can leave its empty state only through what the
  // application already knows. The name is checked after the release.
  const release = await holdAnswer(page, /program_fav\?type=info/);
  await segment(page, 'FAV').click();
  await expect(emptyList).toBeHidden();
  await release();
  await expect(shown(page).locator('guide-programme-entry')).toContainText(name);
});

test('a recording is scheduled and cancelled', async ({ page, platform }) => {
  const recordings = async () => (await platform.world()).recordings;
  const before = await recordings();
  await openFirstChannel(page, platform);
  await openDetails(page, 'later');
  await button(page, 'Record').click();
  await answerDialog(page, 'Record', 'Record Program?');
  await expect(toast(page, 'will be recorded')).toBeVisible();
  const { codesets } = await platform.world();
  const [keys] = codesets.find(({ _id }) => _id === 'codeset-set-top-box')!.keys;
  // Turns key names into the set-top box's codes, joined by commas. The recording starts with 1,
  // 0, 1 and RECORD, so the box is on channel 101 before it records, and ends with STOP alone.
  const codes = (...names: string[]) => names.map((name) => keys![name]).join(',');
  expect((await recordings()).at(-1)).toMatchObject({
    start_codeset: codes('1', '0', '1', 'RECORD'),
    end_codeset: codes('STOP'),
    homeId: 'lake-house',
  });

  await button(page, 'Record').click();
  await answerDialog(page, "Don't Cancel", 'Recording already set');
  // Declining must neither remove the recording nor add a second one: the list stays one longer
  // than at the start.
  expect(await recordings()).toHaveLength(before.length + 1);
  await button(page, 'Record').click();
  await answerDialog(page, 'Cancel', 'Recording already set');
  await expect(toast(page, 'Recording Cancelled')).toBeVisible();
  expect(await recordings()).toEqual(before);
});

test('a notification opens its programme, which can be watched until it is over', async ({
  page,
  platform,
}) => {
  const minutes = 60_000;
  // The route below reads this variable at each request, so changing it affects the next opening.
  // At first the programme ended a minute ago; later it has thirty minutes left.
  let endsInMs = -minutes;
  await page.route(/epg\/.*upid=/, async (route) => {
    const response = await route.fetch();
    const airings = (await response.json()) as object[];
    const times = { starttime: Date.now() - 30 * minutes, endtime: Date.now() + endsInMs };
    // Only the times are replaced; everything else in each airing comes from the platform's real
    // answer.
    await route.fulfill({ response, json: airings.map((airing) => ({ ...airing, ...times })) });
  });
  const open = async () => {
    await page.getByRole('button', { name: 'City Quiz', exact: false }).first().click();
    await expect(shown(page).getByText('News Seven - 107')).toBeVisible();
  };
  await platform.signIn(page);
  await button(page, 'Notifications, 4').click();
  await open();
  // The favourite button shows that the details are there, so that the missing watch button is not
  // just a page still loading.
  await expect(button(page, 'Favourite')).toBeVisible();
  await expect(button(page, 'Watch Now')).toHaveCount(0);
  await button(page, 'Close').click();

  endsInMs = 30 * minutes;
  await open();
  await button(page, 'Watch Now').click();
  await expect(toast(page, 'Playing City Quiz')).toBeVisible();
  expect(await setTopBox(platform)).toMatchObject({ channel: 107 });
});

test('details that cannot be loaded are retried, and close if there are none', async ({
  page,
  platform,
}) => {
  await openFirstChannel(page, platform);
  platform.expectLog(/500/);
  // A fault of the platform could hit one of the guide's rows, which ask for programmes too.
  await page.route(/programs\?upid/, (route) => route.fulfill({ status: 500 }), { times: 1 });
  const card = page.locator('guide-card').first();
  await card.getByRole('button').click();
  await card.getByRole('button', { name: 'MORE' }).click();
  await shown(page).getByText('Tap to try again').click();
  await expect(button(page, 'Watch Now')).toBeVisible();

  await close(page);
  // The earlier route was used up by one request, so this one answers from here on. An empty list
  // counts as no data: a dialog appears and the page closes instead of offering a retry.
  await page.route(/programs\?upid/, (route) => route.fulfill({ json: [] }));
  await card.getByRole('button').click();
  await card.getByRole('button', { name: 'MORE' }).click();
  await answerDialog(page, 'Okay', 'Data not available');
  await expect(page.locator('page-program-details')).toHaveCount(0);
});
