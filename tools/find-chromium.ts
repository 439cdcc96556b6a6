import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { chromium } from '@playwright/test';

/**
 * The Chromium for tests: from the variable CHROMIUM, the PATH or Playwright. The headless shell
 * comes first because it is faster.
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
