/*
 * Operates the remote, the number pad and the channel list that are reached from the guide's
 * footer. Taps on the page are followed to the simulated set-top box, whose last key and channel
 * `setTopBox` returns, or to the requests that the cloud received. Polling is used after single
 * keys, since their effect arrives later than the tap.
 */
import type { Page } from '@playwright/test';
import { answerDialog, button, expect, holdAnswer, shown, test, title, toast } from './app.ts';
import type { Platform } from './app.ts';
import { setTopBox, openGuide } from './guide.ts';

/** Opens the guide, and the remote or the number pad from its footer. */
async function openFromFooter(page: Page, platform: Platform, name: 'Remote' | 'Number Pad') {
  await openGuide(page, platform);
  await button(page, name).click();
  await expect(title(page)).toHaveText(name);
}

test('the remote controls the set-top box', async ({ page, platform }) => {
  await openFromFooter(page, platform, 'Remote');
  // Two power keys: it must be visible which is whose.
  await expect(shown(page).getByText('Set Top Box')).toBeVisible();
  await button(page, 'Channel Up').click();
  await expect.poll(() => setTopBox(platform)).toMatchObject({ key: 'CHANNEL UP', channel: 2 });
  // Pages replace the remote instead of opening below it.
  await button(page, 'All Buttons').click();
  await expect(title(page)).toHaveText('All Buttons');
  await button(page, 'CHANNEL DOWN').click();
  await expect.poll(async () => (await setTopBox(platform)).channel).toBe(1);
  // Since the list of buttons took the remote's place, going back leads to the guide, recognised
  // by the number pad button in its footer.
  await button(page, 'back').click();
  await expect(button(page, 'Number Pad')).toBeVisible();
});

test('keys work although the set-top box could not be loaded at first', async ({
  page,
  platform,
}) => {
  platform.expectLog(/500/);
  const failure = { status: 500, json: { message: 'Not now' } };
  // Only the first request for the box's key codes fails. Nothing on the page is retried by hand,
  // so the key press itself has to get by despite that failure.
  await page.route(/codesets\?id=codeset-set-top-box/, (route) => route.fulfill(failure), {
    times: 1,
  });
  await openGuide(page, platform);
  await button(page, 'Remote').click();
  await button(page, 'Channel Up').click();
  await expect.poll(() => setTopBox(platform)).toMatchObject({ key: 'CHANNEL UP' });
});

test('the television is chosen once, and the button opens its remote from then on', async ({
  page,
  platform,
}) => {
  const openTelevision = () => button(page, 'Television Remote').click();
  await openFromFooter(page, platform, 'Remote');
  await openTelevision();
  // Without a choice the dialog opens again.
  const question = page.locator('ion-alert');
  const id = (await question.getAttribute('id'))!;
  await question.getByRole('button', { name: 'Ok' }).click();
  // The reopened dialog looks like the one just closed, so its id is compared: a different one
  // proves that it was opened anew.
  await expect(question).not.toHaveAttribute('id', id);
  await page.getByRole('radio', { name: 'Living Room TV' }).click();
  await answerDialog(page, 'Ok', 'Living Room TV');
  await expect(title(page)).toHaveText('Living Room TV');
  await button(page, 'back').click();

  await button(page, 'Remote').click();
  await expect(shown(page)).toContainText('Current Paired TV is Living Room TV');
  await openTelevision();
  await expect(title(page)).toHaveText('Living Room TV');
  const sent = await platform.sent('cloud', /ir_appliances\/myapps$/);
  // `flatMap` joins the lists in the request bodies and drops requests without a body. One entry
  // in total means that the second use of the button saved nothing more.
  expect(sent.flatMap(({ body }) => body ?? [])).toEqual([
    { id: 'set-top-box', paired_appliance: { app_type: 'tv', appliance: 'tv' } },
  ]);
});

test('a channel number is sent as a whole', async ({ page, platform }) => {
  const display = page.locator('page-num-pad output');
  const type = async (digits: string) => {
    for (const digit of digits) await button(page, digit).click();
  };
  await openFromFooter(page, platform, 'Number Pad');
  // Nothing has been typed yet, so this tap must send nothing; the count of requests further down
  // includes it.
  await button(page, 'Go').click();
  await type('10199');
  // The display holds four digits, so the fifth is ignored: 10199 becomes 1019, and deleting one
  // leaves 101.
  await expect(display).toHaveText('1019');
  await button(page, 'Delete Digit').click();
  // The channel's logo tunes it as well.
  await expect(button(page, 'Reel One')).toBeVisible();
  // The double tap must send the number once, as the single request below confirms.
  await button(page, 'Go').dblclick();
  await expect(toast(page, 'Playing 101')).toBeVisible();
  await expect(display).toHaveText('');
  expect((await setTopBox(platform)).channel).toBe(101);
  expect(await platform.sent('cloud', 'switch_to_channel')).toHaveLength(1);

  // The next number can be entered before this one is answered.
  const release = await holdAnswer(page, /switch_to_channel/);
  await type('107');
  await button(page, 'Go').click();
  await type('124');
  await expect(display).toHaveText('124');
  await release();
  await expect(toast(page, 'Playing 107')).toBeVisible();
  // The answer for 107 arrives after 124 was typed and must not clear the new digits.
  await expect(display).toHaveText('124');
});

test('a channel is found in the list and tuned', async ({ page, platform }) => {
  await openFromFooter(page, platform, 'Number Pad');
  await button(page, 'Channel Guide').click();
  const rows = page.locator('page-channel-list ui-row');
  await expect(rows.nth(5)).toBeVisible();
  // Ionic puts a disabled copy beside a field that it moves out of the keyboard's way.
  const search = page.getByRole('textbox', { name: 'Search any channel', disabled: false });
  await search.fill('reel');
  // Waits until the filter has taken effect, as the first row could otherwise still be one from
  // the full list.
  await expect(rows.filter({ hasNotText: /reel/i })).toHaveCount(0);
  const number = await rows.first().locator('.value').textContent();
  await rows.first().click();
  await expect(toast(page, 'Now Playing: Reel')).toBeVisible();
  expect((await setTopBox(platform)).channel).toBe(Number(number));
  await search.fill('zzz');
  // Given a list, `toHaveText` also checks the number of rows: the message has to be the only one
  // left.
  await expect(rows).toHaveText(['No Data Available']);
});
