/*
 * Checks that the layout fits three viewports: a narrow phone, a phone in landscape and a tablet.
 * Each test sets its size before it signs in, so the pages under test are laid out for that size
 * from the start. Positions are compared with the viewport in pixels.
 */
import { button, expect, shown, tabButton, test, tile } from './app.ts';

test('long tab names fit on a narrow screen', async ({ page, platform }) => {
  await page.setViewportSize({ width: 360, height: 740 });
  await platform.signIn(page);
  await page.locator('ion-tab-button ion-label').evaluateAll((labels) => {
    for (const label of labels) label.textContent = 'വീട്ടുപകരണങ്ങൾ';
  });
  for (const name of await page.locator('ion-tab-button ion-label').all()) {
    const { x, width } = (await name.boundingBox())!;
    expect(x).toBeGreaterThanOrEqual(0);
    expect(x + width).toBeLessThanOrEqual(360);
    // A label that wraps or is clipped has more scroll height than client height. One pixel of
    // difference is tolerated.
    expect(await name.evaluate((label) => label.scrollHeight - label.clientHeight)).toBeLessThan(2);
  }
});

test('in landscape the keys are beside the panel, and the tabs are hidden', async ({
  page,
  platform,
}) => {
  await page.setViewportSize({ width: 844, height: 390 });
  await platform.signIn(page);
  await tabButton(page, 'Remotes').click();
  const tabs = page.locator('ion-tab-bar');
  // Seeing the tabs first proves that opening the tile is what hides them.
  await expect(tabs).toBeVisible();
  await tile(page, 'Living Room AC').getByRole('button').click();
  for (const key of ['Power On', 'Warmer', 'Schedule'])
    await expect(button(page, key)).toBeInViewport({ ratio: 1 });
  await expect(shown(page).locator('section')).toBeInViewport({ ratio: 1 });
  await expect(tabs).toBeHidden();
});

test('on a tablet a dialog uses the height of the screen', async ({ page, platform }) => {
  await page.setViewportSize({ width: 820, height: 1180 });
  await platform.signIn(page);
  await button(page, "Today's Power Consumption").click();
  const dialog = page.locator('page-power-stats');
  await expect(dialog).toContainText('Weekly Trends');
  expect((await dialog.boundingBox())!.height).toBeGreaterThan(1000);
});
