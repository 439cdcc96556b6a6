/*
 * Drives the guide's channel lists in a browser and compares what the page shows with what the
 * simulated platform has stored or been sent. The helpers look for entries in the shown part of
 * the page, while `setTopBox`, `platform.sent` and `platform.world` give the platform's side. A
 * test usually opens a tab, acts on an entry, waits for the page to settle and then reads the
 * platform. Where a failure is provoked that ends up in the log, `platform.expectLog` comes before
 * it.
 */
import type { Page } from '@playwright/test';
import { channels as known } from '../simulator/tables/channels.ts';
import { listAirings } from '../simulator/tables/programmes.ts';
import {
  answerDialog,
  button,
  dialog,
  expect,
  holdAnswer,
  modal,
  segment,
  shown,
  tabButton,
  test,
  toast,
} from './app.ts';
import type { Platform } from './app.ts';
import { setTopBox, openGuide } from './guide.ts';

/**
 * A locator is looked up anew at each use, so `first()` and `nth()` follow the list as it changes.
 * A name needed after a change has to be read out before it.
 */
const channels = (page: Page) => shown(page).locator('guide-channel-entry:visible');
const readName = (entry: ReturnType<typeof channels>) => entry.locator('b').innerText();
const tunedChannel = async (platform: Platform) => (await setTopBox(platform)).channel;
/**
 * The channel ids stay strings, so they are compared with '107', whereas `tunedChannel` is
 * compared with the number 107.
 */
const sentNumbers = async (platform: Platform) =>
  (await platform.sent('cloud', 'switch_to_channel')).map(
    ({ body }) => (body as { channelid: string }).channelid,
  );
/**
 * `scrollToBottom` belongs to Ionic's content element and not to `HTMLElement`, hence the added
 * type. `evaluate` waits for the promise it returns, so the scrolling is over when this helper
 * resolves.
 */
const scrollToEnd = (page: Page) =>
  shown(page)
    .locator('ion-content')
    .evaluate((content: HTMLElement & { scrollToBottom: () => unknown }) =>
      content.scrollToBottom(),
    );

/** Opens the guide at one of its tabs. */
async function openTab(page: Page, platform: Platform, name: string) {
  await openGuide(page, platform);
  await segment(page, name).click();
}

test('channels are loaded page by page, also after a failure', async ({ page, platform }) => {
  // The favourites are added before the guide opens, so its first load already includes them. Ids
  // 10 to 39 make thirty, twice the fifteen entries that the list shows at first.
  for (let id = 10; id < 40; id++)
    await platform.ask('asha', 'users/fav_channels', { channel_id: `${id}`, action: 'add' });
  await openTab(page, platform, 'GUIDE');
  await expect(channels(page)).toHaveCount(15);

  platform.expectLog(/500/);
  // The fault is set only after the first fifteen entries have arrived, so that it meets the
  // request caused by scrolling. Nothing lifts it again: the tap on the retry button relies on one
  // failed request having used it up.
  await platform.post('fault', { path: 'epg/programs', status: 500 });
  await scrollToEnd(page);
  await button(page, 'This could not be loaded. Tap to try again.').click();
  await expect.poll(() => channels(page).count()).toBeGreaterThan(15);
  const names = await channels(page).locator('b').allInnerTexts();
  // A page that was requested twice or overlaps its neighbour would repeat names: thirty entries
  // with one repeated leave a set of 29.
  expect(new Set(names).size).toBe(names.length);

  // Returning to the tab restores the scroll position.
  const eighth = channels(page).nth(7);
  await eighth.evaluate((entry) => entry.scrollIntoView());
  await segment(page, 'FAV').click();
  // Waits until the other tab is really on screen. Otherwise the way back could begin before the
  // list was ever left, and there would be no position to restore.
  await expect(shown(page).getByText('Favourite Channels')).toBeInViewport();
  await segment(page, 'GUIDE').click();
  await expect(eighth).toBeInViewport();
  // The eighth entry could also be in view at the very top of a tall screen; only the missing
  // first entry proves that the list is still scrolled.
  await expect(channels(page).first()).not.toBeInViewport();
});

test('a list that was not visible for hours shows what is on now', async ({ page, platform }) => {
  // The clock has to be installed before the application loads, so that its dates and timers use
  // it from the start.
  await page.clock.install();
  await openTab(page, platform, 'GUIDE');
  await expect(channels(page)).toHaveCount(15);
  const before = await channels(page).allInnerTexts();
  await segment(page, 'NOW').click();
  // The platform and the browser keep separate clocks, so both move by the same 5 * 3,600,000 =
  // 18,000,000 ms. Moving only one would leave them five hours apart.
  await platform.post('clock', { advanceMs: 5 * 3_600_000 });
  await page.clock.setSystemTime(Date.now() + 5 * 3_600_000);
  await segment(page, 'GUIDE').click();
  await expect(channels(page)).toHaveCount(15);
  // Fifteen entries may still be the old ones, so the count above does not show that the list was
  // renewed. The texts are read again until they differ.
  await expect(async () => {
    expect(await channels(page).allInnerTexts()).not.toEqual(before);
  }).toPass();
});

test('a channel is tuned by its number, which is asked for if unknown', async ({
  page,
  platform,
}) => {
  await openTab(page, platform, 'GUIDE');
  // Matches entries whose text ends in exactly three digits: 101 after a letter or a space fits,
  // 1101 does not. Entries without a number are left for the second half of the test.
  const known = channels(page)
    .filter({ hasText: /\D\d{3}$/ })
    .first();
  const number = /\d{3}$/.exec((await known.innerText()).trim())![0];
  await known.getByRole('button', { name: /^Watch/ }).click();
  await expect.poll(() => sentNumbers(platform)).toEqual([number]);

  const field = shown(page).getByRole('searchbox');
  // Also while more of the channel's programmes are loading.
  await field.fill('News Seven');
  await channels(page).filter({ hasText: 'News Seven' }).locator('.about').click();
  await expect(modal(page).locator('guide-card')).toHaveCount(20);
  // The held answer and the wait for the request are both set up before scrolling, which triggers
  // the request. `asked` is awaited only afterwards; awaiting it here would block the scroll that
  // it waits for.
  const release = await holdAnswer(page, /epg\/programs/);
  const asked = page.waitForRequest(/epg\/programs/);
  await modal(page).locator('guide-card').last().scrollIntoViewIfNeeded();
  await asked;
  await modal(page).getByRole('button', { name: 'Watch Now' }).click();
  await expect(toast(page, 'Now playing: News Seven')).toBeVisible();
  await release();
  await modal(page).getByRole('button', { name: 'Close' }).click();

  await field.fill('Kestrel Two');
  // This channel has no number of its own, so watching it opens a dialog that asks for one.
  await channels(page).filter({ hasText: 'Kestrel Two' }).locator('.about').click();
  const watch = modal(page).getByRole('button', { name: 'Watch Now' });
  await watch.click();
  await dialog(page).getByRole('textbox').fill('0');
  await answerDialog(page, 'Switch to channel', 'channel number not available');
  await expect(toast(page, 'Invalid Channel number')).toBeVisible();
  await watch.click();
  await dialog(page).getByRole('textbox').fill('431');
  await answerDialog(page, 'Switch to channel', 'channel number not available');
  await expect(toast(page, 'Now playing: ')).toBeVisible();
  // Comparing the whole list also shows that the rejected 0 was never sent: it holds the first
  // tap, News Seven and the number typed last.
  expect(await sentNumbers(platform)).toEqual([number, '107', '431']);

  platform.expectLog(/ERR_/);
  await platform.post('power', { devices: { a4cf12000009: { broker: false, lan: false } } });
  await modal(page).getByRole('button', { name: 'Close' }).click();
  // `known` searches the current list, so the search text must go before it can find a numbered
  // entry again.
  await field.fill('');
  await known.getByRole('button', { name: /^Watch/ }).click();
  await answerDialog(page, 'Okay', 'Unable to Communicate');
});

test.describe('in a time zone with half hours', () => {
  // India is five and a half hours ahead of UTC, so noon UTC is 5:30 PM there. A calculation in
  // whole hours would show the wrong minutes.
  test.use({ timezoneId: 'Asia/Kolkata' });

  test('a channel shows when its programmes start and end', async ({ page, platform }) => {
    await openTab(page, platform, 'GUIDE');
    await shown(page).getByRole('searchbox').fill('News Seven');
    await channels(page).filter({ hasText: 'News Seven' }).locator('.about').click();
    // The expected times are formatted in the test's own process, which the browser's `timezoneId`
    // does not affect, so the zone is named again.
    const timeFormat = new Intl.DateTimeFormat('en-US', {
      timeZone: 'Asia/Kolkata',
      hour: 'numeric',
      minute: '2-digit',
    });
    const news = known.find(({ channelname }) => channelname === 'News Seven')!;
    // The expectation is calculated anew on each attempt, because a programme may end between
    // reading the clock and reading the page. The first airing is skipped and the next five are
    // compared.
    await expect(async () => {
      const [, ...upcoming] = listAirings(news, Date.now());
      const times = upcoming.slice(0, 5).map(({ starttime, endtime }) => {
        const [start, end] = [starttime, endtime].map((time) => timeFormat.format(time));
        // `Intl` may put a narrow no-break space before AM or PM; plain spaces give a text such as
        // "5:30 PM-6:00 PM".
        return `${start}-${end}`.replaceAll(/\s/g, ' ');
      });
      expect((await modal(page).locator('time').allTextContents()).slice(0, 5)).toEqual(times);
    }).toPass();
  });
});

test('without the cloud, channels are searched on the phone and tuned over the LAN', async ({
  page,
  platform,
}) => {
  await openGuide(page, platform);
  // The guide has to show programmes before the cloud is switched off, so that the outage meets an
  // application that has already loaded.
  await expect(shown(page).locator('guide-card').first()).toBeVisible();
  platform.expectLog(/Failed to load resource|WebSocket/);
  await platform.post('power', { cloud: false, broker: false });
  await segment(page, 'GUIDE').click();
  await button(page, 'Go to Offline Mode').click();
  await tabButton(page, 'Remotes').click();
  await shown(page).getByRole('searchbox').fill('News Seven');
  // Besides checking the search, this makes the click below unambiguous: Playwright refuses to
  // click when a locator matches several elements.
  await expect(channels(page)).toHaveCount(1);
  await channels(page)
    .getByRole('button', { name: /^Watch/ })
    .click();
  await expect.poll(() => tunedChannel(platform)).toBe(107);

  // The broker is still off from before, so without the LAN no way to the device is left.
  await platform.post('power', { devices: { a4cf12000009: { lan: false } } });
  await channels(page)
    .getByRole('button', { name: /^Watch/ })
    .click();
  await answerDialog(page, 'Okay', 'Unable to Communicate');
});

test('the search shows the results of the latest text', async ({ page, platform }) => {
  await openTab(page, platform, 'GUIDE');
  const field = shown(page).getByRole('searchbox');
  const first = await readName(channels(page).first());
  const other = await readName(channels(page).nth(3));
  const release = await holdAnswer(page, /searchChannel/);
  const asked = page.waitForRequest(/searchChannel/);
  await field.fill(first);
  // The first search must be on its way before the text changes. Otherwise the second text might
  // simply replace it, and there would be no late answer to ignore.
  await asked;
  await field.fill(other);
  await expect(channels(page).first()).toContainText(other);
  await release();
  await expect(channels(page).first()).toContainText(other);
  await expect(shown(page).getByText('Featured')).toBeVisible();
  await field.fill('');
  await expect(channels(page)).toHaveCount(15);
  await expect(channels(page).first()).toContainText(first);
});

test('favourite channels are the same in the guide and on the dashboard', async ({
  page,
  platform,
}) => {
  const favouriteButtons = page.locator('home-favourite-channels button');
  const storedFavourites = async () =>
    (await platform.world()).favourites.filter(({ kind }) => kind === 'channel');
  await openTab(page, platform, 'GUIDE');
  // A name of one word may be part of other names.
  const otherChannels = channels(page)
    .filter({ has: page.locator('[aria-pressed=false]') })
    .filter({ has: page.locator('b', { hasText: /\w \w/ }) });
  const name = await readName(otherChannels.first());
  const favouriteButton = (entry: string) =>
    shown(page)
      .locator('guide-channel-entry:visible')
      .getByLabel(`Favourite ${entry}`, { exact: true });

  platform.expectLog(/500/);
  await platform.post('fault', { path: 'users/fav_channels', method: 'POST', status: 500 });
  await favouriteButton(name).click();
  await answerDialog(page, 'Okay', 'Internal Server Error');
  // The failed request must leave the heart unset. The next tap is the same action again and
  // succeeds because the fault applied to one request.
  await expect(favouriteButton(name)).toHaveAttribute('aria-pressed', 'false');
  await favouriteButton(name).click();
  await expect(favouriteButton(name)).toHaveAttribute('aria-pressed', 'true');
  await segment(page, 'FAV').click();
  await expect(channels(page)).toHaveCount(3);
  await tabButton(page, 'Home').click();
  await expect(favouriteButtons.filter({ hasText: name })).toBeVisible();

  // The dashboard's picker changes the same list.
  const count = (await storedFavourites()).length;
  await favouriteButtons.last().click();
  await modal(page).getByRole('searchbox').fill(name.toUpperCase());
  await expect(modal(page).locator('ui-row')).toHaveCount(1);
  await modal(page)
    .getByRole('button', { name: `${name} Favourite` })
    .click();
  await expect(toast(page, 'removed from favourites')).toBeVisible();
  expect(await storedFavourites()).toHaveLength(count - 1);
  platform.expectLog(/ERR_EMPTY_RESPONSE/);
  await platform.post('fault', { path: 'users/fav_channels', method: 'POST', lost: true });
  // A row's button is called by the bare name while the channel is no favourite, and by the name
  // with "Favourite" once it is. `exact` tells the two apart.
  await modal(page).getByRole('button', { name, exact: true }).click();
  await expect(toast(page, 'See whether it worked')).toBeVisible();
  // Only the answer was lost: the platform had stored the favourite, so the row now offers its
  // removal.
  await modal(page)
    .getByRole('button', { name: `${name} Favourite` })
    .click();
  await expect(toast(page, 'removed from favourites')).toBeVisible();
  await modal(page).getByRole('button', { name: 'Cancel' }).click();
  await expect(favouriteButtons.filter({ hasText: name })).toHaveCount(0);
  await tabButton(page, 'Remotes').click();
  await expect(channels(page)).toHaveCount(2);

  while (await channels(page).count()) {
    const remaining = await channels(page).count();
    await channels(page)
      .first()
      .getByLabel(/^Favourite/)
      .click();
    // Waits for the entry to go before the next round, which might otherwise count or tap one that
    // is already being removed. Two entries become one, then none.
    await expect(channels(page)).toHaveCount(remaining - 1);
  }
  await expect(shown(page).getByText('No Favoutite Channels to show!')).toBeVisible();
  expect(await storedFavourites()).toEqual([]);
});

test('a programme leaves the favourites when its heart is tapped', async ({ page, platform }) => {
  await openTab(page, platform, 'FAV');
  const programmes = shown(page).locator('guide-programme-entry');
  const { favourites } = await platform.world();
  for (const { id } of favourites.filter(({ kind }) => kind === 'program'))
    await platform.ask('asha', 'epg/program_fav', { programid: id, action: 'remove' });
  await button(page, 'PROGRAMS').click();
  // The favourites were removed behind the page's back, so the tab is left and entered again to
  // show the platform's state.
  await segment(page, 'GUIDE').click();
  await segment(page, 'FAV').click();
  await expect(shown(page).getByText('No Favoutite Programs to show!')).toBeVisible();

  // The wait begins before the tap, as the answer could otherwise arrive unnoticed.
  const airings = page.waitForResponse(/epg\/programs\?/);
  await segment(page, 'NOW').click();
  // The same film can run on several channels.
  const airing = (await (await airings).json()) as { program: { name: string } }[];
  const otherProgramme = airing.find(({ program }) => program.name !== airing[0]!.program.name);
  for (const program of [airing[0], otherProgramme])
    await platform.ask('asha', 'epg/program_fav', { program, action: 'add' });
  await segment(page, 'FAV').click();
  await expect(programmes).toHaveCount(2);
  const other = await readName(programmes.nth(1));
  await programmes
    .first()
    .getByLabel(/^Favourite/)
    .click();
  // Waiting for one entry first matters, since the text check below needs a locator that matches a
  // single element.
  await expect(programmes).toHaveCount(1);
  await expect(programmes).toContainText(other);
});

test('a favourite channel shows its programmes', async ({ page, platform }) => {
  await platform.signIn(page);
  const card = page.locator('home-favourite-channels button').first();
  const name = (await card.innerText()).trim();
  const release = await holdAnswer(page, /provider_channel_map\?/);
  await card.click();
  const panel = modal(page).locator('section');
  // While the channel's number is held back, the panel says "unknown" in its place. The texts of
  // neighbouring elements are joined without a space.
  await expect(panel).toContainText(`${name}unknown`);
  await release();
  await expect(panel).toContainText(/\d{3}\s*Now Playing:\s*\w/);
  await expect(modal(page).locator('guide-card').first()).toContainText('Now Playing');
  await modal(page).getByRole('button', { name: 'Watch Now' }).click();
  await expect(toast(page, `Now playing: ${name}`)).toBeVisible();
  const number = Number(/\d{3}/.exec(await panel.innerText())![0]);
  expect(await tunedChannel(platform)).toBe(number);
  await modal(page).getByRole('button', { name: 'Close' }).click();
  await expect(modal(page)).toHaveCount(0);

  // An empty list with status 200 is a successful answer, so no log message is announced. The
  // panel has to explain itself and close instead of staying empty.
  await platform.post('fault', { path: 'epg/programs', status: 200, body: [] });
  await card.click();
  await answerDialog(page, 'Okay', "There's no data available. Please try again later");
  await expect(modal(page)).toHaveCount(0);
});
