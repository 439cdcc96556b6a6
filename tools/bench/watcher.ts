/** What is noted inside the page; times count from the start of its load. */
export interface Watcher {
  /** When a finger first touched the screen, and when the broker's first message came, since `listen`. */
  touched: number;
  heard: number;
  /** Since `listen`: how far things moved by themselves, and tasks over 50 ms. */
  moved: number;
  longTasks: number[];
  listen(): void;
  /** The time at which a frame was painted that shows something of this kind. */
  painted(selector: string): Promise<number>;
  /** Whether something of this kind can be seen on the screen. */
  sees(selector: string): boolean;
  /** When the element that the load was waiting for was painted. */
  loaded: Promise<number>;
}

declare global {
  var watcher: Watcher;
}

/** Runs in the page before its own code. */
export function watch(awaited: string) {
  // An urgent task put in while a frame is made runs as soon as it is finished; others wait longer.
  const afterFrame = (work: () => void) =>
    void scheduler.postTask(work, { priority: 'user-blocking' });

  /** What changes while a frame is made is painted with it. */
  let inFrame = false;
  const nextFrame = requestAnimationFrame;
  globalThis.requestAnimationFrame = (work) =>
    nextFrame((now) => {
      if (!inFrame) afterFrame(() => (inFrame = false));
      inFrame = true;
      work(now);
    });

  /** Who wants to see the frame that follows a tap or a message. */
  const stirred = new Set<() => void>();
  const stir = () => stirred.forEach((look) => look());

  const sees = (selector: string) =>
    [...document.querySelectorAll(selector)].some((element) => {
      const { left, right, top, bottom } = element.getBoundingClientRect();
      const inside = right > 0 && left < innerWidth && bottom > 0 && top < innerHeight;
      return inside && element.checkVisibility({ opacityProperty: true, visibilityProperty: true });
    });

  /**
   * Looks after frames that something may have changed, and after each frame once it only has to slide
   * in. To ask for frames all the time would hold up taps, by more than the application itself takes.
   */
  const painted = (selector: string) =>
    new Promise<number>((done) => {
      let looking = false;
      const look = () => {
        if (looking) return;
        looking = true;
        if (inFrame) afterFrame(check);
        else requestAnimationFrame(() => afterFrame(check));
      };
      const changes = new MutationObserver(look);
      const check = () => {
        looking = false;
        if (!sees(selector)) {
          if (document.querySelector(selector)) look();
          return;
        }
        changes.disconnect();
        stirred.delete(look);
        done(performance.now());
      };
      stirred.add(look);
      changes.observe(document, {
        subtree: true,
        childList: true,
        attributes: true,
        characterData: true,
      });
    });

  globalThis.watcher = {
    touched: 0,
    heard: 0,
    moved: 0,
    longTasks: [],
    listen() {
      Object.assign(this, { touched: 0, heard: 0, moved: 0, longTasks: [] });
    },
    painted,
    sees,
    loaded: awaited ? painted(awaited) : Promise.resolve(NaN),
  };

  addEventListener('touchstart', (event) => (watcher.touched ||= event.timeStamp), {
    capture: true,
    passive: true,
  });

  addEventListener('click', stir, { capture: true });

  globalThis.WebSocket = class extends WebSocket {
    constructor(url: string | URL, protocols?: string | string[]) {
      super(url, protocols);
      if (String(url).endsWith('/mqtt'))
        this.addEventListener('message', () => {
          watcher.heard ||= performance.now();
          stir();
        });
    }
  };

  const observe = (type: string, take: (entry: PerformanceEntry) => void) =>
    new PerformanceObserver((list) => list.getEntries().forEach(take)).observe({
      type,
      buffered: true,
    });
  observe('layout-shift', (entry) => (watcher.moved += (entry as LayoutShift).value));
  observe('longtask', ({ duration }) => watcher.longTasks.push(duration));
}

type LayoutShift = PerformanceEntry & { value: number };
