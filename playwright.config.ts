import { defineConfig, devices } from '@playwright/test';
import type { Fixtures } from './e2e/app.ts';
import { findChromium } from './tools/find-chromium.ts';

const executablePath = findChromium();

/** The tests of a brand, after its build; only what is tested is built. */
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
  // A busy machine may hold up a phone; what fails three times is broken.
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
    // It holds the page at each step already; a film of it takes a fifth of the time.
    trace: { mode: 'retain-on-failure', screenshots: false },
  },
  projects: [
    ...brand('Debrom', { grepInvert: /the own brand/ }),
    ...brand('own', { grep: /the own brand/ }),
    { name: 'build for phones', testMatch: 'phone.setup.ts' },
    { name: 'phones', dependencies: ['build for phones'], testMatch: 'phone.spec.ts' },
    // Two phones that live through it together want the machine for themselves.
    { name: 'weeks', dependencies: ['build Debrom'], testMatch: 'weeks.spec.ts' },
  ],
});
