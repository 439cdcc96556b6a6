import { ElementRef, inject } from '@angular/core';

/**
 * Runs on each entry of the calling page, the first time while the page is still being made: then the
 * cache has answered when it is drawn.
 */
export function onPageEnter(enter: () => void) {
  const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  let isNew = true;
  page.addEventListener('ionViewWillEnter', () => {
    if (!isNew) enter();
    isNew = false;
  });
  enter();
}

/** Resolves when the calling page has slid in: what can wait until then does not make it jerk. */
export function whenPageEntered(): Promise<unknown> {
  const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  return new Promise((done) => page.addEventListener('ionViewDidEnter', done, { once: true }));
}
