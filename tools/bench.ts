/*
 * Measures how fast the application starts and reacts, how much memory it takes and how much
 * script it loads, and prints the figures beside their targets. Benchmarks named on the command
 * line are run, or all of them if none is named. They run strictly one after the other in a single
 * browser, with a new phone for each run. Their values are collected under the names of the
 * figures, and the table is printed once at the end, while progress and errors go to stderr.
 */
import { chromium } from '@playwright/test';
import { measureFullRoom, measureReportStorm } from './bench/many-devices.ts';
import { measureReports, measureTaps, measureWakeUp } from './bench/live-state.ts';
import { measureMachine } from './bench/machine-speed.ts';
import { measurePageMemory, measureTabMemory } from './bench/memory.ts';
import { BenchPhone } from './bench/bench-phone.ts';
import {
  measureFirstHomeStart,
  measureFirstStart,
  measureHomeStart,
  measureHomeStartOnMobile,
  measureLargeHomeStart,
  measureStartWithoutCloud,
} from './bench/start.ts';
import { measureLayoutShift } from './bench/layout-shift.ts';
import { printTable } from './bench/table.ts';
import { buildApp } from './build-app.ts';
import { findChromium } from './find-chromium.ts';

/**
 * The order matters: rows are printed in it, and a name that starts with dots continues the row
 * above. A target of undefined marks a figure that is reported without a limit. `satisfies` checks
 * the tuples but keeps the exact keys, from which the type below is made.
 */
const figures = {
  machine: ['This machine: 2,000 plain elements until they are seen', undefined, 'ms'],
  firstHome: ['First start with a session until the dashboard is complete', 1200, 'ms'],
  home: ['Second start until the dashboard is complete', 900, 'ms'],
  homeCode: ['... of it: until the last of its code is there', undefined, 'ms'],
  homeCloud: ['... until the cloud has listed the devices', undefined, 'ms'],
  homeBroker: ['... until the first device has spoken', undefined, 'ms'],
  homeDrawing: ['... from the last of these until it is seen', undefined, 'ms'],
  homeTasks: ['... tasks over 50 ms together', 600, 'ms'],
  homeScripts: ['... JavaScript for it, compressed', 330, 'kB'],
  homeAway: ['The same at 10 Mbit/s and 40 ms', 1400, 'ms'],
  homeOfMany: ['The same with 500 devices', undefined, 'ms'],
  cachedStart: ['Start without the cloud until the rooms are seen', 800, 'ms'],
  wake: ['Back from the background until live state is seen', 1000, 'ms'],
  moved: ['Things that move while data arrives (layout shift)', 0, ''],
  signIn: ['First start until sign-in can be typed into', 800, 'ms'],
  tap: ['Tap on a switch until its tile looks different', 40, 'ms'],
  command: ['Tap until the command leaves the phone', 50, 'ms'],
  report: ["Device's report until it is seen", 40, 'ms'],
  room: ['Tap on a room of 60 switches until they are seen', 300, 'ms'],
  stormTask: ['200 reports in a second, 500 devices: longest task', 50, 'ms'],
  lost: ['... reports lost', 0, ''],
  heapStart: ['Memory after the start', 7, 'MB'],
  heapOfMany: ['The same with 500 devices', undefined, 'MB'],
  heapTabs: ['Memory after 20 rounds through the tabs', 12, 'MB'],
  heap: ['Heap after 200 pages, over that after 20', 10, '%'],
  scripts: ['JavaScript before sign-in, gzip', 350, 'kB'],
} satisfies Record<string, [name: string, target: number | undefined, unit: string]>;
/**
 * Partial, because one benchmark supplies just some of the figures; arrays, because the values of
 * several runs are gathered.
 */
type Measurements = Partial<Record<keyof typeof figures, number[]>>;

/**
 * These keys are the names for the command line and need not be those of figures: firstStart, for
 * example, has no row of its own name. `runs` is the number of times that a benchmark is repeated,
 * each time with another phone.
 */
const benchmarks: Record<
  string,
  { runs: number; measure: (phone: BenchPhone) => Promise<Measurements> }
> = {
  machine: { runs: 5, measure: measureMachine },
  firstStart: { runs: 7, measure: measureFirstStart },
  firstHome: { runs: 5, measure: measureFirstHomeStart },
  home: { runs: 7, measure: measureHomeStart },
  homeAway: { runs: 5, measure: measureHomeStartOnMobile },
  homeOfMany: { runs: 5, measure: measureLargeHomeStart },
  startWithoutCloud: { runs: 5, measure: measureStartWithoutCloud },
  taps: { runs: 2, measure: measureTaps },
  reports: { runs: 2, measure: measureReports },
  wake: { runs: 3, measure: measureWakeUp },
  layoutShift: { runs: 3, measure: measureLayoutShift },
  fullRoom: { runs: 5, measure: measureFullRoom },
  storm: { runs: 3, measure: measureReportStorm },
  tabs: { runs: 1, measure: measureTabMemory },
  memory: { runs: 1, measure: measurePageMemory },
};

/**
 * The first two arguments are Node and this script, so what follows is the list of names.
 */
const selected = process.argv.slice(2);
/**
 * Checked before the build and the browser start, so that a mistyped name is reported at once,
 * together with the names that exist.
 */
const unknown = selected.find((name) => !(name in benchmarks));
if (unknown) {
  console.error(`There is no ${unknown}: ${Object.keys(benchmarks).join(', ')}`);
  process.exit(1);
}
// Any non-empty APP skips the build. Otherwise the build ends before the browser starts and takes
// no computing time from the measurements.
if (!process.env.APP) await buildApp('Debrom');
const executablePath = findChromium();
/**
 * If no path was found, the option is left out and Playwright looks for its own browser.
 */
const browser = await chromium.launch(executablePath ? { executablePath } : {});
const measured: Measurements = {};
// Names are run in the order given, and a name given twice is measured twice: `taps taps` makes 4
// runs, whose values end up in the same row.
for (const name of selected.length ? selected : Object.keys(benchmarks)) {
  const { runs, measure } = benchmarks[name]!;
  for (let run = 1; run <= runs; run++) {
    console.error(`${name} ${run}/${runs}`);
    const phone = await BenchPhone.start(browser);
    // A failed measurement costs no more than its own run: the error is printed and the loop goes
    // on with the next one.
    try {
      // The measurement is complete before the first value is stored, so a run that fails adds
      // nothing. The first value of a figure creates its array and later runs append to it: [31]
      // followed by [35] gives [31, 35].
      for (const [figure, values] of Object.entries(await measure(phone)))
        (measured[figure as keyof Measurements] ??= []).push(...values);
    } catch (error) {
      console.error(`${name} could not be measured:`, error);
    }
    // Placed after the catch, so the phone is also closed when its measurement failed, and before
    // the next one starts.
    await phone.close();
  }
}
// A browser left open would keep this process from ending.
await browser.close();
// Goes through the figures rather than the measured values, so the rows keep their order whichever
// benchmarks ran first.
printTable(
  Object.entries(figures).flatMap(([key, [name, target, unit]]) => {
    const values = measured[key as keyof Measurements];
    // The empty array makes flatMap drop a figure that has no values, as happens when just some
    // benchmarks were selected or all runs of one failed.
    return values ? [{ name, target, unit, values }] : [];
  }),
);
