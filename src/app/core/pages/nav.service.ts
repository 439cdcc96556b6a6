import { inject, Service, signal } from '@angular/core';
import { Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { Say } from '../dialogs/say.service';
import { EventsService } from '../events.service';
import { pageClassOf, PageClass, PageName, pagePaths } from './page-paths';
import { NavigationParams, ParamsOf } from './page-params-types';

const tabOf = (url: string) => /^\/app\/(\w+)/.exec(url)?.[1];

/** Opens pages by their names and hands each the record that was meant for it. */
@Service()
export class NavService {
  private readonly events = inject(EventsService);
  private readonly navigation = inject(NavController);
  private readonly router = inject(Router);
  private readonly say = inject(Say);
  /** By the page's class name: a page does not know at which of its places it was opened. */
  private readonly pendingParams = new Map<PageClass, { record: unknown }>();
  /** The address of the page that is on its way out. */
  private leavingUrl?: string | undefined;
  /** By its address, from where a page was opened that lies in another tab. */
  private readonly origins = signal<Readonly<Record<string, string>>>({});

  /** Answers whether the page opened. */
  push<Page extends PageName>(page: Page, ...[record]: NavigationParams<Page>): Promise<boolean> {
    const { url } = this.router;
    const path = this.getRoute(page);
    const isElsewhere = tabOf(url) && tabOf(path) && tabOf(url) !== tabOf(path);
    const opened = this.open(page, record, 'navigateForward');
    if (isElsewhere) this.origins.update((origins) => ({ ...origins, [path]: url }));
    return opened;
  }

  navigateRoot<Page extends PageName>(
    page: Page,
    ...[record]: NavigationParams<Page>
  ): Promise<boolean> {
    return this.whileLeaving(() => this.open(page, record, 'navigateRoot'));
  }

  /** Goes back to a page that lies further down, past all that were opened from it. */
  backTo<Page extends PageName>(page: Page, ...[record]: NavigationParams<Page>): Promise<boolean> {
    return this.open(page, record, 'navigateBack');
  }

  /** Goes back, also into the tab from which the page was opened. Answers false where nothing lies under it. */
  async pop(): Promise<boolean> {
    const { url } = this.router;
    const origin = this.origins()[url];
    if (!origin) return this.navigation.pop();
    this.forgetOrigin(url);
    const left = await this.navigation.navigateBack(origin);
    // Nobody wants to find the page there when he opens its tab.
    if (left) this.events.publish('tab-left', tabOf(url)!);
    return left;
  }

  /** Whether Back leads out of the page's tab. */
  isFromOtherTab = () => this.router.url in this.origins();

  /**
   * Goes back from a page that has done its work, unless the user has left it meanwhile. Where
   * nothing lies under it, as after a reload of the browser, `under` opens, or the root of the tab.
   */
  async leave(page: PageName, under = this.tabRoot()): Promise<void> {
    if (!this.isAt(page)) return;
    await this.whileLeaving(
      async () => (await this.pop()) || this.navigation.navigateBack(this.getRoute(under)),
    );
  }

  /** As `leave`, but past all pages that were opened from `opener`, which is shown as it was. */
  async leaveTo(opener: PageName, page: PageName): Promise<void> {
    if (this.isAt(page)) await this.navigation.navigateBack(this.getRoute(opener));
  }

  /** The first page of the tab that is shown. */
  tabRoot(): PageName {
    const address = `/app/${tabOf(this.router.url)}`;
    return [...pagePaths].find(([, path]) => path === address)?.[0] ?? 'TabsPage';
  }

  /** Whether the user is still on the page, at whichever of its places, and not on his way out. */
  isAt(page: PageName): boolean {
    const { url } = this.router;
    // Its record may be found gone while it leaves already.
    if (this.leavingUrl === url) return false;
    const [place] = url.split('?');
    return [...pagePaths].some(
      ([name, path]) => pageClassOf(name) === pageClassOf(page) && path === place,
    );
  }

  /** The record of the navigation that has just opened the page; after Back there is none. */
  takeParams<Page extends PageClass>(page: Page): ParamsOf<Page> | undefined {
    const visit = this.pendingParams.get(page);
    this.pendingParams.delete(page);
    return visit?.record as ParamsOf<Page> | undefined;
  }

  getRoute(page: PageName): string {
    const path = pagePaths.get(page);
    if (path === undefined) throw new Error(`There is no page with the name ${page}`);
    return path;
  }

  private async whileLeaving(go: () => Promise<boolean>): Promise<boolean> {
    this.leavingUrl = this.router.url;
    try {
      return await go();
    } finally {
      this.leavingUrl = undefined;
    }
  }

  private open(
    page: PageName,
    record: unknown,
    way: 'navigateForward' | 'navigateRoot' | 'navigateBack',
  ): Promise<boolean> {
    const path = this.getRoute(page);
    const name = pageClassOf(page);
    const visit = { record };
    this.pendingParams.set(name, visit);
    this.forgetOrigin(path);
    if (path === this.router.url) return Promise.resolve(this.reenter());
    const forget = () => {
      // Another tap may have opened the page meanwhile.
      if (this.pendingParams.get(name) === visit) this.pendingParams.delete(name);
    };
    return this.navigation[way](path).then(
      (opened) => {
        if (!opened) forget();
        return opened;
      },
      (cause: unknown) => {
        forget();
        this.say.toast('common.notOpened');
        throw new Error(`${page} cannot be opened`, { cause });
      },
    );
  }

  private forgetOrigin = (path: string) =>
    this.origins.update(({ [path]: _, ...others }) => others);

  /** The router opens no page that is shown already; it takes its new record as on any entry. */
  private reenter(): boolean {
    const shown = document.querySelectorAll('ion-router-outlet > .ion-page:not(.ion-page-hidden)');
    shown.item(shown.length - 1)?.dispatchEvent(new CustomEvent('ionViewWillEnter'));
    return true;
  }
}
