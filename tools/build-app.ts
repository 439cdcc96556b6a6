import { existsSync, globSync, statSync } from 'node:fs';
import { run } from './run.ts';

/** The brands that can be built: where each build lies, and as what phones and their stores know it. */
export const brands = {
  Debrom: {
    folder: 'dist/Debrom',
    configuration: 'production',
    appId: 'com.Debrom.smart',
    appName: 'Debrom',
    /** Google's id for the iPhone application; only the maker has the real one. */
    googleClient: 'debrom-ios.apps.example',
  },
  own: {
    folder: 'dist/WUBO',
    configuration: 'production,own',
    appId: 'com.wubo.smart',
    appName: 'WUBO',
    googleClient: 'wubo-ios.apps.example',
  },
};
export type Brand = keyof typeof brands;

export function parseBrand(name: string): Brand {
  if (name in brands) return name as Brand;
  console.error(`There is no brand ${name}: ${Object.keys(brands).join(', ')}`);
  process.exit(1);
}

const getModifiedTime = (file: string) => statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0;

/** Builds the application unless the build is newer than everything it is made of. */
async function buildIfChanged(folder: string, brand: Brand, options = '') {
  // Folders count too: they are newer when a file in them is gone.
  const sources = globSync(
    ['src', 'src/**/*', 'public/**/*', 'angular.json', 'tsconfig*.json', 'package-lock.json'],
    { exclude: ['**/*.spec.ts'] },
  );
  const builtAt = getModifiedTime(`${folder}/index.html`);
  if (sources.every((file) => getModifiedTime(file) < builtAt)) return;
  console.log(`Building the application (${brand})`);
  const { configuration } = brands[brand];
  const command = `ng build --configuration ${configuration} --stats-json ${options}`;
  const { passed, output } = await run('build', command);
  if (!passed) throw new Error(`The application (${brand}) cannot be built:\n${output}`);
  // What only asks about brands needs no bundler.
  const { bundleFirstScreens } = await import('./bundle-first-screens.ts');
  await bundleFirstScreens(folder);
}

export const build = (brand: Brand) => buildIfChanged(brands[brand].folder, brand);

interface PhoneBuildOptions {
  /** The address under which a phone finds its cloud. */
  cloud: string;
  folder: string;
  /** Whether the application may register for pushes; without the maker's file that would end it. */
  googleServices?: boolean;
}

/** Builds the application for phones; answers where its pages lie. */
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
