import type { BrowserContext, Page } from '@playwright/test';
import { expect } from '../app.ts';
import type { Platform } from '../app.ts';
import { usual } from './native.ts';
import type { Natives, Options, Refusal } from './native.ts';
import { pluginsOf } from './plugins.ts';
import type { PhoneKind } from './plugins.ts';
import { answerPage, home, makeWebView, pressBack } from './web-view.ts';

/** What the page's side of Capacitor says to the phone. */
interface Call {
  callbackId: string;
  pluginId: string;
  methodName: string;
  options?: Options;
}

/**
 * A phone with the application on it: its web view with Capacitor's own bridge, the plugins that are
 * installed, and answers in place of their native parts.
 */
export class Phone {
  readonly kind: PhoneKind;
  readonly platform: Platform;
  /** What its key store holds. */
  readonly secrets = new Map<string, unknown>();
  /** What this phone does otherwise than usual. */
  readonly natives: Natives = {};
  private readonly calls: { call: string; options: Options }[] = [];
  private readonly complaints = new Set<string>();
  private readonly context: BrowserContext;
  private readonly pages: string;
  private current: Page | undefined;
  private listeners: { event: string; callbackId: string }[] = [];
  private kept: { event: string; data: object }[] = [];

  /** `pages` is the folder of the build. */
  constructor(kind: PhoneKind, platform: Platform, context: BrowserContext, pages: string) {
    this.kind = kind;
    this.platform = platform;
    this.context = context;
    this.pages = pages;
  }

  /** The application's page: another one after each start. */
  get page(): Page {
    return this.current!;
  }

  /** Starts the application, anew if it runs; the phone keeps its files. */
  async open() {
    await this.close();
    this.current = await this.context.newPage();
    this.platform.watch(this.page);
    this.page.on('console', (line) => {
      if (line.text().includes('is not implemented on')) this.complaints.add(line.text());
    });
    await makeWebView(this.page, {
      kind: this.kind,
      pages: this.pages,
      url: this.platform.url,
      toPhone: (call) => this.hear(JSON.parse(call) as Call),
    });
    await this.page.goto(`${home}/`);
  }

  async close() {
    this.listeners = [];
    await this.current?.close();
    this.current = undefined;
  }

  /**
   * Tells those who listen to "Plugin.event", and answers whether there are any; what must not be missed
   * is `kept` for the first who does.
   */
  async tell(event: string, data: object = {}, { kept = false } = {}): Promise<boolean> {
    const heard = this.listeners.filter((one) => one.event === event);
    if (!heard.length && kept) this.kept.push({ event, data });
    for (const { callbackId } of heard)
      await this.say({ callbackId, success: true, save: true, data });
    return heard.length > 0;
  }

  /** Presses Android's own button. */
  async back() {
    if (await this.tell('App.backButton', { canGoBack: true })) await pressBack(this.page);
    else await this.page.goBack();
  }

  async setNetwork(connected: boolean) {
    await this.platform.post('power', { cloud: connected, broker: connected });
    const connectionType = connected ? 'wifi' : 'none';
    await this.tell('Network.networkStatusChange', { connected, connectionType });
  }

  /** With what "Plugin.method" was called, each time. */
  called = (call: string) => this.calls.filter((one) => one.call === call);

  /** Nothing was asked of this phone that it does not have. */
  expectSound() {
    const sources = new Map(pluginsOf(this.kind).map(({ name, source }) => [name, source]));
    for (const { call, options } of this.calls) {
      // What a plugin's own JavaScript adds for the other kind of phone is its own affair.
      if (call.includes('.internal')) continue;
      const source = sources.get(call.split('.')[0]!) ?? '';
      for (const option of Object.keys(options))
        if (!new RegExp(`\\b${option}\\b`).test(source))
          this.complaints.add(`${call}: nobody reads "${option}"`);
    }
    expect([...this.complaints], 'what this phone does not have').toEqual([]);
  }

  private say = (answer: object) => answerPage(this.current, this.kind, answer);

  private async hear({ callbackId, pluginId, methodName, options = {} }: Call) {
    const call = `${pluginId}.${methodName}`;
    // The console is watched as it is.
    if (pluginId === 'Console') return;
    if (methodName === 'addListener') {
      const event = `${pluginId}.${String(options.eventName)}`;
      this.listeners.push({ event, callbackId });
      const waiting = this.kept.filter((one) => one.event === event);
      this.kept = this.kept.filter((one) => one.event !== event);
      for (const { data } of waiting) await this.tell(event, data);
      return;
    }
    if (methodName === 'removeListener') {
      this.listeners = this.listeners.filter((one) => one.callbackId !== options.callbackId);
      return;
    }
    this.calls.push({ call, options });
    const native = this.natives[call] ?? usual[call];
    const reply = { callbackId, pluginId, methodName, save: false };
    try {
      const data: unknown = typeof native === 'function' ? await native(options, this) : native;
      await this.say({ ...reply, success: true, data: data ?? {} });
    } catch (error) {
      const { message, code } = error as Refusal;
      await this.say({ ...reply, success: false, error: { message, code } });
    }
  }
}
