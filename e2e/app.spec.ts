/*
 * Checks that an uncaught error is reported even under a catch-all allowance; the page is opened
 * separately so that the fixture's own watcher, which would fail the test, never sees it.
 */
import { expect, Platform, test } from './app.ts';

test('an uncaught error fails a test whatever it expects', async ({ browser, platform }) => {
  const page = await browser.newPage();
  const watcher = new Platform(platform.url);
  watcher.watch(page);
  watcher.expectLog(/./);
  await page.goto(platform.url);
  await expect(page.getByRole('button', { name: 'Login' })).toBeVisible();
  await page.evaluate(() => {
    console.error('expected');
    setTimeout(() => {
      throw new Error('not expected');
    });
  });
  await expect.poll(watcher.unexpectedLogs).toEqual([expect.stringContaining('not expected')]);
  await page.close();
});
