import type { BrowserContext, Page } from '@playwright/test';
import { answerDialog, button, expect, shown, tabButton, tapInModal, tile, title } from '../app.ts';
import type { Platform } from '../app.ts';
import { goToLock } from '../locks.ts';

/** What happens on one day (1 to 14) of the two weeks. */
export interface Scenario {
  day: number;
  title: string;
  run: (home: Household) => Promise<void>;
}

const HOUR = 3_600_000;
/** Days start tomorrow at 9:00, so that midnight passes only when a scenario needs it. */
const morningOf = (day: number) => new Date().setHours(9 + 24 * day, 0, 0, 0);

/** A row of a list on the visible page. */
export const row = (page: Page, text: string | RegExp) =>
  shown(page).locator('ui-row', { hasText: text });

/** Asha and Ravi share a home, each with a phone that stays signed in. */
export class Household {
  private readonly mornings = Array.from({ length: 15 }, (_, day) => morningOf(day));
  private clockOffsetMs = 0;
  readonly platform: Platform;
  readonly asha: Page;
  readonly ravi: Page;

  private constructor(platform: Platform, asha: Page, ravi: Page) {
    this.platform = platform;
    this.asha = asha;
    this.ravi = ravi;
  }

  static async create(platform: Platform, phones: BrowserContext[]) {
    await platform.ask('ravi', 'users/me', { default_home: 'lake-house' }, 'PUT');
    const [asha, ravi] = await Promise.all(phones.map((phone) => phone.newPage()));
    const home = new Household(platform, asha!, ravi!);
    await home.sendPhoneEvent(home.asha, { platform: 'android' });
    await home.sendPhoneEvent(home.ravi, { platform: 'ios' });
    // The platform's clock advances first, so devices may refuse a request in between.
    platform.expectLog(/status of 401.*\/api\/switch/);
    home.clockOffsetMs = home.mornings[1]! - Date.now();
    await platform.post('clock', { advanceMs: home.clockOffsetMs });
    // Devices without a known address are called by their local name, which only a LAN resolves.
    platform.expectLog(/ERR_NAME_NOT_RESOLVED/);
    // The phones sleep whenever the clocks advance.
    platform.expectLog(/Ping timeout/);
    await home.both(async (page, name) => {
      platform.watch(page);
      // A missing element must fail soon enough for the other scenarios.
      page.setDefaultTimeout(10_000);
      await page.clock.install({ time: home.mornings[1]! });
      await page.goto(`${platform.url}/login?phone=${name}`);
      await platform.submitSignIn(page, name);
      await expect(button(page, 'Add Switch Shortcuts')).toBeVisible();
    });
    return home;
  }

  both = (action: (page: Page, name: string) => Promise<unknown>) =>
    Promise.all([action(this.asha, 'asha'), action(this.ravi, 'ravi')]);

  /** Advances the clocks of the platform and both phones. */
  async advanceHours(hours: number) {
    const ms = Math.round(hours * HOUR);
    this.clockOffsetMs += ms;
    await this.platform.post('clock', { advanceMs: ms });
    await this.both((page) => page.clock.fastForward(ms));
  }

  /** Advances to the morning of that day. */
  async advanceToDay(day: number) {
    for (const morning of this.mornings.slice(1, day + 1)) {
      const ms = morning - Date.now() - this.clockOffsetMs;
      if (ms > 0) await this.advanceHours(ms / HOUR);
    }
  }

  /** Advances to this time of the day. */
  async advanceToTime(hour: number, minute = 0) {
    const now = Date.now() + this.clockOffsetMs;
    await this.advanceHours((new Date(now).setHours(hour, minute, 0, 0) - now) / HOUR);
  }

  /** Sends an event to one of the phones: a tag, a notification, the back button ... */
  sendPhoneEvent = (page: Page, facts: object) =>
    this.platform.post('phone', { phone: page === this.asha ? 'asha' : 'ravi', ...facts });

  /** The phone wakes up. */
  wake = (page: Page) => this.sendPhoneEvent(page, { resume: true });

  /** Opens a tab at its first page. */
  async openTab(page: Page, name: string) {
    await tabButton(page, name).click();
    const isFirst = () => /\/app\/\w+$/.test(new URL(page.url()).pathname);
    if (!isFirst()) await tabButton(page, name).click();
    await expect.poll(isFirst).toBe(true);
  }

  /** Opens a room by its tile. */
  async openRoom(page: Page, room: string) {
    await this.openTab(page, 'Devices');
    await tile(page, room)
      .getByRole('button', { name: `${room},` })
      .click();
    await expect(title(page)).toHaveText(room);
  }

  /** Opens a lock's screen, and the menus with these names. */
  async openLock(page: Page, name: string, ...to: string[]) {
    await this.openTab(page, 'Devices');
    await goToLock(page, name);
    for (const key of to) await tapInModal(page, key);
  }

  /** Opens one of the lists in the settings. */
  async openSettingsList(page: Page, list: string) {
    await this.openTab(page, 'Settings');
    await shown(page).getByRole('button', { name: list, exact: true }).click();
    await expect(title(page)).toHaveText(list);
  }

  /** Opens the guide of a set-top box in these languages. */
  async openGuide(page: Page, box = 'Set Top Box', languages = 'English') {
    await page.evaluate((chosen) => localStorage.setItem('wubo_epg_langs', chosen), languages);
    await this.openTab(page, 'Remotes');
    await tile(page, box).getByRole('button').click();
    await expect(shown(page).locator('ion-segment-button', { hasText: 'LATER' })).toBeVisible();
  }

  /** Changes to another home on the dashboard. */
  async changeHome(page: Page, to: string) {
    await this.openTab(page, 'Home');
    await shown(page).getByRole('button', { name: 'Choose Home' }).click();
    await page.getByRole('alertdialog').getByRole('radio', { name: to }).click();
    await answerDialog(page, 'Enter Home', 'Select a Home to Enter');
    await expect(shown(page).getByRole('button', { name: to })).toBeVisible();
  }

  /** A device's actual record, by its name. */
  async findDevice(name: string) {
    const { devices } = await this.platform.world();
    return devices.find(({ device_name }) => device_name === name)!;
  }

  /** Sets a device's connections or faults, by its name. */
  async setDeviceState(name: string, state: object) {
    const { wd_id } = await this.findDevice(name);
    await this.platform.post('power', { devices: { [wd_id]: state } });
  }

  /** Closes all dialogs above the tabs; some go back a step first. */
  async closeModals(page: Page) {
    const modals = page.locator('ion-modal');
    const isOpen = async () => (await modals.count()) > 0;
    await expect(async () => {
      const closeButton = modals.last().getByRole('button', { name: 'Close', exact: true });
      if (await isOpen()) await closeButton.click({ timeout: 1000 });
      await expect(modals).toHaveCount(0, { timeout: 400 });
    }).toPass({ timeout: 10_000 });
  }

  /** Restarts both phones after a failure, so that the next scenario can run. */
  async restart() {
    await this.platform.post('power', { cloud: true, broker: true });
    await this.both(async (page) => {
      await this.sendPhoneEvent(page, { wifi: { ssid: 'Lake House' }, bluetooth: true });
      await page.unrouteAll({ behavior: 'ignoreErrors' });
      await page.goto(this.platform.url);
    });
  }
}
