/** What is noted inside the page; times count from the start of its load. */
export interface Watcher {
  /** When a finger first touched the screen, and when the broker's first message came, since `listen`. */
  touched: number;
  heard: number;
  /** Since `listen`: how far things moved by themselves, and the waits of a finger that scrolls. */
  moved: number;
  longTasks: number[];
  frameGaps: number[];
  listen(): void;
  /** The time at which a frame was painted that shows this. */
  painted(shows: () => boolean): Promise<number>;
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
  const sees = (selector: string) =>
    [...document.querySelectorAll(selector)].some((element) => {
      const { left, right, top, bottom } = element.getBoundingClientRect();
      const inside = right > 0 && left < innerWidth && bottom > 0 && top < innerHeight;
      return inside && element.checkVisibility({ opacityProperty: true, visibilityProperty: true });
    });

  const painted = (shows: () => boolean) =>
    new Promise<number>((done) => {
      const { port1, port2 } = new MessageChannel();
      // The message comes when the frame that was being made is finished.
      port1.onmessage = () => done(performance.now());
      const look = () => {
        if (shows()) port2.postMessage('');
        else requestAnimationFrame(look);
      };
      requestAnimationFrame(look);
    });

  globalThis.watcher = {
    touched: 0,
    heard: 0,
    moved: 0,
    longTasks: [],
    frameGaps: [],
    listen() {
      Object.assign(this, { touched: 0, heard: 0, moved: 0, longTasks: [], frameGaps: [] });
    },
    painted,
    sees,
    loaded: painted(() => sees(awaited)),
  };

  addEventListener('touchstart', (event) => (watcher.touched ||= event.timeStamp), {
    capture: true,
    passive: true,
  });

  globalThis.WebSocket = class extends WebSocket {
    constructor(url: string | URL, protocols?: string | string[]) {
      super(url, protocols);
      if (String(url).endsWith('/mqtt'))
        this.addEventListener('message', () => (watcher.heard ||= performance.now()));
    }
  };

  const observe = (type: string, take: (entry: PerformanceEntry) => void) =>
    new PerformanceObserver((list) => list.getEntries().forEach(take)).observe({
      type,
      buffered: true,
    });
  observe('layout-shift', (entry) => (watcher.moved += (entry as LayoutShift).value));
  observe('longtask', ({ duration }) => watcher.longTasks.push(duration));

  let last = performance.now();
  const frame = (now: number) => {
    watcher.frameGaps.push(now - last);
    last = now;
    requestAnimationFrame(frame);
  };
  requestAnimationFrame(frame);
}

type LayoutShift = PerformanceEntry & { value: number };
