import { rmSync } from 'node:fs';
import { parseArgs } from 'node:util';
import { brands, parseBrand } from './brands.ts';
import { buildForPhones } from './build-app.ts';
import { listMissingTranslations } from './dictionaries.ts';
import { run } from './run.ts';

/** Builds the application for phones and copies it into `android/` and `ios/`. */
const { values } = parseArgs({ options: { brand: { type: 'string', default: 'Debrom' } } });
const brand = parseBrand(values.brand);
const { CLOUD: cloud = '' } = process.env;
if (!URL.canParse(cloud)) {
  console.error('The address of the cloud is missing: CLOUD=https://... npm run phone');
  process.exit(1);
}
const missing = listMissingTranslations();
if (missing.length) {
  console.error(`Packages for phones need all translations.\n${missing.join('\n')}`);
  process.exit(1);
}

// `cap copy` takes the only build it finds. Deletes this brand's, too: it would not be built anew when
// only its settings have changed.
rmSync('dist/phone', { recursive: true, force: true });
await buildForPhones(brand, { cloud, folder: `dist/phone/${brands[brand].appName}` });
const { passed } = await run('native projects', 'cap sync', { show: true });
process.exitCode = passed ? 0 : 1;
