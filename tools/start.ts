import { spawn } from 'node:child_process';
import { parseArgs } from 'node:util';
import { startPlatform } from '../simulator/main.ts';
import { brands, build } from './build.ts';
import type { Brand } from './build.ts';

const { values } = parseArgs({
  options: { brand: { type: 'string', default: 'Debrom' }, watch: { type: 'boolean' } },
});
if (!(values.brand in brands)) {
  console.error(`There is no brand ${values.brand}: ${Object.keys(brands).join(', ')}`);
  process.exit(1);
}
const brand = values.brand as Brand;
const { folder, configuration } = brands[brand];
const port = Number(process.env.PORT ?? 8100);

if (!values.watch) await build(brand);
try {
  const { url } = await startPlatform({ port, app: folder });
  console.log(`\n  The application          ${url}\n  with its surroundings    ${url}/sim\n`);
} catch (error) {
  const taken = (error as NodeJS.ErrnoException).code === 'EADDRINUSE';
  console.error(taken ? `Port ${port} is taken. Choose another one: PORT=8200 npm start` : error);
  process.exit(1);
}
if (values.watch) {
  const development = configuration.replace('production', 'development');
  const watcher = spawn('ng', ['build', '--watch', '--configuration', development], {
    stdio: 'inherit',
    shell: true,
  });
  watcher.on('exit', (code) => process.exit(code ?? 1));
}
