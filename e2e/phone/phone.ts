import type { BrowserContext, Page } from '@playwright/test';
import { expect } from '../app.ts';
import type { Platform } from '../app.ts';
import { defaultNatives } from './natives.ts';
import type { Natives, Options, Refusal } from './natives.ts';
import { pluginsOf } from './plugins.ts';
import type { PhoneKind } from './plugins.ts';
import { sendToPage, appOrigin, makeWebView, pressBack } from './web-view.ts';

/** A call from Capacitor's JavaScript to the native side. */
interface Call {
  callbackId: string;
  pluginId: string;
  methodName: string;
  options?: Options;
}

/**
 * A phone that runs the application: a web view with Capacitor's own bridge and the installed
 * plugins, with simulated native parts.
 */
export class Phone {
  readonly kind: PhoneKind;
  readonly platform: Platform;
  /** The phone's secure storage. */
  readonly secrets = new Map<string, unknown>();
  /** Native methods that differ from `defaultNatives`. */
  readonly natives: Natives = {};
  private readonly calls: { call: string; options: Options }[] = [];
  private readonly problems = new Set<string>();
  private readonly context: BrowserContext;
  private readonly pages: string;
  private current: Page | undefined;
  private eventListeners: { event: string; callbackId: string }[] = [];
  private retainedEvents: { event: string; data: object }[] = [];

  /** `pages`: the folder of the build. */
  constructor(kind: PhoneKind, platform: Platform, context: BrowserContext, pages: string) {
    this.kind = kind;
    this.platform = platform;
    this.context = context;
    this.pages = pages;
  }

  /** The application's page, a new one after each start. */
  get page(): Page {
    return this.current!;
  }

  /** Starts or restarts the application; stored data is kept. */
  async open() {
    await this.close();
    this.current = await this.context.newPage();
    this.platform.watch(this.page);
    this.page.on('console', (line) => {
      if (line.text().includes('is not implemented on')) this.problems.add(line.text());
    });
    await makeWebView(this.page, {
      kind: this.kind,
      pages: this.pages,
      url: this.platform.url,
      toPhone: (call) => this.handleCall(JSON.parse(call) as Call),
    });
    await this.page.goto(`${appOrigin}/`);
  }

  async close() {
    this.eventListeners = [];
    await this.current?.close();
    this.current = undefined;
  }

  /**
   * Sends "Plugin.event" to its listeners and returns whether there are any. With `retain`, the
   * first later listener receives it.
   */
  async emit(event: string, data: object = {}, { retain = false } = {}): Promise<boolean> {
    const heard = this.eventListeners.filter((one) => one.event === event);
    if (!heard.length && retain) this.retainedEvents.push({ event, data });
    for (const { callbackId } of heard)
      await this.sendReply({ callbackId, success: true, save: true, data });
    return heard.length > 0;
  }

  /** Presses Android's back button. */
  async back() {
    if (await this.emit('App.backButton', { canGoBack: true })) await pressBack(this.page);
    else await this.page.goBack();
  }

  async setNetwork(connected: boolean) {
    await this.platform.post('power', { cloud: connected, broker: connected });
    const connectionType = connected ? 'wifi' : 'none';
    await this.emit('Network.networkStatusChange', { connected, connectionType });
  }

  /** All calls of "Plugin.method", with their options. */
  callsOf = (call: string) => this.calls.filter((one) => one.call === call);

  /** Fails if the application used plugins, methods or options that this phone does not have. */
  expectOnlySupportedCalls() {
    const sources = new Map(pluginsOf(this.kind).map(({ name, source }) => [name, source]));
    for (const { call, options } of this.calls) {
      // A plugin's own JavaScript may pass options for the other platform.
      if (call.includes('.internal')) continue;
      const source = sources.get(call.split('.')[0]!) ?? '';
      for (const option of Object.keys(options))
        if (!new RegExp(`\\b${option}\\b`).test(source))
          this.problems.add(`${call}: the native code has no option "${option}"`);
    }
    expect([...this.problems], 'unsupported plugin calls').toEqual([]);
  }

  private sendReply = (answer: object) => sendToPage(this.current, this.kind, answer);

  private async handleCall({ callbackId, pluginId, methodName, options = {} }: Call) {
    const call = `${pluginId}.${methodName}`;
    // `Platform.watch` reads the console directly.
    if (pluginId === 'Console') return;
    if (methodName === 'addListener') {
      const event = `${pluginId}.${String(options.eventName)}`;
      this.eventListeners.push({ event, callbackId });
      const retained = this.retainedEvents.filter((one) => one.event === event);
      this.retainedEvents = this.retainedEvents.filter((one) => one.event !== event);
      for (const { data } of retained) await this.emit(event, data);
      return;
    }
    if (methodName === 'removeListener') {
      this.eventListeners = this.eventListeners.filter(
        (one) => one.callbackId !== options.callbackId,
      );
      return;
    }
    this.calls.push({ call, options });
    const native = this.natives[call] ?? defaultNatives[call];
    const reply = { callbackId, pluginId, methodName, save: false };
    try {
      const data: unknown = typeof native === 'function' ? await native(options, this) : native;
      await this.sendReply({ ...reply, success: true, data: data ?? {} });
    } catch (error) {
      const { message, code } = error as Refusal;
      await this.sendReply({ ...reply, success: false, error: { message, code } });
    }
  }
}
