const overlays = ['loading', 'alert', 'modal', 'popover', 'action-sheet'];

/**
 * Shows the application to screen readers and the keyboard again once nothing lies over it: Ionic
 * forgets to when one overlay closes while another one is still closing.
 */
export function showAgainAfterOverlays() {
  const isOpen = overlays.map((kind) => `ion-${kind}:not(.overlay-hidden)`).join();
  const release = () => {
    if (document.querySelector(isOpen)) return;
    document.querySelector('ion-app > ion-router-outlet')?.removeAttribute('aria-hidden');
    document.body.classList.remove('backdrop-no-scroll');
  };
  for (const kind of ['Loading', 'Alert', 'Modal', 'Popover', 'ActionSheet']) {
    // The overlay leaves the document just after it has told.
    document.addEventListener(`ion${kind}DidDismiss`, () => setTimeout(release));
  }
}
