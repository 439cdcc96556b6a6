/*
 * Runs the scenarios of all lists as steps of one long test, ordered by day, against a single
 * household with two phones. State carries over, so what one scenario leaves behind is where the
 * next one starts. A failure is collected with screenshots and the home is restarted, so that
 * later scenarios still run; the test itself fails at the end.
 */
import { expect, test } from './app.ts';
import { timeRefresh } from './weeks/time-refresh.ts';
import { lostAnswers } from './weeks/lost-answers.ts';
import { deletions } from './weeks/deletions.ts';
import { locks } from './weeks/locks.ts';
import { Household } from './weeks/household.ts';
import type { Scenario } from './weeks/household.ts';
import { commands } from './weeks/commands.ts';
import { automations } from './weeks/automations.ts';
import { records } from './weeks/records.ts';
import { connections } from './weeks/connections.ts';
import { screens } from './weeks/screens.ts';
import { devices } from './weeks/devices.ts';
import { cachedStart } from './weeks/cached-start.ts';

const scenarioLists: Scenario[][] = [
  records,
  deletions,
  commands,
  cachedStart,
  timeRefresh,
  locks,
  lostAnswers,
  connections,
  devices,
  automations,
  screens,
];
/**
 * The sort is stable, so scenarios of the same day keep the order in which the lists above give
 * them.
 */
const scenarios = scenarioLists.flat().sort((one, other) => one.day - other.day);

/** One scenario that hangs must not use up the time of the others. */
const failAfterTimeout = () =>
  new Promise<never>((_, reject) => {
    setTimeout(() => reject(new Error('This took more than a minute')), 60_000).unref();
  });

test('two users live in a home for two weeks', async ({ browser, platform }, testInfo) => {
  test.setTimeout(20 * 60_000);
  const phones = await Promise.all([browser.newContext(), browser.newContext()]);
  const home = await Household.create(platform, phones);
  const failed: string[] = [];
  // SCENARIO: a regular expression for the titles to run.
  const only = new RegExp(process.env.SCENARIO ?? '');
  // With SCENARIO unset the pattern is empty and matches every title.
  for (const { day, title, run } of scenarios.filter((one) => only.test(one.title)))
    await test.step(`day ${day}: ${title}`, async () => {
      // The log list keeps growing during the test, so the check below looks only at entries from
      // this index on.
      const knownCount = platform.unexpectedLogs().length;
      try {
        await home.advanceToDay(day);
        await Promise.race([run(home), failAfterTimeout()]);
        expect(
          platform.unexpectedLogs().slice(knownCount),
          'unexpected errors and warnings',
        ).toEqual([]);
      } catch (error) {
        // This must come before the screenshots, whose file names use the new length: those of the
        // first failure start with "1-".
        failed.push(`day ${day}: ${title}\n${(error as Error).stack}`);
        await home.both(async (page, name) => {
          const path = testInfo.outputPath(`${failed.length}-${name}.png`);
          await page.screenshot({ path });
          await testInfo.attach(`${title}, ${name}`, { path });
        });
        await home.restart();
      }
    });
  expect(failed).toEqual([]);
});
