import { globSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { relative } from 'node:path';
import { findPreparedBrand } from './brands.ts';
import { listMissingTranslations } from './dictionaries.ts';

/** Hook `capacitor:copy:after`: adapts the native project to this build. */
const { CAPACITOR_PLATFORM_NAME = '', CAPACITOR_WEB_DIR = '' } = process.env;
/** Xcode does not build without this file, because the project refers to it. */
const xcodeSettings = 'ios/App/App/brand.xcconfig';

/** Writes the brand's bundle id, name and version into Xcode's settings. */
function writeXcodeSettings() {
  const { appId, appName, googleClient } = findPreparedBrand();
  const { version } = JSON.parse(readFileSync('package.json', 'utf8')) as { version: string };
  const settings = {
    PRODUCT_BUNDLE_IDENTIFIER: appId,
    APP_NAME: appName,
    MARKETING_VERSION: version,
    CURRENT_PROJECT_VERSION: version,
    GOOGLE_CLIENT: googleClient,
    GOOGLE_CLIENT_SCHEME: googleClient.split('.').reverse().join('.'),
    // Both brands' asset catalogues use the same names: one of them must be excluded.
    EXCLUDED_SOURCE_FILE_NAMES: appName === 'WUBO' ? 'Assets.xcassets' : 'WUBO.xcassets',
  };
  const lines = Object.entries(settings).map(([name, value]) => `${name} = ${value}\n`);
  writeFileSync(xcodeSettings, lines.join(''));
}

/** Statements in the plugins' build scripts that the project's Gradle refuses, with their replacements. */
const refusedByGradle: [refused: RegExp, accepted: string][] = [
  [/^ *jcenter\(\)\n/gm, ''],
  [/^( *)compileSdkVersion = /gm, '$1compileSdk = '],
];

function patchPlugins() {
  for (const file of globSync('node_modules/{*,@*/*}/android/build.gradle')) {
    const script = readFileSync(file, 'utf8');
    const patched = refusedByGradle.reduce(
      (text, replacement) => text.replace(...replacement),
      script,
    );
    if (patched !== script) writeFileSync(file, patched);
  }
}

/** Why the copied build must not be packaged; undefined if it may. */
function findObstacle(): string | undefined {
  // Builds for browsers expect their cloud at the page's own address.
  if (relative('dist/phone', CAPACITOR_WEB_DIR).startsWith('..'))
    return 'this build does not know where its cloud is. CLOUD=https://... npm run phone';
  const missing = listMissingTranslations();
  return missing.length ? `translations are missing.\n${missing.join('\n')}` : undefined;
}

/**
 * Removes a file without which the native project does not build. Exits with success all the same,
 * since Capacitor still has to update its plugins.
 */
function preventPackaging(requiredFile: string) {
  const obstacle = findObstacle();
  if (!obstacle) return;
  rmSync(requiredFile, { recursive: true });
  console.error(`Refused: ${obstacle}`);
}

if (CAPACITOR_PLATFORM_NAME === 'android') {
  patchPlugins();
  preventPackaging('android/app/src/main/assets/public');
}
if (CAPACITOR_PLATFORM_NAME === 'ios') {
  writeXcodeSettings();
  preventPackaging(xcodeSettings);
}
