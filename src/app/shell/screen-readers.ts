import { afterFrame } from '../core/pages/after-frame';

const overlaySelector = ['loading', 'alert', 'modal', 'popover', 'action-sheet']
  .map((kind) => `ion-${kind}`)
  .join();
const openOverlaySelector = `:is(${overlaySelector}):not(.overlay-hidden)`;

/**
 * Shows the application to screen readers and the keyboard again once nothing lies over it: Ionic
 * forgets to when one overlay closes while another one is still closing, and loses what had the focus
 * when one opens after another.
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
    // Its page may have gone meanwhile.
    if (document.activeElement === document.body) focusPage();
  };
  for (const kind of ['Loading', 'Alert', 'Modal', 'Popover', 'ActionSheet']) {
    // The overlay leaves the document just after it has told.
    document.addEventListener(`ion${kind}DidDismiss`, () => setTimeout(onOverlayClosed));
  }
}

/**
 * Puts the focus where the user is after a change of pages, which otherwise falls out of the
 * application: on what he left the page by, or on the title of a page that is new to him. Answers
 * what does so again.
 */
export function restoreFocusOnPageChange() {
  const lastFocused = new WeakMap<Element, HTMLElement>();
  document.addEventListener('focusin', (event) => {
    const touched = event.composedPath()[0] as HTMLElement;
    const page = (event.target as Element).closest('.ion-page');
    // A field would open the phone's keyboard.
    if (page && !touched.matches('input, textarea')) lastFocused.set(page, touched);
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
    // To focus something has all of the page laid out at once.
    afterFrame(focusPage);
  };
  document.addEventListener('ionViewDidEnter', onPageEntered, { capture: true });
  return focusPage;
}
