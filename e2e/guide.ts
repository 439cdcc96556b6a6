import type { Locator, Page } from '@playwright/test';
import { channels } from '../simulator/tables/channels.ts';
import { listAirings } from '../simulator/tables/programmes.ts';
import { expect, shown, tabButton, tile } from './app.ts';
import type { Platform } from './app.ts';

/** Opens the guide of the set-top box, which asks for languages if none are stored. */
export async function openGuide(page: Page, platform: Platform, languages = 'English') {
  await platform.signIn(page);
  await page.evaluate((chosen) => localStorage.setItem('wubo_epg_langs', chosen), languages);
  await tabButton(page, 'Remotes').click();
  await tile(page, 'Set Top Box').getByRole('button').click();
}

/** A row of the visible tab. */
export const guideRow = (page: Page, name: string) =>
  shown(page)
    .locator('guide-row:visible')
    .filter({ has: page.getByRole('heading', { name, exact: true }) });

/** The actual state of the set-top box. */
export const setTopBox = (platform: Platform) => platform.applianceState('codeset-set-top-box');

/** Waits until each card of a row shows what its channel broadcasts at the phone's time. */
export async function expectCurrentProgrammes(page: Page, row: Locator) {
  const findCurrentProgramme = (name: string, time: number) => {
    const [airing] = listAirings(
      channels.find(({ channelname }) => channelname === name)!,
      time,
    );
    return airing!.program.mainprogramname ?? airing!.program.name;
  };
  await expect(async () => {
    const now = await page.evaluate(() => Date.now());
    const cards = await row.locator('guide-card').allInnerTexts();
    const found = cards.map((card) => card.trim().split(/\n+/));
    expect(found.length).toBeGreaterThan(1);
    expect(found).toEqual(
      found.map(([, channel]) => [findCurrentProgramme(channel!, now), channel]),
    );
  }).toPass();
}
