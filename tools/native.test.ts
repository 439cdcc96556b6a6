import assert from 'node:assert/strict';
import { execFileSync, spawnSync } from 'node:child_process';
import {
  cpSync,
  existsSync,
  globSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import { after, before, test } from 'node:test';
import { brands } from './build.ts';

/** The projects in `android/` and `ios/` cannot be built everywhere; this tells what they would lack. */
const read = (file: string) => readFileSync(file, 'utf8');
const record = (file: string) => JSON.parse(read(file));

const resources = 'android/app/src/main/res';
const manifest = 'android/app/src/main/AndroidManifest.xml';
const plist = 'ios/App/App/Info.plist';
const entitlements = 'ios/App/App/App.entitlements';
const pages = 'android/app/src/main/assets/public/index.html';
const xcodeSettings = 'ios/App/App/brand.xcconfig';
const wifiBuild = 'node_modules/@capgo/capacitor-wifi/android/build.gradle';

let scratch: string;
before(() => (scratch = mkdtempSync(join(tmpdir(), 'native-'))));
after(() => rmSync(scratch, { recursive: true }));

/** What a part of iOS asks for: without it the application ends, or never gets an answer. */
const iosRequirements: [part: RegExp, file: string, key: string][] = [
  [/import CoreBluetooth/, plist, 'NSBluetoothAlwaysUsageDescription'],
  [/import (CoreLocation|IONGeolocationLib)/, plist, 'NSLocationWhenInUseUsageDescription'],
  [/import OSBarcodeLib/, plist, 'NSCameraUsageDescription'],
  [/import CoreNFC/, plist, 'NFCReaderUsageDescription'],
  [/import CoreNFC/, entitlements, 'com.apple.developer.nfc.readersession.formats'],
  [/NEHotspotNetwork/, entitlements, 'com.apple.developer.networking.wifi-info'],
  [/import GoogleSignIn/, plist, 'GIDClientID'],
  [/import GoogleSignIn/, plist, 'CFBundleURLTypes'],
  [/import OneSignal/, plist, 'UIBackgroundModes'],
  [/import OneSignal/, entitlements, 'aps-environment'],
];
const sourcesOf = (plugin: string, phone: 'android' | 'ios') =>
  globSync(`node_modules/${plugin}/${phone}/**/*.{java,kt,swift}`).map(read).join('\n');

const plugins = Object.keys(record('package.json').dependencies).filter(
  (name) => record(`node_modules/${name}/package.json`).capacitor,
);
for (const plugin of plugins)
  test(`${plugin} finds what it needs`, () => {
    const hint = 'is not in the project yet: npx cap sync';
    const [gradle, swift] = [
      'android/capacitor.settings.gradle',
      'ios/App/CapApp-SPM/Package.swift',
    ];
    assert.ok(read(gradle).includes(`'../node_modules/${plugin}/android'`), `${gradle}: ${hint}`);
    assert.ok(read(swift).includes(`"../../../node_modules/${plugin}"`), `${swift}: ${hint}`);

    const onIphone = sourcesOf(plugin, 'ios');
    for (const [part, file, key] of iosRequirements)
      if (part.test(onIphone))
        assert.ok(read(file).includes(`<key>${key}</key>`), `${file}: ${key}`);

    const own = read(`node_modules/${plugin}/android/src/main/AndroidManifest.xml`);
    for (const [, name] of sourcesOf(plugin, 'android').matchAll(/Manifest\.permission\.(\w+)/g))
      assert.match(read(manifest) + own, new RegExp(`"android.permission.${name}"`), manifest);
  });

const entries: [why: string, file: string, entry: RegExp][] = [
  ['a tag opens the application', manifest, /NDEF_DISCOVERED[^]*mimeType="\$\{tagType\}"/],
  ['nothing sealed is copied to where its keys are not', manifest, /allowBackup="false"/],
  ['... nor to the next phone', manifest, /dataExtractionRules="@xml\/data_extraction_rules"/],
  ['devices at home are asked over plain HTTP', plist, /NSAllowsLocalNetworking<\/key>\s*<true/],
  ['iPhones ask before that', plist, /<key>NSLocalNetworkUsageDescription/],
];
for (const [why, file, entry] of entries)
  test(`${why}: ${file}`, () => assert.match(read(file), entry));

test('phones too old for the application are told so', async () => {
  const { default: config } = await import('../capacitor.config.ts');
  assert.equal(config.android?.minWebViewVersion, 119);
  assert.ok(existsSync(`public/${config.server?.errorPath}`));
  const oldest = read('ios/App/App.xcodeproj/project.pbxproj').matchAll(/IPHONEOS_.*= (.*);/g);
  assert.deepEqual(new Set(Array.from(oldest, ([, version]) => version)), new Set(['17.4']));
});

test('each channel of notifications has its sound', () => {
  const sounds = [...read('src/app/shell/push-messages.service.ts').matchAll(/sound: '(\w+)'/g)];
  assert.ok(sounds.length);
  for (const [, name] of sounds) assert.ok(existsSync(`${resources}/raw/${name}.mp3`), name);
});

test("no picture is Capacitor's own, and each brand has all of them", () => {
  for (const template of ['android', 'ios-spm']) {
    const archive = resolve(`node_modules/@capacitor/cli/assets/${template}-template.tar.gz`);
    execFileSync('tar', ['-xzf', archive, '-C', scratch]);
  }
  const pictures = (folder: string) => globSync('**/*.png', { cwd: folder }).sort();
  const digests = new Set(pictures(scratch).map((file) => read(join(scratch, file))));
  for (const [theirs, own] of [
    [resources, 'android/app/src/WUBO/res'],
    ['ios/App/App/Assets.xcassets', 'ios/App/App/WUBO.xcassets'],
  ] as const) {
    assert.ok(pictures(theirs).length);
    assert.deepEqual(pictures(own), pictures(theirs));
    for (const file of pictures(theirs)) {
      assert.ok(!digests.has(read(join(theirs, file))), file);
      assert.notEqual(read(join(own, file)), read(join(theirs, file)), file);
    }
  }
});

/** Capacitor has just copied a build from `webDir` into the projects. */
function runAfterCopy(phone: 'android' | 'ios', webDir: string, brand = 'Debrom') {
  const folder = mkdtempSync(join(scratch, 'copy-'));
  for (const file of ['package.json', 'tools'])
    cpSync(file, join(folder, file), { recursive: true });
  const files = {
    [wifiBuild]: 'repositories {\n    google()\n    jcenter()\n}\n',
    [pages]: '',
    [xcodeSettings]: '',
  };
  for (const [file, text] of Object.entries(files)) {
    mkdirSync(dirname(join(folder, file)), { recursive: true });
    writeFileSync(join(folder, file), text);
  }
  const { status, stderr } = spawnSync(process.execPath, ['tools/after-cap-copy.ts'], {
    cwd: folder,
    encoding: 'utf8',
    env: {
      ...process.env,
      BRAND: brand,
      CAPACITOR_PLATFORM_NAME: phone,
      CAPACITOR_WEB_DIR: join(folder, webDir),
    },
  });
  assert.equal(status, 0, stderr);
  return { stderr, has: (file: string) => existsSync(join(folder, file)), folder };
}

test('a build that does not know its cloud cannot be packaged, and says why', () => {
  // Gradle asks for the one and Xcode for the other.
  for (const [phone, needed] of [
    ['android', pages],
    ['ios', xcodeSettings],
  ] as const) {
    const { stderr, has } = runAfterCopy(phone, 'dist/Debrom');
    assert.match(stderr, /CLOUD=/);
    assert.ok(!has(needed), needed);
    assert.ok(runAfterCopy(phone, 'dist/phone/Debrom/browser').has(needed), needed);
  }
  const { status, stderr } = spawnSync(process.execPath, ['tools/phone.ts'], {
    encoding: 'utf8',
    env: { ...process.env, CLOUD: '' },
  });
  assert.equal(status, 1);
  assert.match(stderr, /CLOUD=/);
});

test('each brand has its own id, name and pictures, and the version of the package', () => {
  for (const [brand, { appId, appName }] of Object.entries(brands)) {
    const { folder } = runAfterCopy('ios', `dist/phone/${appName}/browser`, brand);
    const settings = read(join(folder, xcodeSettings));
    const excluded = brand === 'own' ? 'Assets' : 'WUBO';
    for (const line of [
      `PRODUCT_BUNDLE_IDENTIFIER = ${appId}`,
      `APP_NAME = ${appName}`,
      `MARKETING_VERSION = ${record('package.json').version}`,
      `EXCLUDED_SOURCE_FILE_NAMES = ${excluded}.xcassets`,
    ])
      assert.ok(settings.split('\n').includes(line), line);
    // The application itself writes and reads its tags under this name.
    assert.match(read('src/app/core/brand/app-identity.ts'), new RegExp(`android: '${appName}'`));
  }
});

test('Gradle is not sent to a store of packages that it has given up', () => {
  const { folder } = runAfterCopy('android', 'dist/phone/Debrom/browser');
  assert.equal(read(join(folder, wifiBuild)), 'repositories {\n    google()\n}\n');
});
