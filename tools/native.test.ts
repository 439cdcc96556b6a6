/*
 * Checks the Android and iOS projects by reading their files as text and by running the packaging
 * scripts in throwaway copies. The first tests compare what the installed plugins need with what
 * manifests, Info.plist and entitlements declare. The later ones go through `createProject` and
 * `runAfterCopy`, which build a small project under `scratch` and start the real tools there, so
 * that the working copy stays untouched. Paths are relative to the root of the repository, where
 * the tests must be started with the dependencies installed.
 */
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
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, dirname, join, resolve } from 'node:path';
import { after, before, test } from 'node:test';
import { brands } from './brands.ts';

/**
 * The native projects cannot be built on every machine; these tests find missing settings without a
 * build.
 */
const read = (file: string) => readFileSync(file, 'utf8');
const record = (file: string) => JSON.parse(read(file));

const resources = 'android/app/src/main/res';
const manifest = 'android/app/src/main/AndroidManifest.xml';
const plist = 'ios/App/App/Info.plist';
const entitlements = 'ios/App/App/App.entitlements';
const pages = 'android/app/src/main/assets/public/index.html';
const xcodeSettings = 'ios/App/App/brand.xcconfig';
const ownSources = 'android/app/src/main/java/com/Debrom/smart';
/**
 * Covers scoped and unscoped packages, with build scripts in Groovy or Kotlin. The relative paths
 * serve again as the places of the copies in a test project.
 */
const buildScripts = globSync('node_modules/{*,@*/*}/android/build.gradle{,.kts}');
/**
 * The folder under `dist/phone` carries the `appName` of a brand; the test of the brands below
 * relies on the same layout.
 */
const phoneBuild = 'dist/phone/Debrom/browser';

/**
 * Set only when the tests start, so code that runs while this module loads must not use it. Every
 * test project lies inside and is removed with it.
 */
let scratch: string;
before(() => (scratch = mkdtempSync(join(tmpdir(), 'native-'))));
after(() => rmSync(scratch, { recursive: true }));

/**
 * Info.plist and entitlement keys that iOS frameworks need: without them the application crashes or
 * gets no answer.
 */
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
/**
 * Joins all sources of a plugin into one text. A plugin without sources for that phone yields an
 * empty text and so has no requirements.
 */
const sourcesOf = (plugin: string, phone: 'android' | 'ios') =>
  globSync(`node_modules/${plugin}/${phone}/**/*.{java,kt,swift}`).map(read).join('\n');

/**
 * A dependency counts as a plugin if its package.json has a `capacitor` entry. The list is made
 * while the module loads, because each plugin gets a test of its own.
 */
const plugins = Object.keys(record('package.json').dependencies).filter(
  (name) => record(`node_modules/${name}/package.json`).capacitor,
);
for (const plugin of plugins)
  test(`${plugin} is installed and has its permissions`, () => {
    // Both files below list the plugins by their path in `node_modules`, and `cap sync` writes
    // them. A newly installed plugin fails here until that has run.
    const hint = 'is not in the project yet: npx cap sync';
    const gradle = 'android/capacitor.settings.gradle';
    const swift = 'ios/App/CapApp-SPM/Package.swift';
    assert.ok(read(gradle).includes(`'../node_modules/${plugin}/android'`), `${gradle}: ${hint}`);
    assert.ok(read(swift).includes(`"../../../node_modules/${plugin}"`), `${swift}: ${hint}`);

    const onIphone = sourcesOf(plugin, 'ios');
    for (const [part, file, key] of iosRequirements)
      if (part.test(onIphone))
        assert.ok(read(file).includes(`<key>${key}</key>`), `${file}: ${key}`);

    // Keys that the plugin's documentation mentions are required as well, even if no pattern above
    // matches its sources.
    for (const [key] of read(`node_modules/${plugin}/README.md`).matchAll(/NS\w+UsageDescription/g))
      assert.ok(read(plist).includes(`<key>${key}</key>`), `${plist}: ${key}`);

    // Gradle merges the manifests of plugins into the application's, so a permission may stand in
    // either. `Manifest.permission.CAMERA` in the code, for example, needs
    // "android.permission.CAMERA" in one of them.
    const own = read(`node_modules/${plugin}/android/src/main/AndroidManifest.xml`);
    for (const [, name] of sourcesOf(plugin, 'android').matchAll(/Manifest\.permission\.(\w+)/g))
      assert.match(read(manifest) + own, new RegExp(`"android.permission.${name}"`), manifest);
  });

test("Android knows the application's own plugins and their permissions", () => {
  // Only the part before `super.onCreate` counts: Capacitor creates its bridge in that call, and a
  // plugin registered later would not be known to it.
  const onCreate = read(`${ownSources}/MainActivity.java`).split('super.onCreate')[0]!;
  for (const file of globSync(`${ownSources}/*Plugin.java`)) {
    const source = read(file);
    // Relies on each class having the name of its file, as Java demands of public classes.
    assert.ok(onCreate.includes(`registerPlugin(${basename(file, '.java')}.class)`), file);
    for (const [permission] of source.matchAll(/"android\.permission\.\w+"/g))
      assert.ok(read(manifest).includes(permission), permission);
  }
});

/**
 * Each row becomes a test with the reason as its title. In the patterns `[^]*` also crosses line
 * breaks, which `.` would not. Titles with leading dots continue the row before, so the order
 * matters.
 */
const entries: [why: string, file: string, entry: RegExp][] = [
  ['a tag opens the application', manifest, /NDEF_DISCOVERED[^]*mimeType="\$\{tagType\}"/],
  ['backups do not contain encrypted data without its keys', manifest, /allowBackup="false"/],
  [
    '... nor does a transfer to another phone',
    manifest,
    /dataExtractionRules="@xml\/data_extraction_rules"/,
  ],
  [
    'devices on the LAN are reached over plain HTTP',
    plist,
    /NSAllowsLocalNetworking<\/key>\s*<true/,
  ],
  [
    'iOS asks the user for access to the local network',
    plist,
    /<key>NSLocalNetworkUsageDescription/,
  ],
  ['... and so does Android 17', manifest, /"android.permission.ACCESS_LOCAL_NETWORK"/],
  [
    'the status bar is light on dark, also in the light theme',
    plist,
    /UIUserInterfaceStyle<\/key>\s*<string>Dark/,
  ],
  [
    'iOS hands notifications to OneSignal',
    'capacitor.config.ts',
    /ios: {[^}]*handleApplicationNotifications: false/,
  ],
];
for (const [why, file, entry] of entries)
  test(`${why}: ${file}`, () => assert.match(read(file), entry));

test('phones that are too old show a message', async () => {
  const { default: config } = await import('../capacitor.config.ts');
  assert.equal(config.android?.minWebViewVersion, 119);
  assert.ok(existsSync(`public/${config.server?.errorPath}`));
  // The project repeats this setting for each build configuration. The set merges equal values, so
  // a single configuration that differs adds a second element and fails the comparison.
  const oldest = read('ios/App/App.xcodeproj/project.pbxproj').matchAll(/IPHONEOS_.*= (.*);/g);
  assert.deepEqual(new Set(Array.from(oldest, ([, version]) => version)), new Set(['17.4']));
});

test('each notification channel has its sound file', () => {
  const sounds = [...read('src/app/shell/push-messages.service.ts').matchAll(/sound: '(\w+)'/g)];
  // Without this, a changed notation in the service would leave the loop empty and the test would
  // pass without checking a sound.
  assert.ok(sounds.length);
  for (const [, name] of sounds) assert.ok(existsSync(`${resources}/raw/${name}.mp3`), name);
});

test("no icon is Capacitor's default, and each brand has all of them", () => {
  for (const template of ['android', 'ios-spm']) {
    const archive = resolve(`node_modules/@capacitor/cli/assets/${template}-template.tar.gz`);
    // Unpacks the templates from which Capacitor creates new projects; their pictures are the
    // defaults to be recognised.
    execFileSync('tar', ['-xzf', archive, '-C', scratch]);
  }
  // Paths are relative to the folder and sorted, so the lists of two brands can be compared
  // directly.
  const pictures = (folder: string) => globSync('**/*.png', { cwd: folder }).sort();
  // Holds the contents of the default pictures, not their names: a default icon is found even
  // under another name.
  const digests = new Set(pictures(scratch).map((file) => read(join(scratch, file))));
  for (const [theirs, own] of [
    [resources, 'android/app/src/WUBO/res'],
    ['ios/App/App/Assets.xcassets', 'ios/App/App/WUBO.xcassets'],
  ] as const) {
    assert.ok(pictures(theirs).length);
    // Comes before the loop, which reads each path in both folders and needs the same files there.
    assert.deepEqual(pictures(own), pictures(theirs));
    for (const file of pictures(theirs)) {
      assert.ok(!digests.has(read(join(theirs, file))), file);
      assert.notEqual(read(join(own, file)), read(join(theirs, file)), file);
    }
  }
});

/**
 * The English dictionary of the test project has the same two keys. `incomplete` lacks one of
 * them, which must be reported as "de.json lacks Page.text".
 */
const complete = { Page: { title: 'Titel', text: 'Text' } };
const incomplete = { Page: { title: 'Titel' } };

/** A folder with this project's tools and two dictionaries. */
function createProject(german: object) {
  // Each call gets a fresh folder, so files that one run deletes or changes cannot influence the
  // next.
  const folder = mkdtempSync(join(scratch, 'project-'));
  // The tools are copied because they are started with the project as working directory and find
  // the dictionaries relative to it.
  for (const file of ['package.json', 'capacitor.config.ts', 'tools'])
    cpSync(file, join(folder, file), { recursive: true });
  const english = { Page: { title: 'Title', text: 'Text' } };
  mkdirSync(join(folder, 'src/i18n'), { recursive: true });
  writeFileSync(join(folder, 'src/i18n/en.json'), JSON.stringify(english));
  writeFileSync(join(folder, 'src/i18n/de.json'), JSON.stringify(german));
  return folder;
}

/** Runs the hook as Capacitor does after it has copied a build from `webDir`. */
function runAfterCopy(phone: 'android' | 'ios', webDir: string, german: object = complete) {
  // The default dictionary is complete, so a test that passes none sees no complaint about
  // translations.
  const folder = createProject(german);
  mkdirSync(join(folder, webDir), { recursive: true });
  // The build scripts are copied for the hook to change, which leaves those in `node_modules`
  // alone. The other two files are empty because the tests first ask whether they still exist.
  const files = {
    ...Object.fromEntries(buildScripts.map((file) => [file, read(file)])),
    [pages]: '',
    [xcodeSettings]: '',
  };
  for (const [file, text] of Object.entries(files)) {
    mkdirSync(dirname(join(folder, file)), { recursive: true });
    writeFileSync(join(folder, file), text);
  }
  // Capacitor tells its hooks the platform and the folder of the build through the two variables
  // set here.
  const { status, stderr } = spawnSync(process.execPath, ['tools/after-cap-copy.ts'], {
    cwd: folder,
    encoding: 'utf8',
    env: {
      ...process.env,
      CAPACITOR_PLATFORM_NAME: phone,
      CAPACITOR_WEB_DIR: join(folder, webDir),
    },
  });
  // The hook ends with 0 even when it refuses a build. Tests recognise a refusal by the message in
  // `stderr` and by the missing file.
  assert.equal(status, 0, stderr);
  return { stderr, has: (file: string) => existsSync(join(folder, file)), folder };
}

test('a build without a cloud address or with missing translations cannot be packaged', () => {
  // Gradle needs the pages, Xcode its settings file.
  for (const [phone, needed] of [
    ['android', pages],
    ['ios', xcodeSettings],
  ] as const) {
    // Here only the folder is wrong, as it is not below `dist/phone`; the dictionaries are
    // complete. The next case is the reverse, so each message has one cause.
    const withoutCloud = runAfterCopy(phone, 'dist/Debrom');
    assert.match(withoutCloud.stderr, /CLOUD=/);
    assert.ok(!withoutCloud.has(needed), needed);
    const untranslated = runAfterCopy(phone, phoneBuild, incomplete);
    assert.match(untranslated.stderr, /de\.json lacks Page\.text/);
    assert.ok(!untranslated.has(needed), needed);
    // The counter-check: with a proper build the file stays, so its absence above really comes
    // from the refusal.
    assert.ok(runAfterCopy(phone, phoneBuild).has(needed), needed);
  }
});

test('npm run phone asks for the cloud address and for missing translations', () => {
  const folder = createProject(incomplete);
  // A link is enough for the script's imports and saves copying all packages.
  symlinkSync(resolve('node_modules'), join(folder, 'node_modules'));
  for (const [cloud, message] of [
    ['', /CLOUD=/],
    ['https://cloud.example', /de\.json lacks Page\.text/],
  ] as const) {
    // Both runs share the folder with the incomplete dictionary. The address is asked for first;
    // once it is given, the missing text is named.
    const { status, stderr } = spawnSync(process.execPath, ['tools/phone.ts'], {
      cwd: folder,
      encoding: 'utf8',
      env: { ...process.env, CLOUD: cloud },
    });
    // Unlike the hook, this command itself fails.
    assert.equal(status, 1);
    assert.match(stderr, message);
  }
});

test("each brand has its own id, name and icons, and the package's version", () => {
  for (const [brand, { appId, appName }] of Object.entries(brands)) {
    // The build folder is the only thing that differs between the runs, so the hook has to derive
    // the brand from it.
    const { folder } = runAfterCopy('ios', `dist/phone/${appName}/browser`);
    const settings = read(join(folder, xcodeSettings));
    // Names the catalogue of the other brand: `own` keeps the WUBO pictures and leaves out Assets.
    const excluded = brand === 'own' ? 'Assets' : 'WUBO';
    for (const line of [
      `PRODUCT_BUNDLE_IDENTIFIER = ${appId}`,
      `APP_NAME = ${appName}`,
      `MARKETING_VERSION = ${record('package.json').version}`,
      `EXCLUDED_SOURCE_FILE_NAMES = ${excluded}.xcassets`,
    ])
      assert.ok(settings.split('\n').includes(line), line);
    // `cap copy` and `cap sync` take the brand that was prepared last.
    const printBrand = "import config from './capacitor.config.ts'; console.log(config.appName)";
    // Code given by `--eval` may use `import` only as a module.
    const options = ['--input-type=module', '--eval', printBrand];
    // Runs in the test project and so loads the copied configuration, after the hook has prepared
    // the brand there.
    const copied = execFileSync(process.execPath, options, { cwd: folder, encoding: 'utf8' });
    assert.equal(copied.trim(), appName);
    // NFC tags are written and read under the same name.
    assert.match(read('src/app/core/brand/app-identity.ts'), new RegExp(`android: '${appName}'`));
  }
});

/** Gradle 9 and version 9 of its Android plugin stop at these. */
const refusedByGradle = [
  /jcenter\(\)/,
  /compileSdkVersion *=/,
  /proguard-android\.txt/,
  // Without asking whether Kotlin is there already.
  /^apply plugin: ["'](kotlin-android|org\.jetbrains\.kotlin\.android)/m,
];
test("Gradle accepts the plugins' build scripts", () => {
  // Reads the copies after the hook has run, not the originals, which may still contain refused
  // statements.
  const { folder } = runAfterCopy('android', phoneBuild);
  // Fails if the search pattern misses plugins, since scripts that are not found would not be
  // checked either.
  assert.ok(buildScripts.length >= plugins.length);
  for (const file of buildScripts)
    for (const statement of refusedByGradle)
      assert.doesNotMatch(read(join(folder, file)), statement, file);
});

test('all plugins use the same version of core and core-ktx, which have the same classes', () => {
  const versions = read('android/variables.gradle');
  // Takes the rest of the line, quotes included, so that it can be compared as it stands.
  const [, core] = /androidxCoreVersion = (.*)/.exec(versions)!;
  // The scripts name a variable instead of a version. It must refer to `androidxCoreVersion` or
  // repeat its value: with '1.15.0' for core, a variable set to '1.13.0' fails.
  for (const file of buildScripts)
    for (const [, name] of read(file).matchAll(/androidx\.core:core-ktx:\$(\w+)/g))
      assert.match(versions, new RegExp(`${name} = (androidxCoreVersion|${core})`), file);
});
