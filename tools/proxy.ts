import type { Socket } from 'node:net';

interface Proxy {
  on(event: 'error', handler: (error: Error, request: { socket: Socket }) => void): void;
}

const platformProxy = {
  target: process.env.PLATFORM,
  ws: true,
  /**
   * When the simulated cloud is off, the connection must drop; the proxy would answer with an error
   * page.
   */
  configure: (proxy: Proxy) => proxy.on('error', (_error, { socket }) => socket.destroy()),
};

/** Paths that the development server forwards to the simulator. */
export default { '^/(cloud|sim|mqtt)(/|$|\\?)': platformProxy };
