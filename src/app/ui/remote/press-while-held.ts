const repeatMs = 700;

/** Two fingers hold two keys: only the later one repeats. */
let stopOtherKey = () => undefined as unknown;

/**
 * Presses at once and again and again while the finger stays on the key. Whatever takes the finger or
 * the screen away ends it, and so does a press that answers false: it has failed. Answers how to end it.
 */
export function pressWhileHeld(
  key: HTMLElement,
  { pointerId }: PointerEvent,
  press: () => unknown,
): () => void {
  stopOtherKey();
  const holding = new AbortController();
  const { signal } = holding;
  const stop = () => holding.abort();
  stopOtherKey = stop;
  const pressAgain = async () => {
    if ((await press()) === false) stop();
  };
  const timer = setInterval(() => void pressAgain(), repeatMs);
  signal.addEventListener('abort', () => clearInterval(timer));
  const stopOn = (target: EventTarget | null, ...events: string[]) => {
    for (const event of events) target?.addEventListener(event, stop, { signal });
  };
  // Without the capture a mouse could let go elsewhere, and nobody would hear of it.
  key.setPointerCapture(pointerId);
  stopOn(key, 'pointerup', 'pointercancel', 'lostpointercapture');
  stopOn(window, 'blur', 'pagehide');
  stopOn(document, 'visibilitychange');
  stopOn(key.closest('.ion-page'), 'ionViewWillLeave');
  void pressAgain();
  return stop;
}
