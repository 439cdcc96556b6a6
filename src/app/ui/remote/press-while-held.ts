const repeatMs = 700;

/** When two keys are held, only the later one repeats. */
let stopOtherKey = () => undefined as unknown;

/**
 * Calls `press` at once and repeatedly until the pointer is released, the page is left, or `press`
 * returns false (it failed). While a press is pending none follows. Returns a function that stops it.
 */
export function pressWhileHeld(
  key: HTMLElement,
  { pointerId }: PointerEvent,
  press: () => unknown,
): () => void {
  stopOtherKey();
  const controller = new AbortController();
  const { signal } = controller;
  const stop = () => controller.abort();
  stopOtherKey = stop;
  let isPending = false;
  const pressOnce = async () => {
    // Without reception the repeats would pile up and arrive together after the key is released.
    if (isPending) return;
    isPending = true;
    const isSent = await Promise.resolve(press()).finally(() => (isPending = false));
    if (isSent === false) stop();
  };
  const timer = setInterval(() => void pressOnce(), repeatMs);
  signal.addEventListener('abort', () => clearInterval(timer));
  const stopOn = (target: EventTarget | null, ...events: string[]) => {
    for (const event of events) target?.addEventListener(event, stop, { signal });
  };
  // Otherwise a mouse button released outside the key would go unnoticed.
  key.setPointerCapture(pointerId);
  stopOn(key, 'pointerup', 'pointercancel', 'lostpointercapture');
  stopOn(window, 'blur', 'pagehide');
  stopOn(document, 'visibilitychange');
  stopOn(key.closest('.ion-page'), 'ionViewWillLeave');
  void pressOnce();
  return stop;
}
