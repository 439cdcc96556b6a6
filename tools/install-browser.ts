import { execSync } from 'node:child_process';
import { findChromium } from './find-chromium.ts';

/** Installs Chromium for the tests unless there is one. */
if (!findChromium()) {
  const install =
    process.platform === 'linux' && process.getuid?.() === 0
      ? 'apt-get update -qq && apt-get install -qq -y chromium-headless-shell'
      : 'playwright install chromium';
  console.log('Installing a browser for the tests');
  execSync(install, { stdio: 'inherit' });
}
