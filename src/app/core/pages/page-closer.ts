import { ElementRef, inject } from '@angular/core';
import { closeModals } from '../dialogs/overlays';
import { NavService } from './nav.service';
import { PageName } from './page-paths';

/** Whether the user still looks at the calling page: what arrives late is no matter of another one. */
export function pageVisibility(page: PageName): () => boolean {
  const navCtrl = inject(NavService);
  const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
  return () =>
    navCtrl.isAt(page) &&
    nativeElement.isConnected &&
    !nativeElement.classList.contains('ion-page-hidden');
}

/**
 * Takes the user away from the calling page when its work is done: back, or where `go` leads. Whoever
 * has gone elsewhere meanwhile stays there, and is led on when he comes back to the page.
 */
export function pageCloser(page: PageName, fallback?: PageName) {
  const navCtrl = inject(NavService);
  const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
  const isShown = pageVisibility(page);
  return (go: () => unknown = () => navCtrl.leave(page, fallback)): unknown => {
    if (isShown()) {
      // They are about what the page has shown.
      closeModals();
      return go();
    }
    nativeElement.addEventListener('ionViewDidEnter', () => void go(), { once: true });
    return undefined;
  };
}
