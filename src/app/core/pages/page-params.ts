import { ElementRef, inject, signal } from '@angular/core';
import { NavService } from './nav.service';
import { PageClass } from './page-paths';

/**
 * The records that a page was opened with and cannot do without. They are shown afresh on each
 * entry, since other pages change them in place. After a reload of the browser there are none, and
 * the page gives way to the root of its tab.
 */
export function pageParams<Page extends PageClass>(page: Page) {
  const navCtrl = inject(NavService);
  const params = signal(navCtrl.takeParams(page), { equal: () => false });
  const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  // Heard before the page's own method of this name.
  element.addEventListener('ionViewWillEnter', () => {
    params.update((known) => navCtrl.takeParams(page) ?? known);
    if (!params()) void navCtrl.navigateRoot(navCtrl.tabRoot());
  });
  return params;
}
