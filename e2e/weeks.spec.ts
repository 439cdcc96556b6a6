import { expect, test } from './app.ts';
import { ageing } from './weeks/ageing.ts';
import { answers } from './weeks/answers.ts';
import { departures } from './weeks/departures.ts';
import { doors } from './weeks/doors.ts';
import { Household } from './weeks/household.ts';
import type { Happening } from './weeks/household.ts';
import { orders } from './weeks/orders.ts';
import { plans } from './weeks/plans.ts';
import { records } from './weeks/records.ts';
import { roads } from './weeks/roads.ts';
import { screens } from './weeks/screens.ts';
import { things } from './weeks/things.ts';
import { waiting } from './weeks/waiting.ts';

const chapters: Happening[][] = [
  records,
  departures,
  orders,
  waiting,
  ageing,
  doors,
  answers,
  roads,
  things,
  plans,
  screens,
];
const happenings = chapters.flat().sort((one, other) => one.day - other.day);

/** Whatever waits for something that never comes must leave time for the other days. */
const tooLong = () =>
  new Promise<never>((_, over) => {
    setTimeout(() => over(new Error('This took more than a minute')), 60_000).unref();
  });

test('two people live in a home for two weeks', async ({ browser, platform }, testInfo) => {
  test.setTimeout(20 * 60_000);
  const phones = await Promise.all([browser.newContext(), browser.newContext()]);
  const home = await Household.moveIn(platform, phones);
  const failed: string[] = [];
  // HAPPENING takes only those whose words it names.
  const only = new RegExp(process.env.HAPPENING ?? '');
  for (const { day, what, happens } of happenings.filter((one) => only.test(one.what)))
    await test.step(`day ${day}: ${what}`, async () => {
      const known = platform.complaints().length;
      try {
        await home.live(day);
        await Promise.race([happens(home), tooLong()]);
        expect(platform.complaints().slice(known), 'unannounced lines').toEqual([]);
      } catch (error) {
        failed.push(`day ${day}: ${what}\n${(error as Error).stack}`);
        await home.both(async (page, name) => {
          const path = testInfo.outputPath(`${failed.length}-${name}.png`);
          await page.screenshot({ path });
          await testInfo.attach(`${what}, ${name}`, { path });
        });
        await home.startAgain();
      }
    });
  expect(failed).toEqual([]);
});
