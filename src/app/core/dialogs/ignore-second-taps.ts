const doubleTapMs = 350;
const fingerPx = 30;

const layers = 'ion-alert, ion-action-sheet, ion-loading, ion-modal, ion-popover';

/** What covers the page, or nothing where the page itself was hit. */
const layerOf = ({ target }: Event) => (target instanceof Element ? target.closest(layers) : null);

const buttonOf = ({ target }: Event) =>
  target instanceof Element ? target.closest('ion-button') : null;

/**
 * Keeps the second tap of a double one from what has come to lie under the finger since the first:
 * the button of a dialog that opened, a row under one that closed, or a button that says something
 * else by now.
 */
export function ignoreSecondTaps() {
  let first: MouseEvent | undefined;
  let label: string | null | undefined;
  const isSecond = (event: MouseEvent) => {
    if (!first) return false;
    const button = buttonOf(event);
    const isRenamed = !!button && button === buttonOf(first) && button.textContent !== label;
    if (!isRenamed && layerOf(event) === layerOf(first)) return false;
    // Phones count every tap of a finger as a first one.
    if ((event as PointerEvent).pointerType !== 'touch') return event.detail > 1;
    const distance = Math.hypot(event.clientX - first.clientX, event.clientY - first.clientY);
    return event.timeStamp - first.timeStamp < doubleTapMs && distance < fingerPx;
  };
  const hear = (event: MouseEvent) => {
    if (!isSecond(event)) {
      first = event;
      label = buttonOf(event)?.textContent;
      return;
    }
    event.stopImmediatePropagation();
    event.preventDefault();
  };
  document.addEventListener('click', hear, { capture: true });
}
