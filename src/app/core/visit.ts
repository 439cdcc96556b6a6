import { ElementRef, inject, signal } from '@angular/core';
import { NavService } from './nav.service';
import { PageName } from './page-paths';

/**
 * The records that a page was opened with and cannot do without. They are shown afresh on each
 * entry, since other pages change them in place. After a reload of the browser there are none, and
 * the page gives way to the root of its tab.
 */
export function visitOf<State>(page: PageName, root: PageName) {
  const navCtrl = inject(NavService);
  const state = signal(navCtrl.take<State>(page), { equal: () => false });
  const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  // Heard before the page's own method of this name.
  element.addEventListener('ionViewWillEnter', () => {
    state.update((known) => navCtrl.take<State>(page) ?? known);
    if (!state()) void navCtrl.navigateRoot(root);
  });
  return state;
}
