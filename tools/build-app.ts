import { existsSync, globSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { gzipSync } from 'node:zlib';
import { brands } from './brands.ts';
import type { Brand } from './brands.ts';
import { bundleFirstScreens } from './bundle-first-screens.ts';
import { run } from './run.ts';

const getModifiedTime = (file: string) => statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0;

/** Builds the application unless the existing build is newer than all of its sources. Returns whether it did. */
async function buildIfChanged(folder: string, brand: Brand, options = '') {
  // Includes folders: their time changes when a file in them is deleted.
  const sources = globSync(
    ['src', 'src/**/*', 'public/**/*', 'angular.json', 'tsconfig*.json', 'package-lock.json'],
    { exclude: ['**/*.spec.ts'] },
  );
  const builtAt = getModifiedTime(`${folder}/index.html`);
  if (sources.every((file) => getModifiedTime(file) < builtAt)) return false;
  console.log(`Building the application (${brand})`);
  const { configuration } = brands[brand];
  const command = `ng build --configuration ${configuration} --stats-json ${options}`;
  const { passed, output } = await run('build', command);
  if (!passed) throw new Error(`The application (${brand}) cannot be built:\n${output}`);
  await bundleFirstScreens(folder);
  return true;
}

/** Builds the application for browsers, with compressed files for the simulator's server. */
export async function buildApp(brand: Brand) {
  const { folder } = brands[brand];
  if (!(await buildIfChanged(folder, brand))) return;
  for (const file of globSync(`${folder}/**/*.{css,html,js,json,svg,wasm}`))
    writeFileSync(`${file}.gz`, gzipSync(readFileSync(file)));
}

interface PhoneBuildOptions {
  /** The address under which a phone finds its cloud. */
  cloud: string;
  folder: string;
  /**
   * Whether the application may register for push messages; without `google-services.json` that
   * crashes it.
   */
  googleServices?: boolean;
}

/** Builds the application for phones and returns the folder of its pages. */
export async function buildForPhones(
  brand: Brand,
  { cloud, folder, googleServices }: PhoneBuildOptions,
) {
  const settings = {
    CLOUD: `'${cloud.replace(/\/?$/, '/')}'`,
    GOOGLE_SERVICES: googleServices ?? existsSync('android/app/google-services.json'),
  };
  const defined = Object.entries(settings).map(([name, value]) => `--define "${name}=${value}"`);
  const pages = `${folder}/browser`;
  await buildIfChanged(pages, brand, [`--output-path ${folder}`, ...defined].join(' '));
  return pages;
}
