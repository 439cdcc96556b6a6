import { globSync, statSync } from 'node:fs';
import { run } from './run.ts';

/** The brands that can be built, and where each build lies. */
export const brands = {
  Debrom: { folder: 'dist/Debrom', configuration: 'production' },
  own: { folder: 'dist/WUBO', configuration: 'production,own' },
};
export type Brand = keyof typeof brands;

const changedAt = (file: string) => statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0;

/** Builds the application unless the build is newer than everything it is made of. */
export async function build(brand: Brand) {
  const { folder, configuration } = brands[brand];
  // Folders count too: they are newer when a file in them is gone.
  const sources = globSync(
    ['src', 'src/**/*', 'public/**/*', 'angular.json', 'tsconfig*.json', 'package-lock.json'],
    { exclude: ['**/*.spec.ts'] },
  );
  const builtAt = changedAt(`${folder}/index.html`);
  if (sources.every((file) => changedAt(file) < builtAt)) return;
  console.log(`Building the application (${brand})`);
  const { passed, output } = await run('build', `ng build --configuration ${configuration}`);
  if (!passed) throw new Error(`The application (${brand}) cannot be built:\n${output}`);
}
