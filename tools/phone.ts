import { rmSync } from 'node:fs';
import { parseArgs } from 'node:util';
import { parseBrand, brands, buildForPhones } from './build.ts';
import { run } from './run.ts';

/** Builds the application for phones and puts it into their projects, `android/` and `ios/`. */
const { values } = parseArgs({ options: { brand: { type: 'string', default: 'Debrom' } } });
const brand = parseBrand(values.brand);
const { CLOUD: cloud = '' } = process.env;
if (!URL.canParse(cloud)) {
  console.error('A phone has to be told where its cloud is: CLOUD=https://... npm run phone');
  process.exit(1);
}

const folder = `dist/phone/${brands[brand].appName}`;
// Its settings may have changed where no file has.
rmSync(folder, { recursive: true, force: true });
await buildForPhones(brand, { cloud, folder });
process.env.BRAND = brand;
const { passed } = await run('native projects', 'cap sync', { show: true });
process.exitCode = passed ? 0 : 1;
