import { createReadStream } from 'node:fs';
import { readFile, stat } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { isIPv4 } from 'node:net';
import type { AddressInfo } from 'node:net';
import { extname, join, normalize, resolve } from 'node:path';
import { gzipSync } from 'node:zlib';
import { getRequestListener } from '@hono/node-server';
import { Hono } from 'hono';
import { getMimeType } from 'hono/utils/mime';
import { WebSocketServer } from 'ws';
import { startBroker } from './broker.ts';
import { createCloud } from './cloud.ts';
import { startPumps } from './devices/pump.ts';
import { startWeather } from './devices/sensors.ts';
import { findReachableAddress, startLan } from './lan.ts';
import { Phones, createPhoneCookie } from './phones.ts';
import { Platform } from './platform.ts';
import { createControlApi } from './control-api.ts';

/** Sends a file of the built application; its pages have paths without a file ending. */
async function sendFile(
  folder: string,
  path: string,
  { headers }: IncomingMessage,
  response: ServerResponse,
) {
  const extension = extname(path);
  const file = join(folder, extension ? normalize(decodeURI(path)) : 'index.html');
  const fileStats = await stat(file).catch(() => undefined);
  if (!fileStats?.isFile()) {
    const message = extension ? 'There is no such file.' : 'The application is not built yet.';
    response.writeHead(404, { 'Content-Type': 'text/plain' }).end(message);
    return;
  }
  const type = getMimeType(file) ?? 'application/octet-stream';
  const responseHeaders = { 'Content-Type': type, 'Cache-Control': 'no-cache' };
  if (/text|javascript|json|svg|wasm/.test(type) && headers['accept-encoding']?.includes('gzip')) {
    const version = `${file} ${fileStats.mtimeMs}`;
    const content = gzipCache.get(version) ?? gzipSync(await readFile(file));
    gzipCache.set(version, content);
    response.writeHead(200, { ...responseHeaders, 'Content-Encoding': 'gzip' }).end(content);
    return;
  }
  response.writeHead(200, { ...responseHeaders, 'Content-Length': fileStats.size });
  createReadStream(file).pipe(response);
}

/** As every server on the internet sends them; packing takes long, so that it is done once. */
const gzipCache = new Map<string, Buffer>();

/** For pages from another machine, see panel/crypto.js. */
async function sendPageWithCryptoPolyfill(folder: string, response: ServerResponse) {
  const page = await readFile(join(folder, 'index.html'), 'utf8');
  const script = '<script type="module" src="/sim/crypto.js"></script></head>';
  response.writeHead(200, { 'Content-Type': 'text/html', 'Cache-Control': 'no-cache' });
  response.end(page.replace('</head>', script));
}

/** Who may reach the platform: only this machine, unless HOST names an address. Some shells keep a name in it. */
export const readHostFromEnv = () =>
  isIPv4(process.env.HOST ?? '') ? process.env.HOST! : '127.0.0.1';

interface PlatformOptions {
  /** 0 takes any free one. */
  port: number;
  /** The address to listen on; only this machine reaches it unless another one is given. */
  host?: string;
  /** The folder of the built application. */
  app?: string;
  quiet?: boolean;
}

/** Starts everything that is outside the application, and serves the application itself, on one port. */
export async function startPlatform({
  port,
  host = '127.0.0.1',
  app = 'dist/Debrom',
  quiet = false,
}: PlatformOptions) {
  const platform = new Platform();
  const broker = await startBroker(platform);
  const lan = await startLan(platform, host);
  const phones = new Phones(platform);
  startWeather(platform);
  startPumps(platform);
  const appFolder = resolve(app);

  const routes = new Hono()
    .route(
      '/cloud',
      createCloud(platform, (line) => !quiet && console.warn(line)),
    )
    .route('/sim', createControlApi(platform, phones, broker.dropAll));
  const handleRequest = getRequestListener((request, env) => routes.fetch(request, env));

  const server = createServer((request, response) => {
    const [path = '/'] = (request.url ?? '/').split('?');
    // Browsers silently repeat a request whose reused connection breaks, which would do its work twice.
    response.shouldKeepAlive = false;
    const isUnreachable = !platform.power.cloud || phones.isOffline(request);
    if (path.startsWith('/cloud/') && isUnreachable) request.socket.destroy();
    else if (/^\/(cloud|sim)(\/|$)/.test(path)) void handleRequest(request, response);
    else {
      const isForOtherMachine = host !== '127.0.0.1' && !extname(path);
      const sent = isForOtherMachine
        ? sendPageWithCryptoPolyfill(appFolder, response)
        : sendFile(appFolder, path, request, response);
      sent.catch(() => response.writeHead(400).end());
    }
  });

  const webSocketServer = new WebSocketServer({ noServer: true, handleProtocols: () => 'mqtt' });
  const readPhoneName = (searchParams: URLSearchParams) => searchParams.get('phone') ?? 'phone';
  webSocketServer.on('headers', (headers, { url = '/' }) => {
    const { pathname, searchParams } = new URL(url, 'http://platform');
    if (pathname === '/sim/phone')
      headers.push(`Set-Cookie: ${createPhoneCookie(readPhoneName(searchParams))}`);
  });
  server.on('upgrade', (request, socket, head) => {
    const { pathname, searchParams } = new URL(request.url ?? '/', 'http://platform');
    const isBrokerConnection =
      pathname === '/mqtt' && platform.power.broker && !phones.isOffline(request);
    if (!isBrokerConnection && pathname !== '/sim/phone') return void socket.destroy();
    webSocketServer.handleUpgrade(request, socket, head, (connection) => {
      if (isBrokerConnection) {
        phones.trackBrokerSocket(connection, request);
        broker.accept(connection, request);
      } else phones.connect(connection, readPhoneName(searchParams));
    });
  });

  async function close() {
    platform.clock.stop();
    for (const socket of webSocketServer.clients) socket.terminate();
    lan.close();
    await broker.close();
    server.closeAllConnections();
    await new Promise((closed) => server.close(closed));
  }

  try {
    await new Promise<void>((listening, failed) => {
      server.once('error', failed);
      server.listen(port, host, listening);
    });
  } catch (error) {
    await close();
    throw error;
  }
  return {
    url: `http://${findReachableAddress(host)}:${(server.address() as AddressInfo).port}`,
    close,
  };
}

if (import.meta.main) {
  const port = Number(process.env.PORT ?? 8100);
  try {
    const { url } = await startPlatform({ port, host: readHostFromEnv() });
    console.log(`The application: ${url}   The phone and its surroundings: ${url}/sim`);
  } catch (error) {
    const isPortTaken = (error as NodeJS.ErrnoException).code === 'EADDRINUSE';
    console.error(isPortTaken ? `Port ${port} is taken. Choose another one with PORT=...` : error);
    process.exit(1);
  }
}
