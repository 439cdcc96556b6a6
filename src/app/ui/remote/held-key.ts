const repeatMs = 700;

/** Two fingers hold two keys: only the later one repeats. */
let endOther = () => undefined as unknown;

/**
 * Presses at once and again and again while the finger stays on the key. Whatever takes the finger or
 * the screen away ends it, and so does a press that answers false: it has failed. Answers how to end it.
 */
export function pressWhileHeld(
  key: HTMLElement,
  { pointerId }: PointerEvent,
  press: () => unknown,
): () => void {
  endOther();
  const holding = new AbortController();
  const { signal } = holding;
  const end = () => holding.abort();
  endOther = end;
  const pressAgain = async () => {
    if ((await press()) === false) end();
  };
  const timer = setInterval(() => void pressAgain(), repeatMs);
  signal.addEventListener('abort', () => clearInterval(timer));
  const endOn = (target: EventTarget | null, ...events: string[]) => {
    for (const event of events) target?.addEventListener(event, end, { signal });
  };
  // Without the capture a mouse could let go elsewhere, and nobody would hear of it.
  key.setPointerCapture(pointerId);
  endOn(key, 'pointerup', 'pointercancel', 'lostpointercapture');
  endOn(window, 'blur', 'pagehide');
  endOn(document, 'visibilitychange');
  endOn(key.closest('.ion-page'), 'ionViewWillLeave');
  void pressAgain();
  return end;
}
