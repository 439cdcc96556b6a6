import { inject, Service, signal } from '@angular/core';
import { Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { Say } from '../dialogs/say.service';
import { EventsService } from '../events.service';
import { pageClassOf, PageClass, PageName, pagePaths } from './page-paths';
import { NavigationParams, ParamsOf } from './page-params-types';

const tabOf = (url: string) => /^\/app\/(\w+)/.exec(url)?.[1];

/** Opens pages by their names and passes parameters to them. */
@Service()
export class NavService {
  private readonly events = inject(EventsService);
  private readonly navigation = inject(NavController);
  private readonly router = inject(Router);
  private readonly say = inject(Say);
  /** By class, since a page with several paths does not know which one was opened. */
  private readonly pendingParams = new Map<PageClass, { params: unknown }>();
  /** The URL of the page that is closing. */
  private leavingUrl?: string | undefined;
  /** For pages that were opened from another tab: the URL of the opener by their own URL. */
  private readonly origins = signal<Readonly<Record<string, string>>>({});

  /** Resolves to whether the page was opened. */
  push<Page extends PageName>(page: Page, ...[params]: NavigationParams<Page>): Promise<boolean> {
    const { url } = this.router;
    const path = this.getRoute(page);
    const isInOtherTab = tabOf(url) && tabOf(path) && tabOf(url) !== tabOf(path);
    const opened = this.open(page, params, 'navigateForward');
    if (isInOtherTab) this.origins.update((origins) => ({ ...origins, [path]: url }));
    return opened;
  }

  navigateRoot<Page extends PageName>(
    page: Page,
    ...[params]: NavigationParams<Page>
  ): Promise<boolean> {
    return this.whileLeaving(() => this.open(page, params, 'navigateRoot'));
  }

  /** Goes back to an earlier page, closing all pages that were opened from it. */
  backTo<Page extends PageName>(page: Page, ...[params]: NavigationParams<Page>): Promise<boolean> {
    return this.open(page, params, 'navigateBack');
  }

  /** Goes back, also to another tab. Resolves to false when there is no previous page. */
  async pop(): Promise<boolean> {
    const { url } = this.router;
    const origin = this.origins()[url];
    if (!origin) return this.navigation.pop();
    this.forgetOrigin(url);
    const hasLeft = await this.navigation.navigateBack(origin);
    // The tab resets itself, so that the page is not shown when the user opens it.
    if (hasLeft) this.events.publish('tab-left', tabOf(url)!);
    return hasLeft;
  }

  /** Whether going back leads to another tab. */
  isFromOtherTab = () => this.router.url in this.origins();

  /**
   * Closes the page unless the user has already left it. Without a previous page, as after a browser
   * reload, it opens `fallback`.
   */
  async leave(page: PageName, fallback = this.tabRoot()): Promise<void> {
    if (!this.isAt(page)) return;
    await this.whileLeaving(
      async () => (await this.pop()) || this.navigation.navigateBack(this.getRoute(fallback)),
    );
  }

  /** As `leave`, but goes back to `opener`, closing all pages between. */
  async leaveTo(opener: PageName, page: PageName): Promise<void> {
    if (this.isAt(page)) await this.navigation.navigateBack(this.getRoute(opener));
  }

  /** The first page of the shown tab. */
  tabRoot(): PageName {
    const rootPath = `/app/${tabOf(this.router.url)}`;
    return [...pagePaths].find(([, path]) => path === rootPath)?.[0] ?? 'TabsPage';
  }

  /** Whether the page is shown, at any of its paths, and is not closing. */
  isAt(page: PageName): boolean {
    const { url } = this.router;
    if (this.leavingUrl === url) return false;
    const [urlPath] = url.split('?');
    return [...pagePaths].some(
      ([name, path]) => pageClassOf(name) === pageClassOf(page) && path === urlPath,
    );
  }

  /** The parameters of the navigation that has just opened the page; undefined after going back to it. */
  takeParams<Page extends PageClass>(page: Page): ParamsOf<Page> | undefined {
    const pending = this.pendingParams.get(page);
    this.pendingParams.delete(page);
    return pending?.params as ParamsOf<Page> | undefined;
  }

  getRoute(page: PageName): string {
    const path = pagePaths.get(page);
    if (path === undefined) throw new Error(`Unknown page ${page}`);
    return path;
  }

  private async whileLeaving(navigate: () => Promise<boolean>): Promise<boolean> {
    this.leavingUrl = this.router.url;
    try {
      return await navigate();
    } finally {
      this.leavingUrl = undefined;
    }
  }

  private open(
    page: PageName,
    params: unknown,
    method: 'navigateForward' | 'navigateRoot' | 'navigateBack',
  ): Promise<boolean> {
    const path = this.getRoute(page);
    const name = pageClassOf(page);
    const pending = { params };
    this.pendingParams.set(name, pending);
    this.forgetOrigin(path);
    if (path === this.router.url) return Promise.resolve(this.reenter());
    const removeParams = () => {
      // A second tap may have opened the page with other parameters.
      if (this.pendingParams.get(name) === pending) this.pendingParams.delete(name);
    };
    return this.navigation[method](path).then(
      (opened) => {
        if (!opened) removeParams();
        return opened;
      },
      (cause: unknown) => {
        removeParams();
        this.say.toast('common.notOpened');
        throw new Error(`${page} cannot be opened`, { cause });
      },
    );
  }

  private forgetOrigin = (path: string) =>
    this.origins.update(({ [path]: _, ...others }) => others);

  /** The router ignores a page that is already shown: this event makes it take its new parameters. */
  private reenter(): boolean {
    const shown = document.querySelectorAll('ion-router-outlet > .ion-page:not(.ion-page-hidden)');
    shown.item(shown.length - 1)?.dispatchEvent(new CustomEvent('ionViewWillEnter'));
    return true;
  }
}
