/*
 * Runs one brand of the application together with the simulator, in one of two ways. With
 * `--watch`, the Angular development server listens on `port` and forwards to a simulator on
 * another port. Otherwise the application is built first, and the simulator itself serves the
 * build folder on `port`.
 */
import { spawn } from 'node:child_process';
import { parseArgs } from 'node:util';
import { readHostFromEnv, startPlatform } from '../simulator/main.ts';
import { brands, parseBrand } from './brands.ts';
import { buildApp } from './build-app.ts';

const { values } = parseArgs({
  options: { brand: { type: 'string', default: 'Debrom' }, watch: { type: 'boolean' } },
});
const brand = parseBrand(values.brand);
const port = Number(process.env.PORT ?? 8100);

const printAddresses = (url: string) =>
  console.log(`\n  The application          ${url}\n  with its surroundings    ${url}/sim\n`);

/** Starts the development server, which forwards the simulator's paths to it. */
async function startDevServer() {
  // The address is known only once the simulator runs, so it must start before the server that
  // gets it as PLATFORM.
  const { url } = await startPlatform({ port: 0 });
  printAddresses(`http://127.0.0.1:${port}`);
  const ng = 'node_modules/@angular/cli/bin/ng.js';
  const server = spawn(process.execPath, [ng, 'serve', '--configuration', brand], {
    stdio: 'inherit',
    env: { ...process.env, PORT: String(port), PLATFORM: url },
  });
  // Handling a signal keeps Node from ending at once: this process passes it on and leaves when
  // the server has exited.
  for (const end of ['SIGINT', 'SIGTERM'] as const) process.on(end, () => server.kill(end));
  server.on('exit', (code) => process.exit(code ?? 0));
}

async function buildAndStart() {
  await buildApp(brand);
  try {
    printAddresses(
      (await startPlatform({ port, host: readHostFromEnv(), app: brands[brand].folder })).url,
    );
  } catch (error) {
    const isPortTaken = (error as NodeJS.ErrnoException).code === 'EADDRINUSE';
    console.error(
      isPortTaken ? `Port ${port} is taken. Choose another one: PORT=8200 npm start` : error,
    );
    process.exit(1);
  }
}

await (values.watch ? startDevServer() : buildAndStart());
