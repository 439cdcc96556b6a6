import { afterFrame } from '../core/pages/after-frame';

const overlaySelector = ['loading', 'alert', 'modal', 'popover', 'action-sheet']
  .map((kind) => `ion-${kind}`)
  .join();
const openOverlaySelector = `:is(${overlaySelector}):not(.overlay-hidden)`;

/**
 * Works around Ionic, which keeps the page hidden from screen readers when overlays close at the
 * same time, and loses the focus when one opens after another.
 */
export function unhidePageAfterOverlays(focusPage: () => void) {
  let focusedBefore: HTMLElement | undefined;
  document.addEventListener('focusin', (event) => {
    if (!(event.target as Element).closest(overlaySelector))
      focusedBefore = event.composedPath()[0] as HTMLElement;
  });
  const onOverlayClosed = () => {
    const top = [...document.querySelectorAll<HTMLElement>(openOverlaySelector)].at(-1);
    if (top) {
      const dialog = top.shadowRoot?.querySelector<HTMLElement>('[role=dialog]') ?? top;
      if (document.activeElement === document.body) dialog.focus({ preventScroll: true });
      return;
    }
    document.querySelector('ion-app > ion-router-outlet')?.removeAttribute('aria-hidden');
    document.body.classList.remove('backdrop-no-scroll');
    if (document.activeElement !== document.body) return;
    focusedBefore?.focus({ preventScroll: true });
    // The page of that element may be gone.
    if (document.activeElement === document.body) focusPage();
  };
  for (const kind of ['Loading', 'Alert', 'Modal', 'Popover', 'ActionSheet']) {
    // Ionic removes the overlay just after this event.
    document.addEventListener(`ion${kind}DidDismiss`, () => setTimeout(onOverlayClosed));
  }
}

/**
 * After a page change, focuses the element that was last focused on that page, or the title of a
 * new page. Returns a function that does it again.
 */
export function restoreFocusOnPageChange() {
  const lastFocused = new WeakMap<Element, HTMLElement>();
  document.addEventListener('focusin', (event) => {
    const focused = event.composedPath()[0] as HTMLElement;
    const page = (event.target as Element).closest('.ion-page');
    // Focusing a text field would open the keyboard.
    if (page && !focused.matches('input, textarea')) lastFocused.set(page, focused);
  });
  let currentPage: Element | undefined;
  const focusPage = () => {
    if (!currentPage || document.querySelector(openOverlaySelector)) return;
    if (document.activeElement?.closest('.ion-page')?.contains(currentPage)) return;
    const title = currentPage.querySelector<HTMLElement>('[role=heading][aria-level="1"], h1');
    title?.setAttribute('tabindex', '-1');
    const last = lastFocused.get(currentPage);
    (last?.isConnected ? last : title)?.focus({ preventScroll: true });
  };
  const onPageEntered = ({ target }: Event) => {
    const page = target as Element;
    if (page.parentElement?.localName !== 'ion-router-outlet' || page.querySelector('.ion-page'))
      return;
    currentPage = page;
    // Focusing forces a layout of the whole page.
    afterFrame(focusPage);
  };
  document.addEventListener('ionViewDidEnter', onPageEntered, { capture: true });
  return focusPage;
}
