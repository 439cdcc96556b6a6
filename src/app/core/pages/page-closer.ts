import { ElementRef, inject } from '@angular/core';
import { closeModals } from '../dialogs/overlays';
import { NavService } from './nav.service';
import { PageName } from './page-paths';

/** Returns a function that tells whether the calling page is shown. */
export function pageVisibility(page: PageName): () => boolean {
  const navCtrl = inject(NavService);
  const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
  return () =>
    navCtrl.isAt(page) &&
    nativeElement.isConnected &&
    !nativeElement.classList.contains('ion-page-hidden');
}

/**
 * Returns a function that closes the calling page, or calls `navigate`. If another page is shown, it
 * waits until the user comes back.
 */
export function pageCloser(page: PageName, fallback?: PageName) {
  const navCtrl = inject(NavService);
  const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
  const isShown = pageVisibility(page);
  return (navigate: () => unknown = () => navCtrl.leave(page, fallback)): unknown => {
    if (isShown()) {
      closeModals();
      return navigate();
    }
    nativeElement.addEventListener('ionViewDidEnter', () => void navigate(), { once: true });
    return undefined;
  };
}
