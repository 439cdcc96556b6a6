/*
 * Checks that the app survives malformed JSON from the cloud and shows its former content once the
 * answers are valid again. One test first records the text of three screens, then lets a single
 * route handler rewrite GET answers while it walks through the screens, and finally compares the
 * texts with the recorded ones. Handler and test share the variable `makeInvalid`: a function
 * there breaks the answers, undefined lets them pass.
 */
import type { Page } from '@playwright/test';
import { expect, shown, test } from './app.ts';

type Json = null | boolean | number | string | Json[] | { [field: string]: Json };

/** Changes every list in an answer, at any depth. */
const changeLists = (change: (list: Json[]) => Json) =>
  function changed(value: Json): Json {
    // Inner lists change first, so `change` receives items that are already altered.
    if (Array.isArray(value)) return change(value.map(changed));
    if (!value || typeof value !== 'object') return value;
    return Object.fromEntries(Object.entries(value).map(([field, part]) => [field, changed(part)]));
  };

/** A record without any id. */
const withoutIds = (record: Json): Json =>
  Object.fromEntries(Object.entries(record ?? {}).filter(([field]) => !/(^|_)id$/.test(field)));

/**
 * The last entry strips ids from records at even positions: of three records, the first and third
 * lose theirs and the second stays valid.
 */
const invalidAnswers: ((answer: Json) => Json)[] = [
  () => null,
  changeLists(() => 'none'),
  changeLists((list) => list.map(() => null)),
  changeLists((list) => list.map((record, at) => (at % 2 ? record : withoutIds(record)))),
];

const screens = { Home: 'Lake House', Devices: 'Devices', Settings: 'Settings' };

async function open(page: Page, tab: string, title: string) {
  await page.getByRole('tab', { name: tab }).click();
  await expect(shown(page)).toContainText(title);
  await page.waitForLoadState('networkidle');
}

/** Times and counts change by themselves. */
const readScreen = async (page: Page) => (await shown(page).innerText()).replaceAll(/\d+/g, '#');

test('after malformed answers of any kind, the next valid answer restores every screen', async ({
  page,
  platform,
}) => {
  test.slow();
  await platform.signIn(page);
  const before = new Map<string, string>();
  for (const [tab, title] of Object.entries(screens)) {
    await open(page, tab, title);
    await expect(shown(page)).toContainText({ Home: 'Reel One', Devices: 'Gate' }[tab] ?? 'About');
    before.set(tab, await readScreen(page));
  }

  let makeInvalid: ((answer: Json) => Json) | undefined;
  await page.route(/cloud\/api/, async (route) => {
    if (!makeInvalid || route.request().method() !== 'GET') return route.continue();
    const response = await route.fetch();
    await route.fulfill({ response, json: makeInvalid((await response.json()) as Json) });
  });
  // Assigns the outer variable, so the handler uses each function in turn without being registered
  // again.
  for (makeInvalid of invalidAnswers) {
    await page.reload();
    for (const [tab, title] of Object.entries(screens)) await open(page, tab, title);
  }

  makeInvalid = undefined;
  // The first restart only changes tabs, the second reloads; the empty title matches any text.
  for (const restart of [() => open(page, 'Scenes', ''), () => page.reload()]) {
    await restart();
    for (const [tab, title] of Object.entries(screens)) {
      await open(page, tab, title);
      await expect.poll(() => readScreen(page)).toBe(before.get(tab));
    }
  }
});
