import { inject, Service } from '@angular/core';
import { NavController } from '@ionic/angular';
import { TranslateService } from '@ngx-translate/core';
import { classOf, PageName, pagePaths } from './page-paths';
import { ToastService } from './toast.service';

/** Opens pages by their names and hands each the state that was meant for it. */
@Service()
export class NavService {
  private readonly navigation = inject(NavController);
  private readonly toast = inject(ToastService);
  private readonly translate = inject(TranslateService);
  /** By the page's class name: a page does not know at which of its places it was opened. */
  private readonly visits = new Map<string, { state: unknown }>();

  push(page: PageName, state?: unknown): Promise<boolean> {
    return this.open(page, state, 'navigateForward');
  }

  navigateRoot(page: PageName, state?: unknown): Promise<boolean> {
    return this.open(page, state, 'navigateRoot');
  }

  async pop(): Promise<void> {
    await this.navigation.pop();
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
        void this.toast.bottomToast_Short(this.translate.instant('common.notAvailable') as string);
        throw new Error(`${page} cannot be opened`, { cause });
      },
    );
  }
}
