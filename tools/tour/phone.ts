import type { Browser, BrowserContext, Page } from '@playwright/test';
import { startPlatform } from '../../simulator/main.ts';
import { findFaults } from './faults.ts';
import { screens } from './screens.ts';
import type { Words } from './words.ts';

export interface Look {
  width: number;
  height: number;
  /** 1.3 for a phone whose owner has set its text to 130 %. */
  text: number;
  /** Its code: the application begins in the language that the phone speaks. */
  language: string;
}

/** Makes all text larger, as the web view of a phone does. */
function enlarge(factor: number) {
  const grow = (text: string) =>
    text.replace(/([\d.]+)px/g, (_, size: string) => `${Number(size) * factor}px`);
  const restyle = (rules: CSSRuleList) => {
    for (const rule of rules) {
      if ('cssRules' in rule) restyle(rule.cssRules as CSSRuleList);
      if (!(rule instanceof CSSStyleRule)) continue;
      const { style } = rule;
      for (const name of [...style]) {
        const value = style.getPropertyValue(name);
        const important = style.getPropertyPriority(name);
        // What comes from a token has none of its own here.
        if (!value.includes('px')) continue;
        if (name === 'font-size') style.setProperty(name, grow(value), important);
        // The size stands before the height of the line.
        else if (name.startsWith('--type-'))
          style.setProperty(name, value.replace(/[\d.]+px/, grow), important);
      }
    }
  };
  const visit = (root: Document | ShadowRoot) => {
    for (const sheet of [...root.styleSheets, ...root.adoptedStyleSheets]) {
      const seen = sheet as CSSStyleSheet & { enlarged?: true };
      if (seen.enlarged) continue;
      seen.enlarged = true;
      restyle(sheet.cssRules);
    }
    for (const { shadowRoot } of root.querySelectorAll('*')) if (shadowRoot) visit(shadowRoot);
  };
  document.documentElement.style.fontSize = `${100 * factor}%`;
  visit(document);
}

/** A phone with a home of its own, which finds its way to any screen. */
export class Phone {
  private readonly signedIn = new Map<string, BrowserContext>();
  private readonly said = new Set<string>();
  private readonly browser: Browser;
  private readonly platform: Awaited<ReturnType<typeof startPlatform>>;
  private readonly look: Look;
  private readonly words: Words;

  private constructor(
    browser: Browser,
    platform: Awaited<ReturnType<typeof startPlatform>>,
    look: Look,
    words: Words,
  ) {
    this.browser = browser;
    this.platform = platform;
    this.look = look;
    this.words = words;
  }

  static async start(browser: Browser, look: Look, words: Words, app: string) {
    const platform = await startPlatform({ port: 0, app, quiet: true });
    return new Phone(browser, platform, look, words);
  }

  async stop() {
    await Promise.all([...this.signedIn.values()].map((context) => context.close()));
    await this.platform.close();
  }

  /** Keeps what the cloud and other makers' services say. */
  private hear(text: string) {
    if (/^(\{"|\[[{"])/.test(text))
      JSON.parse(text, (_, value: unknown) => {
        if (typeof value !== 'string') return;
        this.said.add(value);
        this.hear(value);
      });
  }

  /** What people have called their things, and what else comes from outside; the longest first. */
  private async names(): Promise<string[]> {
    const text = await (await fetch(`${this.platform.url}/sim/world`)).text();
    const given = text.matchAll(/"(?:\w*name\w*|notif_\w+|title|message|brand|ssid)":"(.*?)"/gi);
    const told = [...this.said].filter((one) => !this.words.translated.has(one));
    return [...new Set([...told, ...[...given].map(([, name = '']) => name)])]
      .filter((name) => name.length > 2)
      .sort((one, other) => other.length - one.length);
  }

  async findFaults(page: Page, isAtEnd: boolean) {
    const latin = this.words.isEnglish ? null : this.words.latin();
    return top(page).evaluate(findFaults, { names: await this.names(), latin, isAtEnd });
  }

  /** Whether what is on top goes on below the screen. */
  isLong = (page: Page) =>
    contentOf(page).evaluate((main) => main.scrollHeight > main.clientHeight + 8);

  async scrollToEnd(page: Page) {
    await contentOf(page).evaluate((main) => (main.scrollTop = main.scrollHeight));
    await settled(page);
  }

  /** Opens a screen in a world that nobody has touched. */
  async open(name: string): Promise<Page> {
    await this.tell('reset');
    await this.tell('phone', { network: true, platform: 'browser' });
    const steps = stepsTo(name);
    const [user] = steps[0]!.startsWith('@') ? steps.splice(0, 1) : ['@asha'];
    const page = await (await this.contextOf(user!.slice(1))).newPage();
    try {
      for (const step of steps) await this.take(page, step);
      await settled(page);
      if (this.look.text !== 1) {
        await page.evaluate(enlarge, this.look.text);
        await settled(page);
      }
      return page;
    } catch (error) {
      const offered = await this.offered(page);
      await page.close();
      throw new Error(`${String(error).split('\n')[0]!}\n    there is: ${offered}`, {
        cause: error,
      });
    }
  }

  private async contextOf(user: string): Promise<BrowserContext> {
    const known = this.signedIn.get(user);
    if (known) return known;
    const { width, height, language } = this.look;
    const context = await this.browser.newContext({
      locale: language,
      viewport: { width, height },
      hasTouch: true,
      reducedMotion: 'reduce',
    });
    context.setDefaultTimeout(10_000);
    this.signedIn.set(user, context);
    context.on('response', (response) =>
      response.text().then(
        (text) => this.hear(text),
        () => undefined,
      ),
    );
    context.on('page', (page) =>
      page.on('websocket', (socket) =>
        socket.on('framereceived', ({ payload }) => this.hear(String(payload))),
      ),
    );
    if (user) {
      const page = await context.newPage();
      for (const step of ['/login', `Email/Phone = ${user}@debrom.example`, 'Password = sunflower'])
        await this.take(page, step);
      await this.take(page, 'Login');
      await page.waitForURL(/\/(app|setup)/);
      await page.close();
    }
    return context;
  }

  /** One step of a way, as `screens` writes them. */
  private async take(page: Page, step: string) {
    if (step.startsWith('/')) return void (await page.goto(this.platform.url + step));
    if (step.startsWith('!')) {
      const [, call = '', body = '{}'] = /^!(\w+) (.*)$/s.exec(step) ?? [];
      return this.tell(call, JSON.parse(body) as object);
    }
    const [, key, value] = /^localStorage\.(\w+) = (.*)$/.exec(step) ?? [];
    if (key)
      return page.evaluate(([key, value]) => localStorage.setItem(key!, value!), [key, value]);
    const [, field, text] = /^(.*?) = (.*)$/s.exec(step) ?? [];
    if (field) {
      // The page before may have a field of that name, too.
      await settled(page);
      const named = this.words.called(field);
      // While it lies under the keyboard, Ionic puts a copy beside a field.
      return top(page)
        .locator('input:enabled, textarea:enabled')
        .and(page.getByLabel(named).or(page.getByPlaceholder(named)))
        .first()
        .fill(text!);
    }
    const [, label, option] = /^(.*?) : (.*)$/s.exec(step) ?? [];
    if (label) {
      const named = page.getByRole('button', { name: this.words.called(label) });
      await top(page).locator('ion-select', { has: named }).click();
      await page
        .locator('ion-alert, ion-action-sheet, ion-popover')
        .last()
        .getByText(this.words.called(option!))
        .first()
        .click();
      const ok = page.locator('ion-alert').getByRole('button', { name: this.words.called('OK') });
      if (await ok.isVisible()) await ok.click();
      await page.locator('ion-alert, ion-action-sheet, ion-popover').waitFor({ state: 'detached' });
      return;
    }
    await this.tap(page, step);
  }

  /** "Fan / Settings" is the button in the tile or row that is called so. */
  private async tap(page: Page, step: string) {
    const [name, place] = step.split(' / ').reverse() as [string, string?];
    const inside = top(page);
    const called = this.words.called(place ? `…${name}…` : name);
    const where = place
      ? inside
          .getByRole('group', { name: this.words.called(place) })
          .or(inside.locator('ion-item, li').filter({ hasText: this.words.called(`${place}…`) }))
          .first()
      : inside;
    const roles = ['button', 'tab', 'radio', 'checkbox', 'switch', 'link', 'listitem'] as const;
    const controls = roles
      .map((role) => where.getByRole(role, { name: called }))
      .reduce(
        (all, one) => all.or(one),
        where.locator('ion-segment-button').filter({ hasText: called }),
      );
    const seen = [controls, where.getByText(called)].map((one) => one.filter({ visible: true }));
    await seen[0]!.or(seen[1]!).first().waitFor({ timeout: 6000 });
    // A name may stand beside the control that it names.
    const click = async (timeout: number) =>
      seen[(await seen[0]!.count()) ? 0 : 1]!.first().click({ timeout });
    // What was found may lie under a page that has just come.
    await click(1500).catch(() => click(6000));
    await notLoading(page);
  }

  private async offered(page: Page) {
    const tree = await top(page)
      .ariaSnapshot()
      .catch(() => '');
    const names = [...tree.matchAll(/(?:button|tab|checkbox|radio|textbox|switch) "(.*?)"/g)];
    return `${page.url().replace(this.platform.url, '')}: ${names.map(([, name]) => name).join(' | ')}`;
  }

  private async tell(call: string, body = {}) {
    const answer = await fetch(`${this.platform.url}/sim/${call}`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(body),
    });
    if (!answer.ok) throw new Error(`/sim/${call}: ${answer.status}`);
  }
}

/** All steps from the start: the name of a screen stands for the way there. */
const stepsTo = (name: string): string[] =>
  screens[name]!.split(' > ').flatMap((step) => (step in screens ? stepsTo(step) : [step]));

/** What the user can reach: the dialog on top, or the page. */
const top = (page: Page) =>
  page
    .locator(
      'ion-alert, ion-action-sheet, ion-popover, ion-modal:has(ion-datetime), .ion-page:not(.ion-page-hidden):not(:has(.ion-page))',
    )
    .filter({ visible: true })
    .last();

/** What scrolls there: the page's content, or that of the page under a dialog. */
const contentOf = (page: Page) =>
  page
    .locator('.ion-page:not(.ion-page-hidden):not(:has(.ion-page)) ion-content [part=scroll]')
    .filter({ visible: true })
    .last();

const notLoading = (page: Page) =>
  page.locator('ion-loading').first().waitFor({ state: 'detached' });

/** Waits until nothing has changed for a moment. */
async function settled(page: Page) {
  await notLoading(page);
  await page.evaluate(
    () =>
      new Promise<void>((resolve) => {
        let quiet = setTimeout(resolve, 350);
        new MutationObserver(() => {
          clearTimeout(quiet);
          quiet = setTimeout(resolve, 350);
        }).observe(document.body, { subtree: true, childList: true, characterData: true });
        setTimeout(resolve, 3000);
      }),
  );
}
