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
  const sources = globSync(['src/**/*', 'public/**/*', 'angular.json', 'package-lock.json']);
  const builtAt = changedAt(`${folder}/index.html`);
  if (sources.every((file) => changedAt(file) < builtAt)) return;
  console.log(`Building the application (${brand})`);
  const { passed } = await run('build', `ng build --configuration ${configuration}`, {
    show: true,
  });
  if (!passed) process.exit(1);
}
