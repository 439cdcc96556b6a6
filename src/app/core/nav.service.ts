import { inject, Service } from '@angular/core';
import { Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { notAvailable } from './not-available';
import { classOf, isWithoutRoute, PageName, pagePaths } from './page-paths';

/** Opens pages by their names and hands each the state that was meant for it. */
@Service()
export class NavService {
  private readonly navigation = inject(NavController);
  private readonly router = inject(Router);
  private readonly notAvailable = notAvailable();
  /** By the page's class name: a page does not know at which of its places it was opened. */
  private readonly visits = new Map<string, { state: unknown }>();

  /** Answers whether the page opened; one that is still to come only says so. */
  push(page: PageName, state?: unknown): Promise<boolean> {
    return this.open(page, state, 'navigateForward');
  }

  navigateRoot(page: PageName, state?: unknown): Promise<boolean> {
    return this.open(page, state, 'navigateRoot');
  }

  async pop(): Promise<void> {
    await this.navigation.pop();
  }

  /**
   * Goes back from a page that has done its work, unless the user has left it meanwhile. Where
   * nothing lies under it, as after a reload of the browser, `under` opens.
   */
  async leave(page: PageName, under: PageName = 'TabsPage'): Promise<void> {
    if (!this.isAt(page)) return;
    if (!(await this.navigation.pop())) await this.navigation.navigateBack(this.getRoute(under));
  }

  /** Whether the user is still on the page, at whichever of its places. */
  isAt(page: PageName): boolean {
    return [...pagePaths].some(
      ([name, path]) => classOf(name) === classOf(page) && path === this.router.url,
    );
  }

  /** The state of the navigation that has just opened the page; after Back there is none. */
  take<State>(page: PageName): State | undefined {
    const name = classOf(page);
    const visit = this.visits.get(name);
    this.visits.delete(name);
    return visit?.state as State | undefined;
  }

  getRoute(page: PageName): string {
    const path = pagePaths.get(page);
    if (path === undefined) throw new Error(`There is no page with the name ${page}`);
    return path;
  }

  private open(
    page: PageName,
    state: unknown,
    way: 'navigateForward' | 'navigateRoot',
  ): Promise<boolean> {
    const path = this.getRoute(page);
    const name = classOf(page);
    const visit = { state };
    this.visits.set(name, visit);
    const forget = () => {
      // Another tap may have opened the page meanwhile.
      if (this.visits.get(name) === visit) this.visits.delete(name);
    };
    return this.navigation[way](path).then(
      (opened) => {
        if (!opened) forget();
        return opened;
      },
      (cause: unknown) => {
        forget();
        this.notAvailable();
        if (isWithoutRoute(cause)) return false;
        throw new Error(`${page} cannot be opened`, { cause });
      },
    );
  }
}
