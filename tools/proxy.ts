import type { Socket } from 'node:net';

interface Proxy {
  on(event: 'error', handler: (error: Error, request: { socket: Socket }) => void): void;
}

const platformProxy = {
  target: process.env.PLATFORM,
  ws: true,
  /** A cloud that is away drops the connection; a proxy would answer in its place. */
  configure: (proxy: Proxy) => proxy.on('error', (_error, { socket }) => socket.destroy()),
};

/** What the development server leaves to the local platform. */
export default { '^/(cloud|sim|mqtt)(/|$|\\?)': platformProxy };
