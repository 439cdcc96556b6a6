const doubleTapMs = 350;
const fingerPx = 30;

const layers = 'ion-alert, ion-action-sheet, ion-loading, ion-modal, ion-popover';

/** What was tapped. Read at once: browsers may clear an event's target when it has been handled. */
const describeTap = (event: MouseEvent) => {
  const target = event.target instanceof Element ? event.target : undefined;
  const button = target?.closest('ion-button');
  // The overlay, or undefined for the page itself.
  return { event, layer: target?.closest(layers) ?? undefined, button, label: button?.textContent };
};

/**
 * Ignores the second tap of a double tap when it would hit something else than the first one: an overlay
 * that has opened or closed since, or a button with a new label.
 */
export function ignoreSecondTaps() {
  let first: ReturnType<typeof describeTap> | undefined;
  const isSecond = ({ event, layer, button, label }: ReturnType<typeof describeTap>) => {
    if (!first) return false;
    const hasNewLabel = !!button && button === first.button && label !== first.label;
    if (!hasNewLabel && layer === first.layer) return false;
    // For touches `detail` is always 1.
    if ((event as PointerEvent).pointerType !== 'touch') return event.detail > 1;
    const { clientX, clientY, timeStamp } = first.event;
    const distance = Math.hypot(event.clientX - clientX, event.clientY - clientY);
    return event.timeStamp - timeStamp < doubleTapMs && distance < fingerPx;
  };
  const onClick = (event: MouseEvent) => {
    const tap = describeTap(event);
    if (!isSecond(tap)) {
      first = tap;
      return;
    }
    event.stopImmediatePropagation();
    event.preventDefault();
  };
  document.addEventListener('click', onClick, { capture: true });
}
