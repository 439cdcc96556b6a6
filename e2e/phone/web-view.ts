import { existsSync, readFileSync } from 'node:fs';
import { extname } from 'node:path';
import type { Page, Route, WebSocketRoute } from '@playwright/test';
import { getMimeType } from 'hono/utils/mime';
import { pluginsOf } from './plugins.ts';
import type { PhoneKind } from './plugins.ts';

/** The cloud's address in the build; requests are forwarded to the test's platform. */
export const cloudUrl = 'https://cloud.debrom.example/';
export const appOrigin = 'https://localhost';

/** The origins that phones send to the cloud. Chromium cannot open pages at the iPhone's. */
const origins = { android: appOrigin, ios: 'capacitor://localhost' };

export const userAgents = {
  android:
    'Mozilla/5.0 (Linux; Android 15; Pixel 9 Build/AP4A; wv) AppleWebKit/537.36 (KHTML, like Gecko) Version/4.0 Chrome/150.0.0.0 Mobile Safari/537.36',
  ios: 'Mozilla/5.0 (iPhone; CPU iPhone OS 18_5 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Mobile/15E148',
};

interface Bridge {
  androidBridge: { onmessage: (message: { data: string }) => void };
  Capacitor: {
    fromNative: (answer: object) => void;
    triggerEvent: (event: string, target: string) => void;
  };
}

/** How page and phone exchange messages; the page calls `toPhone`. */
const bridges = {
  android: {
    script: 'window.androidBridge = { postMessage: (text) => void window.toPhone(text) };',
    receive: (answer: object) =>
      (window as unknown as Bridge).androidBridge.onmessage({ data: JSON.stringify(answer) }),
  },
  ios: {
    script: `window.webkit = { messageHandlers: { bridge: {
      postMessage: (call) => void window.toPhone(JSON.stringify(call)) } } };`,
    receive: (answer: object) => (window as unknown as Bridge).Capacitor.fromNative(answer),
  },
};

/** Sends a native result to the page, which may have been closed meanwhile. */
export const sendToPage = (page: Page | undefined, kind: PhoneKind, answer: object) =>
  page?.evaluate(bridges[kind].receive, answer).catch(() => undefined);

export const pressBack = (page: Page) =>
  page.evaluate(() =>
    (window as unknown as Bridge).Capacitor.triggerEvent('backbutton', 'document'),
  );

/** What Capacitor injects into each page before any other script. */
function createBootScript(kind: PhoneKind) {
  const headers = pluginsOf(kind).map(({ name, methods }) => ({ name, methods }));
  const assets = 'node_modules/@capacitor/android/capacitor/src/main/assets';
  return `if (location.origin === '${appOrigin}') {
    window.Capacitor = { DEBUG: false, isLoggingEnabled: false, Plugins: {} };
    window.CapacitorNativeConfig = { cookiesEnabled: false, httpEnabled: false };
    window.WEBVIEW_SERVER_URL = '${appOrigin}';
    ${bridges[kind].script}
    ${readFileSync(`${assets}/native-bridge.js`, 'utf8')}
    Capacitor.PluginHeaders = ${JSON.stringify(headers)};
  }`;
}

interface WebViewOptions {
  kind: PhoneKind;
  /** The folder of the build. */
  pages: string;
  /** The local platform's URL. */
  url: string;
  toPhone: (call: string) => unknown;
}

/** Turns a page into a phone's web view. */
export async function makeWebView(page: Page, { kind, pages, url, toPhone }: WebViewOptions) {
  await page.exposeFunction('toPhone', toPhone);
  await page.addInitScript({ content: createBootScript(kind) });
  await page.route(`${appOrigin}/**`, (route) => serveFile(route, pages));
  await page.route(`${cloudUrl}**`, (route) => forwardToCloud(route, url, origins[kind]));
  await page.routeWebSocket(/\/mqtt$/, (socket) => forwardToBroker(socket, url));
}

/** Paths with an extension are files; all others open the application. */
function serveFile(route: Route, pages: string) {
  const { pathname } = new URL(route.request().url());
  const file = pages + (extname(pathname) ? decodeURIComponent(pathname) : '/index.html');
  if (!existsSync(file)) return route.fulfill({ status: 404 });
  const contentType = getMimeType(file) ?? 'application/octet-stream';
  return route.fulfill({ contentType, body: readFileSync(file) });
}

/** Forwards the phone's origin, which the cloud has to allow. */
async function forwardToCloud(route: Route, platform: string, origin: string) {
  const url = route.request().url().replace(cloudUrl, `${platform}/cloud/`);
  try {
    const response = await route.fetch({
      url,
      headers: { ...(await route.request().allHeaders()), origin },
    });
    const headers = response.headers();
    if (headers['access-control-allow-origin'] === origin)
      headers['access-control-allow-origin'] = appOrigin;
    await route.fulfill({ response, headers });
  } catch {
    // The cloud is unreachable or the page is closed.
    await route.abort().catch(() => undefined);
  }
}

function forwardToBroker(page: WebSocketRoute, platform: string) {
  const broker = new WebSocket(`${platform.replace('http', 'ws')}/mqtt`, 'mqtt');
  broker.binaryType = 'arraybuffer';
  const isOpen = new Promise((opened) => (broker.onopen = opened));
  page.onMessage(
    (message) => void isOpen.then(() => broker.send(message as Uint8Array<ArrayBuffer>)),
  );
  page.onClose(() => broker.close());
  broker.onmessage = ({ data }) => page.send(Buffer.from(data as ArrayBuffer));
  broker.onclose = () => void page.close();
}
