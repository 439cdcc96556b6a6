import { ElementRef, inject } from '@angular/core';

/**
 * Calls the handler each time the calling page is entered. The first call happens at once, so that cached
 * data is there when the page is rendered.
 */
export function onPageEnter(handler: () => void) {
  const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  let isFirst = true;
  page.addEventListener('ionViewWillEnter', () => {
    if (!isFirst) handler();
    isFirst = false;
  });
  handler();
}

/** Resolves after the transition to the calling page, which heavy work would disturb. */
export function whenPageEntered(): Promise<unknown> {
  const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  return new Promise((resolve) =>
    page.addEventListener('ionViewDidEnter', resolve, { once: true }),
  );
}
