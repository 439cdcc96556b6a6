const doubleTapMs = 350;
const fingerPx = 30;

const layers = 'ion-alert, ion-action-sheet, ion-loading, ion-modal, ion-popover';

/** What covers the page, or nothing where the page itself was hit. */
const layerOf = ({ target }: Event) => (target instanceof Element ? target.closest(layers) : null);

/**
 * Keeps the second tap of a double one from what has come to lie under the finger since the first:
 * the button of a dialog that opened, or a row under one that closed.
 */
export function ignoreSecondTaps() {
  let first: MouseEvent | undefined;
  const isSecond = (event: MouseEvent) => {
    if (!first || layerOf(event) === layerOf(first)) return false;
    // Phones count every tap of a finger as a first one.
    if ((event as PointerEvent).pointerType !== 'touch') return event.detail > 1;
    const distance = Math.hypot(event.clientX - first.clientX, event.clientY - first.clientY);
    return event.timeStamp - first.timeStamp < doubleTapMs && distance < fingerPx;
  };
  const hear = (event: MouseEvent) => {
    if (!isSecond(event)) return void (first = event);
    event.stopImmediatePropagation();
    event.preventDefault();
  };
  document.addEventListener('click', hear, { capture: true });
}
