import { defineConfig, devices } from '@playwright/test';
import type { Fixtures } from './e2e/app.ts';
import { findChromium } from './tools/find-chromium.ts';

const executablePath = findChromium();

/** A brand's build and tests. A brand is only built if its tests run. */
const brand = (name: Fixtures['brand'], tests: { grep?: RegExp; grepInvert?: RegExp }) => [
  { name: `build ${name}`, testMatch: 'build.setup.ts', use: { brand: name } },
  {
    name,
    dependencies: [`build ${name}`],
    use: { brand: name },
    testIgnore: ['phone.spec.ts', 'weeks.spec.ts'],
    ...tests,
  },
];

export default defineConfig<Fixtures>({
  testDir: 'e2e',
  fullyParallel: true,
  workers: 5,
  // On a busy machine a test may time out: try up to three times.
  retries: process.env.CI ? 2 : 0,
  forbidOnly: !!process.env.CI,
  reporter: 'list',
  timeout: 30_000,
  use: {
    ...devices['Pixel 7'],
    viewport: { width: 390, height: 844 },
    contextOptions: { reducedMotion: 'reduce' },
    launchOptions: executablePath ? { executablePath } : {},
    screenshot: 'only-on-failure',
    // The trace already contains snapshots of each step; screenshots would take a fifth of the
    // time.
    trace: { mode: 'retain-on-failure', screenshots: false },
  },
  projects: [
    ...brand('Debrom', { grepInvert: /the own brand/ }),
    ...brand('own', { grep: /the own brand/ }),
    { name: 'build for phones', testMatch: 'phone.setup.ts' },
    { name: 'phones', dependencies: ['build for phones'], testMatch: 'phone.spec.ts' },
    // Two phones run together for a long time: they need the machine for themselves.
    { name: 'weeks', dependencies: ['build Debrom'], testMatch: 'weeks.spec.ts' },
  ],
});
