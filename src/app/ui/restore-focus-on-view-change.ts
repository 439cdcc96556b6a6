import { afterEveryRender, ElementRef, inject } from '@angular/core';
import { afterFrame } from '../core/pages/after-frame';

/**
 * For pages that switch between views: when the focused button disappears or is disabled, the focus
 * moves to the new view's heading, or to the page's title. Otherwise it would leave the page.
 */
export function restoreFocusOnViewChange() {
  const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  let focused: (Element & { disabled?: boolean }) | undefined;
  page.addEventListener('focusin', ({ target }) => (focused = target as Element));

  afterEveryRender({
    read: () => {
      if (!focused || (focused.isConnected && !focused.disabled)) return;
      const lost = focused;
      focused = undefined;
      // Ionic renders its new controls a frame later.
      afterFrame(() => {
        if (![document.body, lost].includes(document.activeElement!)) return;
        const heading =
          page.querySelector<HTMLElement>('ion-content > h2, ui-setup-view h2') ??
          page.querySelector<HTMLElement>('[role=heading][aria-level="1"]');
        heading?.setAttribute('tabindex', '-1');
        heading?.focus();
      });
    },
  });
}
