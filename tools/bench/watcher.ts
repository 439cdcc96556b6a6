/** Records events inside the page; all times are milliseconds since the page load. */
export interface Watcher {
  /** Times of the first touch and the first broker message since `reset()`. */
  touchedAt: number;
  firstMessageAt: number;
  /** Layout shift and durations of tasks over 50 ms since `reset()`. */
  layoutShift: number;
  longTasks: number[];
  reset(): void;
  /** Resolves to the time at which a matching element was first painted. */
  whenPainted(selector: string): Promise<number>;
  /** Whether a matching element is visible on the screen. */
  isVisible(selector: string): boolean;
  /** The paint time of the element that the page load waits for. */
  loadedAt: Promise<number>;
}

declare global {
  var watcher: Watcher;
}

/** Runs in the page before the application's code. */
export function installWatcher(awaited: string) {
  // A user-blocking task that is posted during a frame runs right after its paint.
  const afterFrame = (work: () => void) =>
    void scheduler.postTask(work, { priority: 'user-blocking' });

  /** Whether a frame is being prepared: changes made meanwhile are painted with it. */
  let isInFrame = false;
  const nextFrame = requestAnimationFrame;
  globalThis.requestAnimationFrame = (work) =>
    nextFrame((now) => {
      if (!isInFrame) afterFrame(() => (isInFrame = false));
      isInFrame = true;
      work(now);
    });

  /** Run after taps and broker messages, since these may change the page. */
  const paintChecks = new Set<() => void>();
  const runPaintChecks = () => paintChecks.forEach((check) => check());

  const isVisible = (selector: string) =>
    [...document.querySelectorAll(selector)].some((element) => {
      const { left, right, top, bottom } = element.getBoundingClientRect();
      const isInView = right > 0 && left < innerWidth && bottom > 0 && top < innerHeight;
      return (
        isInView && element.checkVisibility({ opacityProperty: true, visibilityProperty: true })
      );
    });

  /**
   * Checks after frames that may have changed something, and after every frame once the element
   * exists. Constant polling would delay taps.
   */
  const whenPainted = (selector: string) =>
    new Promise<number>((done) => {
      let isCheckPending = false;
      const scheduleCheck = () => {
        if (isCheckPending) return;
        isCheckPending = true;
        if (isInFrame) afterFrame(check);
        else requestAnimationFrame(() => afterFrame(check));
      };
      const changes = new MutationObserver(scheduleCheck);
      const check = () => {
        isCheckPending = false;
        if (!isVisible(selector)) {
          if (document.querySelector(selector)) scheduleCheck();
          return;
        }
        changes.disconnect();
        paintChecks.delete(scheduleCheck);
        done(performance.now());
      };
      paintChecks.add(scheduleCheck);
      changes.observe(document, {
        subtree: true,
        childList: true,
        attributes: true,
        characterData: true,
      });
    });

  globalThis.watcher = {
    touchedAt: 0,
    firstMessageAt: 0,
    layoutShift: 0,
    longTasks: [],
    reset() {
      this.touchedAt = 0;
      this.firstMessageAt = 0;
      this.layoutShift = 0;
      this.longTasks = [];
    },
    whenPainted,
    isVisible,
    loadedAt: awaited ? whenPainted(awaited) : Promise.resolve(NaN),
  };

  addEventListener('touchstart', (event) => (watcher.touchedAt ||= event.timeStamp), {
    capture: true,
    passive: true,
  });

  addEventListener('click', runPaintChecks, { capture: true });

  globalThis.WebSocket = class extends WebSocket {
    constructor(url: string | URL, protocols?: string | string[]) {
      super(url, protocols);
      if (String(url).endsWith('/mqtt'))
        this.addEventListener('message', () => {
          watcher.firstMessageAt ||= performance.now();
          runPaintChecks();
        });
    }
  };

  const observe = (type: string, handleEntry: (entry: PerformanceEntry) => void) =>
    new PerformanceObserver((list) => list.getEntries().forEach(handleEntry)).observe({
      type,
      buffered: true,
    });
  observe('layout-shift', (entry) => (watcher.layoutShift += (entry as LayoutShift).value));
  observe('longtask', ({ duration }) => watcher.longTasks.push(duration));
}

type LayoutShift = PerformanceEntry & { value: number };
