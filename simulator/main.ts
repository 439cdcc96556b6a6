/*
 * Joins the parts of the simulator around one shared Platform. HTTP requests pass through a router
 * to the cloud, the control API or the pages, while WebSocket upgrades lead to the broker or to a
 * phone. The power switches and the phone's network state are checked for each cloud request and
 * each new broker connection, so a simulated outage applies from the next one on. Tests can start
 * and close it as a function; run directly, it takes its address and port from the environment.
 */
import { createServer } from 'node:http';
import { isIPv4 } from 'node:net';
import type { AddressInfo } from 'node:net';
import { resolve } from 'node:path';
import { getRequestListener } from '@hono/node-server';
import { Hono } from 'hono';
import { WebSocketServer } from 'ws';
import { startBroker } from './broker.ts';
import { createCloud } from './cloud.ts';
import { startPumps } from './devices/pump.ts';
import { startWeather } from './devices/sensors.ts';
import { findReachableAddress, startLan } from './lan.ts';
import { createPages } from './pages.ts';
import { Phones, createPhoneCookie } from './phones.ts';
import { Platform } from './platform.ts';
import { createControlApi } from './control-api.ts';

/**
 * The address from HOST; otherwise only this machine has access. Some shells keep the machine's
 * name in HOST, which is ignored.
 */
export const readHostFromEnv = () =>
  isIPv4(process.env.HOST ?? '') ? process.env.HOST! : '127.0.0.1';

interface PlatformOptions {
  /** 0 takes any free port. */
  port: number;
  /** 127.0.0.1 unless set, which only this machine reaches. */
  host?: string;
  /** The folder of the built application. */
  app?: string;
  /**
   * Suppresses the lines that the cloud would otherwise write to the console.
   */
  quiet?: boolean;
}

/** Starts the whole simulator and serves the built application, all on one port. */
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

  // The pages come last because they answer GET requests for any path and would otherwise take
  // those meant for the control API.
  const routes = new Hono()
    .route(
      '/cloud',
      createCloud(platform, (line) => !quiet && console.warn(line)),
    )
    .route('/sim', createControlApi(platform, phones, broker.dropAll))
    .route('/', createPages(resolve(app), host !== '127.0.0.1'));
  const handleRequest = getRequestListener((request, env) => routes.fetch(request, env));

  const server = createServer((request, response) => {
    const [path = '/'] = (request.url ?? '/').split('?');
    // Browsers silently repeat a request when a reused connection breaks, which would execute it
    // twice.
    response.shouldKeepAlive = false;
    const isUnreachable = !platform.power.cloud || phones.isOffline(request);
    // Cutting the connection makes the browser see a network failure, not a response with an error
    // status.
    if (path.startsWith('/cloud/') && isUnreachable) request.socket.destroy();
    else void handleRequest(request, response);
  });

  // The upgrade handler below decides who may connect. The protocol is negotiated only with
  // clients that offer one, so phone sockets without one are unaffected.
  const webSocketServer = new WebSocketServer({ noServer: true, handleProtocols: () => 'mqtt' });
  const readPhoneName = (searchParams: URLSearchParams) => searchParams.get('phone') ?? 'phone';
  // Runs just before the handshake response is written, the only moment at which this connection
  // can set a cookie.
  webSocketServer.on('headers', (headers, { url = '/' }) => {
    const { pathname, searchParams } = new URL(url, 'http://platform');
    if (pathname === '/sim/phone')
      headers.push(`Set-Cookie: ${createPhoneCookie(readPhoneName(searchParams))}`);
  });
  server.on('upgrade', (request, socket, head) => {
    const { pathname, searchParams } = new URL(request.url ?? '/', 'http://platform');
    // While the broker is off or the phone offline, /mqtt counts as no broker connection and is
    // cut like an unknown path.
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

  // Also works when the server never started listening: its close callback then receives an error,
  // which resolves the promise all the same. WebSockets are ended separately because
  // closeAllConnections does not cover upgraded connections.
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
    // The clock, broker and local network already run at this point and would outlive the failed
    // start.
    await close();
    throw error;
  }
  return {
    url: `http://${findReachableAddress(host)}:${(server.address() as AddressInfo).port}`,
    close,
  };
}

// Importing this module starts nothing.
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
