const overlays = ['loading', 'alert', 'modal', 'popover', 'action-sheet'];

/**
 * Shows the application to screen readers and the keyboard again once nothing lies over it: Ionic
 * forgets to when one overlay closes while another one is still closing, and loses what had the focus
 * when one opens after another.
 */
export function showAgainAfterOverlays() {
  const overlay = overlays.map((kind) => `ion-${kind}`).join();
  const isOpen = `:is(${overlay}):not(.overlay-hidden)`;
  let opener: HTMLElement | undefined;
  document.addEventListener('focusin', (event) => {
    if (!(event.target as Element).closest(overlay))
      opener = event.composedPath()[0] as HTMLElement;
  });
  const release = () => {
    if (document.querySelector(isOpen)) return;
    document.querySelector('ion-app > ion-router-outlet')?.removeAttribute('aria-hidden');
    document.body.classList.remove('backdrop-no-scroll');
    if (document.activeElement === document.body) opener?.focus({ preventScroll: true });
  };
  for (const kind of ['Loading', 'Alert', 'Modal', 'Popover', 'ActionSheet']) {
    // The overlay leaves the document just after it has told.
    document.addEventListener(`ion${kind}DidDismiss`, () => setTimeout(release));
  }
}
