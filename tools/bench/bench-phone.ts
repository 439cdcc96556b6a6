import { devices } from '@playwright/test';
import type { Browser, BrowserContext, CDPSession, Locator, Page } from '@playwright/test';
import { Platform, shown } from '../../e2e/app.ts';
import { startPlatform } from '../../simulator/main.ts';
import { brands } from '../brands.ts';
import { installWatcher } from './watcher.ts';

const cpuSlowdown = 4;

/** A throttled browser with a simulator of its own. */
export class BenchPhone {
  readonly platform: Platform;
  readonly context: BrowserContext;
  private readonly closePlatform: () => Promise<void>;
  /** For `Network.emulateNetworkConditions`; unset means no throttling. */
  network?: { latency: number; downloadThroughput: number; uploadThroughput: number };
  page!: Page;
  devtools!: CDPSession;

  private constructor(url: string, context: BrowserContext, closePlatform: () => Promise<void>) {
    this.platform = new Platform(url);
    this.context = context;
    this.closePlatform = closePlatform;
  }

  static async start(browser: Browser): Promise<BenchPhone> {
    const app = process.env.APP ?? brands.Debrom.folder;
    const { url, close } = await startPlatform({ port: 0, app, quiet: true });
    const screen = { ...devices['Pixel 7'], viewport: { width: 390, height: 844 } };
    const phone = new BenchPhone(url, await browser.newContext(screen), close);
    await phone.open('/login');
    return phone;
  }

  /**
   * Opens the application in a new page with the stored session; `awaited` is the selector whose
   * paint ends the measurement.
   */
  async open(path: string, awaited = '') {
    const previousPage = this.page as Page | undefined;
    this.page = await this.context.newPage();
    await previousPage?.close();
    this.page.setDefaultTimeout(20_000);
    this.devtools = await this.context.newCDPSession(this.page);
    await this.devtools.send('Emulation.setCPUThrottlingRate', { rate: cpuSlowdown });
    if (this.network)
      await this.devtools.send('Network.emulateNetworkConditions', {
        offline: false,
        ...this.network,
      });
    await this.page.addInitScript(installWatcher, awaited);
    await this.page.goto(this.platform.url + path, { waitUntil: 'commit' });
  }

  async close() {
    await this.context.close();
    await this.closePlatform();
  }

  /** Signs in as Asha and opens the room, if one is named. */
  async signIn(room?: string) {
    await this.platform.signIn(this.page);
    await this.openTab('Devices');
    await this.tile('Living Room').waitFor();
    if (!room) return;
    await this.roomButton(room).tap();
    await shown(this.page).locator('ui-live-switch-tile').first().waitFor();
    await this.wait();
  }

  openTab = (name: string) => this.page.getByRole('tab', { name }).tap();
  roomButton = (room: string) => this.tile(room).getByRole('button', { name: `${room},` });
  back = () => shown(this.page).locator('ion-back-button').tap();

  tile = (name: string): Locator => shown(this.page).getByRole('group', { name, exact: true });

  /** Lets running work finish before the next measurement. */
  wait = (ms = 1500) => this.page.waitForTimeout(ms);

  /** Taps by coordinates, because Playwright's other taps run code in the page. */
  async prepareTap(target: Locator) {
    const { x, y, width, height } = (await target.boundingBox())!;
    return () => this.page.touchscreen.tap(x + width / 2, y + height / 2);
  }

  /**
   * Runs `act` and waits until `selector` is painted. Returns the time of the paint and of the
   * events before it.
   */
  async measurePaint(selector: string, act: () => Promise<unknown>) {
    const paintHandle = await this.page.evaluateHandle((awaitedSelector) => {
      if (watcher.isVisible(awaitedSelector))
        throw new Error(`${awaitedSelector} was there before`);
      watcher.reset();
      return { from: performance.now(), at: watcher.whenPainted(awaitedSelector) };
    }, selector);
    await act();
    return paintHandle.evaluate(async ({ from, at }) => {
      const end = await at;
      return { from, at: end, touched: watcher.touchedAt, heard: watcher.firstMessageAt };
    });
  }
}
