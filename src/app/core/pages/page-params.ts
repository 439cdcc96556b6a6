import { ElementRef, inject, signal } from '@angular/core';
import { NavService } from './nav.service';
import { PageClass } from './page-paths';

/**
 * The parameters that a page was opened with. They notify on each entry, since other pages may change
 * them in place. Without parameters, as after a browser reload, the tab's root page opens instead.
 */
export function pageParams<Page extends PageClass>(page: Page) {
  const navCtrl = inject(NavService);
  const params = signal(navCtrl.takeParams(page), { equal: () => false });
  const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  // This listener runs before the page's own `ionViewWillEnter` method.
  element.addEventListener('ionViewWillEnter', () => {
    params.update((current) => navCtrl.takeParams(page) ?? current);
    if (!params()) void navCtrl.navigateRoot(navCtrl.tabRoot());
  });
  return params;
}
