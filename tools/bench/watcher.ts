/** What is noted inside the page; times count from the start of its load. */
export interface Watcher {
  /** When a finger first touched the screen, and when the broker's first message came, since `listen`. */
  touchedAt: number;
  firstMessageAt: number;
  /** Since `listen`: how far things moved by themselves, and tasks over 50 ms. */
  layoutShift: number;
  longTasks: number[];
  reset(): void;
  /** The time at which a frame was painted that shows something of this kind. */
  whenPainted(selector: string): Promise<number>;
  /** Whether something of this kind can be seen on the screen. */
  isVisible(selector: string): boolean;
  /** When the element that the load was waiting for was painted. */
  loadedAt: Promise<number>;
}

declare global {
  var watcher: Watcher;
}

/** Runs in the page before its own code. */
export function installWatcher(awaited: string) {
  // An urgent task put in while a frame is made runs as soon as it is finished; others wait longer.
  const afterFrame = (work: () => void) =>
    void scheduler.postTask(work, { priority: 'user-blocking' });

  /** What changes while a frame is made is painted with it. */
  let isInFrame = false;
  const nextFrame = requestAnimationFrame;
  globalThis.requestAnimationFrame = (work) =>
    nextFrame((now) => {
      if (!isInFrame) afterFrame(() => (isInFrame = false));
      isInFrame = true;
      work(now);
    });

  /** Who wants to see the frame that follows a tap or a message. */
  const paintChecks = new Set<() => void>();
  const runPaintChecks = () => paintChecks.forEach((look) => look());

  const isVisible = (selector: string) =>
    [...document.querySelectorAll(selector)].some((element) => {
      const { left, right, top, bottom } = element.getBoundingClientRect();
      const isInView = right > 0 && left < innerWidth && bottom > 0 && top < innerHeight;
      return (
        isInView && element.checkVisibility({ opacityProperty: true, visibilityProperty: true })
      );
    });

  /**
   * Looks after frames that something may have changed, and after each frame once it only has to slide
   * in. To ask for frames all the time would hold up taps, by more than the application itself takes.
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
      Object.assign(this, { touched: 0, heard: 0, moved: 0, longTasks: [] });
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
