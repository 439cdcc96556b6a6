/*
 * Drives a browser through the application, served by a simulator of its own, and brings it to a
 * named screen whose text can then be checked for faults. open() resets the simulated world, turns
 * the screen's name into steps and runs them on a new page in the context of the chosen user.
 * While pages run, the contexts feed the texts they receive into one shared set, from which
 * findFaults() later takes the names that did not come from the translations. Steps and checks
 * work on the top dialog or page, and pauses for loading and settling keep them in order.
 */
import type { Browser, BrowserContext, Page } from '@playwright/test';
import { startPlatform } from '../../simulator/main.ts';
import { findFaults } from './find-faults.ts';
import { screens } from './screens.ts';
import type { ScreenTexts } from './screen-texts.ts';

export interface PhoneSettings {
  /**
   * Width and height become the viewport of each browser context, in CSS pixels.
   */
  width: number;
  height: number;
  /** The text size set on the phone: 1.3 for 130 %. */
  textScale: number;
  /** The phone's language code; the application starts in it. */
  language: string;
}

/** Enlarges all text like a phone's web view does. */
function enlargeText(factor: number) {
  // The helpers stand inside the function because page.evaluate sends only the function's own
  // source to the browser. With a factor of 1.3, "10px" becomes "13px".
  const scalePixels = (text: string) =>
    text.replace(/([\d.]+)px/g, (_, size: string) => `${Number(size) * factor}px`);
  const scaleRules = (rules: CSSRuleList) => {
    for (const rule of rules) {
      // Media queries and other groups hold further rules, and a style rule can have nested ones
      // too, so this comes before the check for style rules.
      if ('cssRules' in rule) scaleRules(rule.cssRules as CSSRuleList);
      if (!(rule instanceof CSSStyleRule)) continue;
      const { style } = rule;
      // Iterates over a copy, since setProperty writes to the live list of properties.
      for (const name of [...style]) {
        const value = style.getPropertyValue(name);
        // setProperty without a priority would drop an existing !important and change which rule
        // wins.
        const important = style.getPropertyPriority(name);
        // Values that come from a CSS variable are scaled where the variable is defined.
        if (!value.includes('px')) continue;
        if (name === 'font-size') style.setProperty(name, scalePixels(value), important);
        // In a `font` shorthand the first length is the size, the second the line height.
        else if (name.startsWith('--type-'))
          style.setProperty(name, value.replace(/[\d.]+px/, scalePixels), important);
      }
    }
  };
  const scaleStyleSheets = (root: Document | ShadowRoot) => {
    for (const sheet of [...root.styleSheets, ...root.adoptedStyleSheets]) {
      // Several shadow roots can adopt the same style sheet. Without the mark it would be scaled
      // once for each of them, twice at 1.3 giving 1.69.
      const markedSheet = sheet as CSSStyleSheet & { enlarged?: true };
      if (markedSheet.enlarged) continue;
      markedSheet.enlarged = true;
      scaleRules(sheet.cssRules);
    }
    // querySelectorAll does not look into shadow roots, so each one is visited by recursion.
    for (const { shadowRoot } of root.querySelectorAll('*'))
      if (shadowRoot) scaleStyleSheets(shadowRoot);
  };
  // Sizes in rem contain no "px" and are skipped above; they grow with the root's font size
  // instead.
  document.documentElement.style.fontSize = `${100 * factor}%`;
  scaleStyleSheets(document);
}

/** A browser with a simulator of its own that can open every screen. */
export class TourPhone {
  /**
   * One context per user, kept until stop(), so that each user logs in once and later screens
   * reuse the session.
   */
  private readonly contexts = new Map<string, BrowserContext>();
  /**
   * Grows over all screens and users and is not emptied by a reset.
   */
  private readonly receivedTexts = new Set<string>();
  private readonly browser: Browser;
  private readonly platform: Awaited<ReturnType<typeof startPlatform>>;
  private readonly settings: PhoneSettings;
  private readonly translations: ScreenTexts;

  private constructor(
    browser: Browser,
    platform: Awaited<ReturnType<typeof startPlatform>>,
    settings: PhoneSettings,
    words: ScreenTexts,
  ) {
    this.browser = browser;
    this.platform = platform;
    this.settings = settings;
    this.translations = words;
  }

  static async start(browser: Browser, settings: PhoneSettings, words: ScreenTexts, app: string) {
    // Port 0 is the usual way to ask for any free port, so addresses here are built from
    // platform.url.
    const platform = await startPlatform({ port: 0, app, quiet: true });
    return new TourPhone(browser, platform, settings, words);
  }

  async stop() {
    // The pages go before the server they talk to. The browser belongs to the caller and stays
    // open.
    await Promise.all([...this.contexts.values()].map((context) => context.close()));
    await this.platform.close();
  }

  /** Collects all texts received from the cloud and other services. */
  private collectTexts(text: string) {
    // Only text that begins like a JSON object with a key, or a list of objects or strings, is
    // parsed; anything else is passed over.
    if (/^(\{"|\[[{"])/.test(text))
      JSON.parse(text, (_, value: unknown) => {
        // The reviver sees every value at any depth. A string may itself hold JSON, so it is
        // searched again: from {"a":"[\"Fan\"]"} both the inner list's text and "Fan" are kept.
        if (typeof value !== 'string') return;
        this.receivedTexts.add(value);
        this.collectTexts(value);
      });
  }

  /** Names given by users and other texts from outside, the longest first. */
  private async listNames(): Promise<string[]> {
    const text = await (await fetch(`${this.platform.url}/sim/world`)).text();
    const worldNames = text.matchAll(
      /"(?:\w*name\w*|notif_\w+|title|message|brand|ssid)":"(.*?)"/gi,
    );
    const receivedNames = [...this.receivedTexts].filter(
      (one) => !this.translations.translated.has(one),
    );
    // The set removes names found in both sources. Names of one or two characters are dropped.
    return [...new Set([...receivedNames, ...[...worldNames].map(([, name = '']) => name)])]
      .filter((name) => name.length > 2)
      .sort((one, other) => other.length - one.length);
  }

  async findFaults(page: Page, isAtEnd: boolean) {
    // Null tells the check that the language is English and there is no list of Latin words to go
    // by.
    const latin = this.translations.isEnglish ? null : this.translations.listLatinWords();
    return findTopLayer(page).evaluate(findFaults, {
      names: await this.listNames(),
      latin,
      isAtEnd,
    });
  }

  /** Whether the page or dialog can be scrolled. */
  isLong = (page: Page) =>
    findContent(page).evaluate((main) => main.scrollHeight > main.clientHeight + 8);

  async scrollToEnd(page: Page) {
    // The browser limits scrollTop to the largest possible value, so the full height is enough to
    // reach the end.
    await findContent(page).evaluate((main) => (main.scrollTop = main.scrollHeight));
    await waitUntilSettled(page);
  }

  /** Opens a screen in a freshly reset world. */
  async open(name: string): Promise<Page> {
    await this.callSim('reset');
    // A screen's own "!phone" step can still change these values, as it runs later.
    await this.callSim('phone', { network: true, platform: 'browser' });
    const steps = listSteps(name);
    const [user] = steps[0]!.startsWith('@') ? steps.splice(0, 1) : ['@asha'];
    const page = await (await this.getContext(user!.slice(1))).newPage();
    try {
      for (const step of steps) await this.runStep(page, step);
      await waitUntilSettled(page);
      // Comes after the steps because it changes only style sheets present at that moment, and
      // loading another page would undo it.
      if (this.settings.textScale !== 1) {
        await page.evaluate(enlargeText, this.settings.textScale);
        await waitUntilSettled(page);
      }
      return page;
    } catch (error) {
      // The description needs the live page, so it is made before closing. On success the page
      // stays open for the caller.
      const pageDescription = await this.describePage(page);
      await page.close();
      throw new Error(`${String(error).split('\n')[0]!}\n    there is: ${pageDescription}`, {
        cause: error,
      });
    }
  }

  private async getContext(user: string): Promise<BrowserContext> {
    const known = this.contexts.get(user);
    if (known) return known;
    const { width, height, language } = this.settings;
    const context = await this.browser.newContext({
      locale: language,
      viewport: { width, height },
      hasTouch: true,
      reducedMotion: 'reduce',
    });
    context.setDefaultTimeout(10_000);
    this.contexts.set(user, context);
    // The listeners are attached before the first page opens, so that texts received during login
    // count too. Responses whose body cannot be read are ignored.
    context.on('response', (response) =>
      response.text().then(
        (text) => this.collectTexts(text),
        () => undefined,
      ),
    );
    context.on('page', (page) =>
      page.on('websocket', (socket) =>
        socket.on('framereceived', ({ payload }) => this.collectTexts(String(payload))),
      ),
    );
    if (user) {
      // The login uses a page of its own; the session stays in the context after that page closes.
      const page = await context.newPage();
      for (const step of ['/login', `Email/Phone = ${user}@debrom.example`, 'Password = sunflower'])
        await this.runStep(page, step);
      await this.runStep(page, 'Login');
      // Closing the page before the application has moved on could cut off the login.
      await page.waitForURL(/\/(app|setup)/);
      await page.close();
    }
    return context;
  }

  /** Runs one step in the notation of `screens`. */
  private async runStep(page: Page, step: string) {
    // The order of these checks matters: a localStorage step also contains " = " and would
    // otherwise be taken for a field to fill.
    if (step.startsWith('/')) return void (await page.goto(this.platform.url + step));
    if (step.startsWith('!')) {
      const [, call = '', body = '{}'] = /^!(\w+) (.*)$/s.exec(step) ?? [];
      return this.callSim(call, JSON.parse(body) as object);
    }
    const [, key, value] = /^localStorage\.(\w+) = (.*)$/.exec(step) ?? [];
    // The function runs in the browser and cannot see the outer variables, so key and value are
    // passed in. They are stored for the site of the page then open, so a path step has to come
    // first.
    if (key)
      return page.evaluate(([key, value]) => localStorage.setItem(key!, value!), [key, value]);
    // The first " = " divides the step: "Note = a = b" fills the field "Note" with "a = b".
    const [, field, text] = /^(.*?) = (.*)$/s.exec(step) ?? [];
    if (field) {
      // The previous page may have a field with the same name.
      await waitUntilSettled(page);
      const named = this.translations.match(field);
      // While the keyboard covers a field, Ionic puts a copy beside it.
      return findTopLayer(page)
        .locator('input:enabled, textarea:enabled')
        .and(page.getByLabel(named).or(page.getByPlaceholder(named)))
        .first()
        .fill(text!);
    }
    const [, label, option] = /^(.*?) : (.*)$/s.exec(step) ?? [];
    if (label) {
      const named = page.getByRole('button', { name: this.translations.match(label) });
      await findTopLayer(page).locator('ion-select', { has: named }).click();
      await page
        .locator('ion-alert, ion-action-sheet, ion-popover')
        .last()
        .getByText(this.translations.match(option!))
        .first()
        .click();
      // Some choosers close on the choice itself, others need a confirmation, so the button is
      // pressed only if it is showing.
      const ok = page
        .locator('ion-alert')
        .getByRole('button', { name: this.translations.match('OK') });
      if (await ok.isVisible()) await ok.click();
      // Until the chooser has left the page, findTopLayer could still return it and the next step
      // would search in there.
      await page.locator('ion-alert, ion-action-sheet, ion-popover').waitFor({ state: 'detached' });
      return;
    }
    await this.tap(page, step);
  }

  /** "Fan / Settings" taps the button "Settings" in the tile or row named "Fan". */
  private async tap(page: Page, step: string) {
    // Reversing puts the name first whether or not there is a place: "Fan / Settings" gives
    // "Settings" and "Fan", while "Login" leaves the place undefined.
    const [name, place] = step.split(' / ').reverse() as [string, string?];
    const topLayer = findTopLayer(page);
    const pattern = this.translations.match(place ? `…${name}…` : name);
    const container = place
      ? topLayer
          .getByRole('group', { name: this.translations.match(place) })
          .or(
            topLayer
              .locator('ion-item, li')
              .filter({ hasText: this.translations.match(`${place}…`) }),
          )
          .first()
      : topLayer;
    const roles = ['button', 'tab', 'radio', 'checkbox', 'switch', 'link', 'listitem'] as const;
    // Joins the roles into one locator that matches a control of any of them; segment buttons are
    // found by their text.
    const controls = roles
      .map((role) => container.getByRole(role, { name: pattern }))
      .reduce(
        (all, one) => all.or(one),
        container.locator('ion-segment-button').filter({ hasText: pattern }),
      );
    const candidates = [controls, container.getByText(pattern)].map((one) =>
      one.filter({ visible: true }),
    );
    // Waits for either kind, because count() below answers at once without waiting.
    await candidates[0]!.or(candidates[1]!).first().waitFor({ timeout: 6000 });
    // The text may stand beside its control: prefer the control.
    const click = async (timeout: number) =>
      candidates[(await candidates[0]!.count()) ? 0 : 1]!.first().click({ timeout });
    // A page that is still sliding in may cover the element: try again.
    await click(1500).catch(() => click(6000));
    await waitForLoading(page);
  }

  private async describePage(page: Page) {
    // A failed snapshot gives an empty list, so that it does not hide the error being reported.
    const tree = await findTopLayer(page)
      .ariaSnapshot()
      .catch(() => '');
    const names = [...tree.matchAll(/(?:button|tab|checkbox|radio|textbox|switch) "(.*?)"/g)];
    return `${page.url().replace(this.platform.url, '')}: ${names.map(([, name]) => name).join(' | ')}`;
  }

  private async callSim(call: string, body = {}) {
    const answer = await fetch(`${this.platform.url}/sim/${call}`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(body),
    });
    // A refused call stops the screen here instead of letting it open in the wrong state.
    if (!answer.ok) throw new Error(`/sim/${call}: ${answer.status}`);
  }
}

/** Resolves names of screens in a path to their own steps. */
const listSteps = (name: string): string[] =>
  screens[name]!.split(' > ').flatMap((step) => (step in screens ? listSteps(step) : [step]));

/** The top dialog, or the page if there is none. */
const findTopLayer = (page: Page) =>
  page
    .locator(
      'ion-alert, ion-action-sheet, ion-popover, ion-modal:has(ion-datetime), .ion-page:not(.ion-page-hidden):not(:has(.ion-page))',
    )
    .filter({ visible: true })
    .last();

/** The scrolling content of the top page. */
const findContent = (page: Page) =>
  page
    .locator('.ion-page:not(.ion-page-hidden):not(:has(.ion-page)) ion-content [part=scroll]')
    .filter({ visible: true })
    .last();

/**
 * Returns at once if no loading indicator is attached.
 */
const waitForLoading = (page: Page) =>
  page.locator('ion-loading').first().waitFor({ state: 'detached' });

/** Waits until the page has not changed for 350 ms, at most 3 s. */
async function waitUntilSettled(page: Page) {
  // A request may run longer than 350 ms without changing the page, so the quiet time counts only
  // once loading is over.
  await waitForLoading(page);
  await page.evaluate(
    () =>
      new Promise<void>((resolve) => {
        // Started before any change is seen, so that a page that is already still resolves too.
        let quiet = setTimeout(resolve, 350);
        // Added or removed nodes and changed text restart the wait; changes of attributes such as
        // classes do not.
        new MutationObserver(() => {
          clearTimeout(quiet);
          quiet = setTimeout(resolve, 350);
        }).observe(document.body, { subtree: true, childList: true, characterData: true });
        // Without this limit, a page that changes every 200 ms would hold the tour forever.
        // Whichever timer fires first settles the promise, and later calls have no effect.
        setTimeout(resolve, 3000);
      }),
  );
}
