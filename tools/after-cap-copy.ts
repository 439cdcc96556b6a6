import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { relative } from 'node:path';
import { parseBrand, brands } from './build.ts';

/** Runs whenever Capacitor has copied the application into a phone's project, and makes the two fit. */
const { BRAND = 'Debrom', CAPACITOR_PLATFORM_NAME = '', CAPACITOR_WEB_DIR = '' } = process.env;
/** Xcode builds nothing without this file. */
const xcodeSettings = 'ios/App/App/brand.xcconfig';

/** Tells Xcode whose application this is. */
function writeXcodeSettings() {
  const { appId, appName, googleClient } = brands[parseBrand(BRAND)];
  const { version } = JSON.parse(readFileSync('package.json', 'utf8')) as { version: string };
  const settings = {
    PRODUCT_BUNDLE_IDENTIFIER: appId,
    APP_NAME: appName,
    MARKETING_VERSION: version,
    CURRENT_PROJECT_VERSION: version,
    GOOGLE_CLIENT: googleClient,
    GOOGLE_CLIENT_SCHEME: googleClient.split('.').reverse().join('.'),
    // Both brands' pictures have the same names.
    EXCLUDED_SOURCE_FILE_NAMES: appName === 'WUBO' ? 'Assets.xcassets' : 'WUBO.xcassets',
  };
  const lines = Object.entries(settings).map(([name, value]) => `${name} = ${value}\n`);
  writeFileSync(xcodeSettings, lines.join(''));
}

/** A plugin names a store of packages that Gradle has given up, and needs nothing from it. */
function patchWifiPlugin() {
  const file = 'node_modules/@capgo/capacitor-wifi/android/build.gradle';
  const text = readFileSync(file, 'utf8');
  if (text.includes('jcenter()')) writeFileSync(file, text.replace(/^ *jcenter\(\)\n/m, ''));
}

/**
 * The browser's build looks for its cloud where its pages come from; on a phone that is nowhere. Without
 * `needed` nothing can be packaged; the plugins, which come next, are brought up to date all the same.
 */
function refuseBrowserBuild(requiredFile: string) {
  if (!relative('dist/phone', CAPACITOR_WEB_DIR).startsWith('..')) return;
  rmSync(requiredFile, { recursive: true });
  console.error(
    'Refused: this build does not know where its cloud is. CLOUD=https://... npm run phone',
  );
}

if (CAPACITOR_PLATFORM_NAME === 'android') {
  patchWifiPlugin();
  refuseBrowserBuild('android/app/src/main/assets/public');
}
if (CAPACITOR_PLATFORM_NAME === 'ios') {
  writeXcodeSettings();
  refuseBrowserBuild(xcodeSettings);
}
