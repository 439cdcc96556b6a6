/*
 * Drives the TV guide through Playwright against a simulated platform: tuning, reminders, updates
 * over time, filters and rows that load late. Tests enter through openGuide, which signs in and
 * stores the languages before it opens the set-top box, and they bring about slow answers, passing
 * time and a waking phone with platform.post. Results are read from the page or from the
 * simulator's record of requests and appliance states, and expected channels come from the
 * simulator's own tables. Tests that move time install the page's clock before they open the
 * guide, then advance the simulator and the page by the same amount.
 */
import type { Locator, Page, Route } from '@playwright/test';
import { channels, listChannelNumbers, providers } from '../simulator/tables/channels.ts';
import {
  answerDialog,
  button,
  dialog,
  expect,
  holdAnswer,
  modal,
  segment,
  shown,
  test,
  title,
  toast,
} from './app.ts';
import { setTopBox, expectCurrentProgrammes, guideRow, openGuide } from './guide.ts';

/**
 * Rows can be in the document without being displayed, so the filter on visibility keeps counts
 * and order to what the user sees.
 */
const titles = (page: Page) => shown(page).locator('guide-row:visible h2');
const channelsIn = (page: Page) => shown(page).locator('guide-card:visible small').allInnerTexts();

test('a tap waits for slow channel numbers and says so; the last one counts', async ({
  page,
  platform,
}) => {
  await platform.post('fault', { path: 'epg/provider_channel_map', delayMs: 9000 });
  await openGuide(page, platform);
  const cards = guideRow(page, 'TV Shows').locator('guide-card');
  // Both taps fall within the 9 seconds in which the channel numbers are held back, so the second
  // has to replace the first.
  for (const index of [0, 1]) {
    await cards.nth(index).getByRole('button').first().click();
    await cards.nth(index).getByRole('button', { name: 'Watch Now' }).click();
  }
  await expect(toast(page, 'The channel numbers are still loading')).toBeVisible();
  // The timeout has to exceed the delay of 9 seconds.
  await expect(toast(page, 'Playing')).toBeVisible({ timeout: 12_000 });
  await expect(dialog(page)).toHaveCount(0);
  const name = await cards.nth(1).locator('small').innerText();
  // The expected number is found as the simulator would find it: card name, channel entry, its
  // first id, then that id's number at the first provider.
  const { source2_channel_id: ids } = channels.find(({ channelname }) => channelname === name)!;
  const channelid = String(listChannelNumbers(providers[0]!)[ids[0]!]);
  // An array pattern must also match in length, so a request for the first card would fail the
  // test, too.
  expect(await platform.sent('cloud', 'switch_to_channel$')).toMatchObject([
    { body: { channelid } },
  ]);
});

test('two taps tune a programme, and unknown channel numbers can be entered', async ({
  page,
  platform,
}) => {
  // The tap has to wait for the remote's codes.
  await platform.post('fault', { path: 'codesets', delayMs: 1500 });
  await openGuide(page, platform);
  const card = guideRow(page, 'TV Shows').locator('guide-card').first();
  const name = await card.locator('small').innerText();
  const { source2_channel_id: channelIds } = channels.find(
    ({ channelname }) => channelname === name,
  )!;
  await card.getByRole('button').click();
  // Sent twice, the digits would form one longer number.
  await card.getByRole('button', { name: 'Watch Now' }).dblclick();
  await expect(toast(page, 'Playing')).toBeVisible();
  // The box's state holds a number, whereas the request to the cloud in the test above carries the
  // same value as a string.
  const channel = Number(listChannelNumbers(providers[0]!)[channelIds[0]!]);
  expect(await setTopBox(platform)).toMatchObject({ channel });
  await expect(card.getByRole('button', { name: 'Watch Now' })).toBeHidden();

  // The answer must not take the focus from the next card's buttons.
  const release = await holdAnswer(page, /switch_to_channel/);
  await card.getByRole('button').click();
  await card.getByRole('button', { name: 'Watch Now' }).click();
  const next = guideRow(page, 'TV Shows').locator('guide-card').nth(1);
  await next.getByRole('button').click();
  await release();
  // Once the spinner is gone, the released answer has been handled. Checking the focus earlier
  // would pass before the answer could take it.
  await expect(card.locator('ion-spinner')).toHaveCount(0);
  await expect(next.getByRole('button', { name: 'Watch Now' })).toBeFocused();

  // The provider has no number for this channel, which the row's first ten entries do not contain.
  await guideRow(page, 'Movies').getByRole('button', { name: 'View More' }).click();
  const film = modal(page)
    .locator('guide-card')
    .filter({ has: page.getByText('Kestrel One', { exact: true }) });
  await film.getByRole('button').click();
  // In the first round the field is empty and 33 is entered. In the second it must offer the
  // remembered 33, which 34 then replaces.
  for (const [known, typed] of [
    ['', '33'],
    ['33', '34'],
  ] as const) {
    await film.getByRole('button', { name: 'Watch Now' }).click();
    const field = dialog(page).getByRole('textbox', { name: 'Channel Number' });
    await expect(field).toHaveValue(known);
    await field.fill(typed);
    await answerDialog(page, 'Switch To Channel', 'channel number not available');
    await expect.poll(() => setTopBox(platform)).toMatchObject({ channel: Number(typed) });
    // Tuning hides the card's buttons, so another tap brings back "Watch Now" for the next round.
    await film.getByRole('button').click();
  }
});

test('a reminder is listed first under "Later" until it is removed', async ({ page, platform }) => {
  await openGuide(page, platform);
  await segment(page, 'LATER').click();
  const card = guideRow(page, 'TV Shows').locator('guide-card').nth(1);
  const name = await card.locator('p').innerText();
  await card.getByRole('button').click();
  await card.getByRole('button', { name: 'Set Reminder' }).click();
  await expect(toast(page, `Reminder added for ${name}`)).toBeVisible();
  // Adding the reminder puts a new row on top without a reload. The card is still found because
  // its row is located by heading, not by position.
  await expect(titles(page).first()).toHaveText('Reminders');
  await card.getByRole('button').click();
  await expect(card.getByRole('button', { name: 'Reminder Set' })).toBeDisabled();

  // The cloud has stored it as well.
  await segment(page, 'NOW').click();
  await segment(page, 'LATER').click();
  const reminded = guideRow(page, 'Reminders').locator('guide-card');
  await expect(reminded.locator('p')).toHaveText([name]);
  await reminded.getByRole('button').click();
  await reminded.getByRole('button', { name: 'Remove' }).click();
  // With its single reminder gone, the whole row disappears and "Movies" is first again.
  await expect(titles(page).first()).toHaveText('Movies');
  expect((await platform.world()).reminders).toEqual([]);
});

test('a guide that stays open is updated to the minute', async ({ page, platform }) => {
  // The clock is replaced before the guide opens, so that the guide's timers are created on it and
  // fastForward can fire them.
  await page.clock.install();
  await openGuide(page, platform);
  const news = guideRow(page, 'News');
  await expectCurrentProgrammes(page, news);
  for (const advanceMs of [40 * 60_000, 25 * 60_000]) {
    // The simulator's clock moves first. Requests set off by the page's jump are then answered for
    // the new time.
    await platform.post('clock', { advanceMs });
    await page.clock.fastForward(advanceMs);
    await expectCurrentProgrammes(page, news);
  }
});

test('a long list keeps its scroll position when it is refreshed', async ({ page, platform }) => {
  await page.clock.install();
  await openGuide(page, platform, 'English,Hindi,Telugu,Tamil,Kannada,Malayalam');
  await guideRow(page, 'Movies').getByRole('button', { name: 'View More' }).click();
  const cards = modal(page).locator('guide-card');
  // Cards are added while scrolling, so this scrolls to the last one repeatedly until more than 24
  // exist and card 21 is well inside the list.
  await expect(async () => {
    await cards.last().scrollIntoViewIfNeeded();
    expect(await cards.count()).toBeGreaterThan(24);
  }).toPass();
  await cards.nth(21).evaluate((card) => card.scrollIntoView());
  const before = await cards.allInnerTexts();
  const advanceMs = 100 * 60_000;
  await platform.post('clock', { advanceMs });
  await page.clock.fastForward(advanceMs);
  // The position means something only after the refresh, which shows in changed texts.
  await expect.poll(() => cards.allInnerTexts()).not.toEqual(before);
  // Approximate, since other programmes have names of other lengths.
  const findFirstVisible = () =>
    cards.evaluateAll((all) => all.findIndex((card) => card.getBoundingClientRect().bottom > 120));
  // Accepts first visible cards from 13 to 29. A list that jumped to its top would give about 0,
  // and one without a match gives -1, a distance of 22.
  await expect.poll(async () => Math.abs((await findFirstVisible()) - 21)).toBeLessThan(9);
});

test('the guide closes when its set-top box is deleted', async ({ page, platform }) => {
  await openGuide(page, platform);
  // The new name shows that waking the phone reloads the box while the guide is open. The deletion
  // below is noticed in the same way.
  const edit = { id: 'set-top-box', name: 'Attic Box' };
  await platform.ask('asha', 'ir_appliances/myapps', edit);
  await platform.post('phone', { resume: true });
  await expect(title(page)).toHaveText('Attic Box');
  await platform.ask('asha', 'ir_appliances/myapps/delete', { id: 'set-top-box' });
  await platform.post('phone', { resume: true });
  await expect(title(page)).toHaveText('Remotes');
});

test('the guide is refreshed when the user returns after hours', async ({ page, platform }) => {
  await page.clock.install();
  const advanceMs = 7 * 3_600_000;
  const expectRefresh = async (cards: Locator) => {
    const first = async () => (await cards.allInnerTexts()).slice(0, 5);
    await expect(cards.first()).toBeVisible();
    const known = await first();
    await platform.post('clock', { advanceMs });
    await page.clock.fastForward(advanceMs);
    await platform.post('phone', { resume: true });
    // An empty list is what a reload may show in between, so neither that nor the old five texts
    // count as refreshed.
    await expect(async () => expect([[], known]).not.toContainEqual(await first())).toPass();
  };
  await openGuide(page, platform);
  const news = guideRow(page, 'News');
  await expectRefresh(news.locator('guide-card'));
  await segment(page, 'LATER').click();
  // The locator is evaluated anew at each use and matches visible rows, so it now finds the "News"
  // row of the other tab.
  await expectRefresh(news.locator('guide-card'));
  await news.getByRole('button', { name: 'View More' }).click();
  await expectRefresh(modal(page).locator('guide-card'));
});

test('the guide is filtered by the chosen languages and category', async ({ page, platform }) => {
  await openGuide(page, platform, '');
  await dialog(page).getByRole('checkbox', { name: 'Tamil' }).click();
  await answerDialog(page, 'Ok', 'Select Language(s)');
  await expect
    .poll(async () => (await channelsIn(page)).every((name) => name.startsWith('Minminika')))
    .toBe(true);

  await button(page, 'Filters').click();
  await page.getByRole('button', { name: 'Language(s)' }).click();
  await expect(dialog(page).getByRole('checkbox', { checked: true })).toHaveText(['Tamil']);
  await dialog(page).getByRole('checkbox', { name: 'Telugu' }).click();
  await answerDialog(page, 'Ok', 'Select Language(s)');
  await button(page, 'Filters').click();
  await page.getByRole('button', { name: 'Category' }).click();
  await dialog(page).getByRole('radio', { name: 'News' }).click();
  await answerDialog(page, 'Ok', 'Select a Category');
  await expect(titles(page)).toHaveText(['News', 'Tamil News', 'Telugu News']);
  const description = 'Some programs are left out';
  await expect(button(page, 'Filters')).toHaveAccessibleDescription(description);

  // The choice is stored, so the dialog does not open again.
  await page.getByRole('button', { name: 'back' }).click();
  await page.getByRole('group', { name: 'Set Top Box' }).getByRole('button').click();
  await segment(page, 'LATER').click();
  await expect(titles(page)).toHaveText(['News']);
  await expect(dialog(page)).toBeHidden();
});

test('a row that failed is loaded again, and further rows load on scrolling', async ({
  page,
  platform,
}) => {
  await openGuide(page, platform);
  platform.expectLog(/500/);
  const refuse = (route: Route) => route.fulfill({ status: 500, json: {} });
  // The refusal applies to one request, so the retry by the button below reaches the simulator.
  await page.route(/programTypes=Movie.*queryType=later/, refuse, { times: 1 });
  await segment(page, 'LATER').click();
  const films = guideRow(page, 'Movies');
  await films.getByRole('button', { name: /^This could not be loaded/ }).click();
  await expect(films.locator('guide-card').first()).toBeVisible();

  // Without this check, the ten rows expected below might have been there before any scrolling.
  await expect(titles(page)).not.toHaveCount(10);
  const content = shown(page).locator('ion-content');
  // Each batch of rows moves the bottom further down. The short inner timeout lets the loop scroll
  // again soon instead of waiting for rows that need another scroll.
  await expect(async () => {
    await content.evaluate((it: HTMLElement & { scrollToBottom: () => unknown }) =>
      it.scrollToBottom(),
    );
    await expect(titles(page)).toHaveCount(10, { timeout: 500 });
  }).toPass();
  await expect(titles(page).last()).toHaveText('Astrology');
});
