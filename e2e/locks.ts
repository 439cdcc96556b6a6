/*
 * Helpers for tests that open a lock's page and disturb the cloud's answers about locks. The fault
 * handlers match one endpoint and tell operations apart by the numeric `intent` in the JSON body,
 * so one operation can fail while the others pass. Both declare the log line they will cause
 * first, and both must be awaited before the tap that sends the request.
 */
import type { Browser, Page } from '@playwright/test';
import { expect, tabButton, tile } from './app.ts';
import type { Platform } from './app.ts';

/** The cloud's endpoint for third-party locks. */
export const lockEndpoint = 'userdevices/lock/tp1';
export const intents = {
  lockDetails: 2,
  addFingerprint: 4,
  listFingerprints: 5,
  deleteFingerprint: 6,
  addPasscode: 8,
  deletePasscode: 9,
  addKeyCard: 11,
  deleteKeyCard: 12,
  setAutoLockTime: 13,
  generatePasscode: 7,
  listPasscodes: 14,
  setPassageMode: 22,
  updateLockData: 24,
};

/** The cloud refuses this intent until the returned call, which first waits for a refusal. */
export async function refuseIntent(page: Page, platform: Platform, intent: number) {
  platform.expectLog(/status of 500/);
  const { promise, resolve } = Promise.withResolvers<void>();
  // `fallback` hands other intents to handlers registered earlier, or to the network, so several
  // of these helpers can be stacked on one page.
  await page.route(`**/${lockEndpoint}`, async (route) => {
    if ((route.request().postDataJSON() as { intent: number }).intent !== intent)
      return route.fallback();
    await route.fulfill({ status: 500, json: { message: 'Not now' } });
    resolve();
  });
  // If the page never sends the intent, the returned call waits until the test times out.
  // `unroute` without a handler removes every route of this pattern, those of `loseAnswer` too.
  return async () => {
    await promise;
    await page.unroute(`**/${lockEndpoint}`);
  };
}

/** Drops the answers to these intents; `isDone`: the cloud handles them nevertheless. */
export async function loseAnswer(page: Page, platform: Platform, lost: number[], isDone = true) {
  platform.expectLog(/ERR_FAILED/);
  await page.route(`**/${lockEndpoint}`, async (route) => {
    const { intent } = route.request().postDataJSON() as { intent: number };
    if (!lost.includes(intent)) return route.fallback();
    // The request really reaches the cloud here and only its answer is dropped. Without this call
    // nothing is sent on.
    if (isDone) await route.fetch();
    await route.abort();
  });
}

export async function openLock(page: Page, platform: Platform, name: string) {
  await platform.signIn(page);
  await goToLock(page, name);
}

export async function goToLock(page: Page, name: string) {
  await tabButton(page, 'Devices').click();
  await tile(page, name).getByRole('button').first().click();
  const lock = page.locator('page-lock-lock');
  await expect(lock.getByRole('button', { name: 'Unlock', exact: true })).toBeVisible();
}

/** Another member's phone. */
export async function otherPhone(browser: Browser, platform: Platform) {
  const page = await (await browser.newContext()).newPage();
  await page.goto(`${platform.url}/?phone=other`);
  return page;
}
