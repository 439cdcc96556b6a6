import { test as base, expect } from '@playwright/test';
import type { Locator, Page, Route } from '@playwright/test';
import { startPlatform } from '../simulator/main.ts';
import type { World } from '../simulator/world.ts';
import { brands } from '../tools/brands.ts';
import type { Brand } from '../tools/brands.ts';

export { expect };

/** One entry of what the application sent: to the cloud, the broker, a device or the phone. */
export interface SentEntry {
  n: number;
  at: number;
  to: 'cloud' | 'broker' | 'device' | 'phone';
  [detail: string]: unknown;
}

/** The test's own local platform, and the calls that control it. */
export class Platform {
  private readonly expectedLogs: RegExp[] = [];
  private readonly logs: { line: string; isUncaughtError: boolean }[] = [];
  readonly url: string;

  constructor(url: string) {
    this.url = url;
  }

  async get<Answer>(path: string): Promise<Answer> {
    return (await fetch(`${this.url}/sim/${path}`)).json() as Promise<Answer>;
  }

  async post(path: string, body: object = {}) {
    const answer = await fetch(`${this.url}/sim/${path}`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(body),
    });
    expect(answer.ok, `${path} ${JSON.stringify(body)}: ${answer.status}`).toBe(true);
  }

  world = () => this.get<World>('world');

  /** The actual state of the appliance that reacts to this codeset. */
  async applianceState(codeset: string) {
    const { ir_units } = await this.world();
    return ir_units.find((one) => one.codeset === codeset)!.state;
  }

  /**
   * What was sent to one target, in order; `matching` is tested against path, topic, URL or event.
   */
  async sent(to: SentEntry['to'], matching: RegExp | string = ''): Promise<SentEntry[]> {
    const log = await this.get<SentEntry[]>('log?since=0');
    return log.filter((entry) => {
      const subject = entry.path ?? entry.topic ?? entry.url ?? entry.did;
      return entry.to === to && new RegExp(matching).test(String(subject));
    });
  }

  /** Sends a request to the cloud as another phone of this user would. */
  async ask(name: string, path: string, body?: object, method = 'POST'): Promise<unknown> {
    const send = async (to: string, content?: object, token?: string, verb = 'POST') => {
      const answer = await fetch(`${this.url}/cloud/${to}`, {
        method: verb,
        headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` },
        body: JSON.stringify(content),
      });
      expect(answer.ok, `${to}: ${answer.status}`).toBe(true);
      return (await answer.json()) as { token: string };
    };
    const login = { email: `${name}@debrom.example`, password: 'sunflower' };
    const { token } = await send('user/authenticate', login);
    return send(`api/v1/${path}`, body, token, method);
  }

  device = async (id: string) => (await this.world()).devices.find(({ wd_id }) => wd_id === id)!;

  /** Allows console lines that this test causes on purpose. Uncaught errors always fail it. */
  expectLog(line: RegExp) {
    this.expectedLogs.push(line);
  }

  /** Records the errors and warnings in a page's console; unexpected ones fail the test. */
  watch(page: Page) {
    page.on('pageerror', (error) => this.logs.push({ line: String(error), isUncaughtError: true }));
    page.on('console', (message) => {
      if (!['error', 'warning'].includes(message.type())) return;
      this.logs.push({
        line: `${message.text()} (${message.location().url})`,
        // The prefix of the application's `ErrorHandler`.
        isUncaughtError: message.text().startsWith('FROM ERROR HANDLER'),
      });
    });
  }

  unexpectedLogs = () =>
    this.logs
      .filter(
        ({ line, isUncaughtError }) =>
          isUncaughtError || !this.expectedLogs.some((expected) => expected.test(line)),
      )
      .map(({ line }) => line);

  /** Signs in as one of the seeded users and waits for the first screen. */
  async signIn(page: Page, name?: string) {
    await page.goto(`${this.url}/login`);
    await this.submitSignIn(page, name);
  }

  /** The same when the sign-in screen is already open. */
  async submitSignIn(page: Page, name = 'asha') {
    await page.getByRole('textbox', { name: 'Email/Phone' }).fill(`${name}@debrom.example`);
    await page.getByRole('textbox', { name: 'Password' }).fill('sunflower');
    await page.getByRole('button', { name: 'Login' }).click();
    await page.waitForURL(/\/(app|setup)/);
  }
}

export interface Fixtures {
  /** The brand whose build is tested. */
  brand: Brand;
  platform: Platform;
}

export const test = base.extend<Fixtures>({
  brand: ['Debrom', { option: true }],
  platform: async ({ brand, page }, use) => {
    const { url, close } = await startPlatform({
      port: 0,
      app: process.env.APP ?? brands[brand].folder,
      quiet: true,
    });
    const platform = new Platform(url);
    platform.watch(page);
    // Tests need no internet: thumbnails are answered here.
    await page.route(/img\.youtube\.com/, (route) =>
      route.fulfill({
        contentType: 'image/svg+xml',
        body: '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 16 9"/>',
      }),
    );
    await use(platform);
    // Read first: the page is still open and logs errors when the platform closes.
    const unexpectedLogs = platform.unexpectedLogs();
    await close();
    expect(unexpectedLogs, 'unexpected errors and warnings in the console').toEqual([]);
  },
});

/** The top page; Ionic keeps the pages below it in the DOM. */
export const shown = (page: Page): Locator =>
  page.locator('.ion-page:not(.ion-page-hidden):not(:has(.ion-page))').last();

/** Its click also waits for the tab to be selected: until then `shown` is the page before. */
export function tabButton(page: Page, name: string): Locator {
  const found = page.locator('ion-tab-bar').getByRole('tab', { name });
  const tap = found.click.bind(found);
  found.click = async (options) => {
    await tap(options);
    await page.locator('.tab-selected', { hasText: name }).waitFor({ state: 'attached' });
  };
  return found;
}
export const title = (page: Page) => shown(page).locator('ion-title');
export const button = (page: Page, name: string) =>
  shown(page).getByRole('button', { name, exact: true });
/** The tile of a room, a device or one of its outputs. */
export const tile = (page: Page, name: string) =>
  shown(page).getByRole('group', { name, exact: true });
/** The button in its tile that switches an output. */
export const switchButton = (page: Page, name: string) =>
  tile(page, name).getByRole('button', { name, exact: true });
/** The newest dialog; the one before may still be closing. */
export const dialog = (page: Page, text: string | RegExp = '') =>
  page.getByRole('alertdialog').filter({ hasText: text }).last();
export const toast = (page: Page, text: string) =>
  page.locator('ion-toast', { hasText: text }).last();

/** The newest modal; Ionic keeps the ones below it in the DOM. */
export const modal = (page: Page) => page.locator('ion-modal').last();
export const modalTitle = (page: Page) => modal(page).locator('ion-title');
export const tapInModal = (page: Page, name: string) =>
  modal(page).getByRole('button', { name, exact: true }).click();
export const segment = (page: Page, name: string) =>
  shown(page).locator('ion-segment-button', { hasText: name });

/** Taps a button of the newest dialog, or of the one with this text, and waits until it has closed. */
export async function answerDialog(page: Page, name: string, text: string | RegExp = '') {
  const button = dialog(page, text).getByRole('button', { name, exact: true });
  // By its id, since the next dialog may open before this one has closed.
  const id = await button.evaluate((element) => element.closest('ion-alert')!.id);
  await button.click();
  await expect(page.locator(`#${id}`)).toHaveCount(0);
  if (text) await expect(dialog(page, text)).toHaveCount(0);
}

/**
 * The cloud handles the next matching request at once, but its answer waits for the returned call.
 */
export async function holdAnswer(page: Page, path: RegExp) {
  const { promise, resolve } = Promise.withResolvers<void>();
  const hold = async (route: Route) => {
    const response = await route.fetch();
    await promise;
    await route.fulfill({ response });
  };
  await page.route(path, hold, { times: 1 });
  const asked = page.waitForRequest(path);
  // If the request is never sent, the test fails elsewhere.
  asked.catch(() => undefined);
  return async () => {
    resolve();
    await (await (await asked).response())?.finished();
  };
}

/**
 * Restores the cloud and reconnects with this button. The application also reconnects by itself, so
 * its requests are held until the tap.
 */
export async function findCloud(page: Page, platform: Platform, name: string) {
  const { promise, resolve } = Promise.withResolvers<void>();
  await page.route(/\/cloud\//, async (route) => {
    await promise;
    await route.continue();
  });
  // By then the cloud has refused the requests that were already on their way.
  await page.evaluate((url) => fetch(url), `${platform.url}/sim/log?since=1e9`);
  await platform.post('power', { cloud: true, broker: true });
  await button(page, name).click();
  // While connecting, the button shows dots instead of its label.
  await expect(shown(page).getByRole('img', { name, exact: true })).toBeVisible();
  resolve();
}

/** Dismisses the newest loading overlay, which only works after a short delay. */
export async function dismissLoader(page: Page) {
  const overlay = page.locator('ion-loading').last();
  await expect(overlay).toHaveJSProperty('backdropDismiss', true);
  await overlay.click({ position: { x: 5, y: 5 } });
}

/** Selects an option of an `ion-select`. */
export async function choose(page: Page, label: string, option: string) {
  const named = page.getByRole('button', { name: new RegExp(`^${label}(,|$)`) });
  await shown(page).locator('ion-select', { has: named }).click();
  const overlay = page.locator('ion-alert, ion-action-sheet, ion-popover, ion-modal').last();
  await overlay.getByText(option, { exact: true }).click();
  const ok = overlay.getByRole('button', { name: 'OK', exact: true });
  if (await ok.isVisible()) await ok.click();
}

/** Selects a time in an open time picker. */
export async function setClock(page: Page, hour: string, period: 'AM' | 'PM') {
  const clock = page.locator('ion-datetime');
  // Its labels are translated, not those of Ionic.
  await expect(clock.getByRole('slider', { name: 'minute', exact: true })).toBeVisible();
  for (const text of [hour, period]) {
    await clock
      .locator('ion-picker-column-option', { hasText: new RegExp(`^${text}$`) })
      .first()
      .click();
  }
  await clock.getByRole('button', { name: 'Okay' }).click();
  await expect(clock).toHaveCount(0);
}
