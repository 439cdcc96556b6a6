import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { chromium } from '@playwright/test';

/**
 * The Chromium to test with: the one named by CHROMIUM, one on the PATH, or Playwright's own. The one
 * that draws no window of its own around the page is quicker.
 */
export function findChromium(): string | undefined {
  const onPath = (process.env.PATH ?? '')
    .split(delimiter)
    .flatMap((folder) =>
      ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome'].map((name) =>
        join(folder, name),
      ),
    );
  return [process.env.CHROMIUM ?? '', ...onPath, chromium.executablePath()].find(
    (file) => file && existsSync(file),
  );
}
