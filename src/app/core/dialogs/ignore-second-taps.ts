const doubleTapMs = 350;
const fingerPx = 30;

const layers = 'ion-alert, ion-action-sheet, ion-loading, ion-modal, ion-popover';

/** The overlay that was tapped; null for the page itself. */
const layerOf = ({ target }: Event) => (target instanceof Element ? target.closest(layers) : null);

const buttonOf = ({ target }: Event) =>
  target instanceof Element ? target.closest('ion-button') : null;

/**
 * Ignores the second tap of a double tap when it would hit something else than the first one: an overlay
 * that has opened or closed since, or a button with a new label.
 */
export function ignoreSecondTaps() {
  let firstTap: MouseEvent | undefined;
  let firstLabel: string | null | undefined;
  const isSecond = (event: MouseEvent) => {
    if (!firstTap) return false;
    const button = buttonOf(event);
    const hasNewLabel =
      !!button && button === buttonOf(firstTap) && button.textContent !== firstLabel;
    if (!hasNewLabel && layerOf(event) === layerOf(firstTap)) return false;
    // For touches `detail` is always 1.
    if ((event as PointerEvent).pointerType !== 'touch') return event.detail > 1;
    const distance = Math.hypot(event.clientX - firstTap.clientX, event.clientY - firstTap.clientY);
    return event.timeStamp - firstTap.timeStamp < doubleTapMs && distance < fingerPx;
  };
  const onClick = (event: MouseEvent) => {
    if (!isSecond(event)) {
      firstTap = event;
      firstLabel = buttonOf(event)?.textContent;
      return;
    }
    event.stopImmediatePropagation();
    event.preventDefault();
  };
  document.addEventListener('click', onClick, { capture: true });
}
