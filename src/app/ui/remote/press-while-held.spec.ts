/*
 * Checks when a held key is pressed and what ends the hold, with fake timers so that no real time
 * passes. The button stands in a div of class ion-page because pressWhileHeld looks for that
 * ancestor to learn that the page is left. Every test starts with the counter at 0.
 */
import { pressWhileHeld } from './press-while-held';

describe('a held key', () => {
  let presses: number;
  let page: HTMLElement;
  let key: HTMLElement;

  beforeEach(() => {
    vi.useFakeTimers();
    presses = 0;
    page = document.body.appendChild(document.createElement('div'));
    page.className = 'ion-page';
    key = page.appendChild(document.createElement('button'));
    // jsdom has no pointer capture.
    key.setPointerCapture = () => undefined;
  });
  afterEach(() => {
    page.remove();
    vi.useRealTimers();
  });

  const hold = (press = (): unknown => ++presses) =>
    pressWhileHeld(key, { pointerId: 1 } as PointerEvent, press);

  const endings: [what: string, end: () => void][] = [
    ['the pointer is released', () => key.dispatchEvent(new Event('pointerup'))],
    ['the touch is cancelled', () => key.dispatchEvent(new Event('pointercancel'))],
    ['the window loses the focus', () => window.dispatchEvent(new Event('blur'))],
    [
      'the application goes to the background',
      () => document.dispatchEvent(new Event('visibilitychange')),
    ],
    ['the page is left', () => page.dispatchEvent(new Event('ionViewWillLeave'))],
    ['another key is held', () => hold(() => undefined)()],
  ];
  it.each(endings)('is pressed at once and every 700 ms until %s', async (_what, end) => {
    hold();
    expect(presses).toBe(1);
    // The first press comes at 0 ms and the repeats at 700 and 1400 ms, which makes three.
    await vi.advanceTimersByTimeAsync(1500);
    expect(presses).toBe(3);
    end();
    await vi.advanceTimersByTimeAsync(5000);
    expect(presses).toBe(3);
  });

  it('skips repeats while a press is pending, but no new tap', async () => {
    const first = Promise.withResolvers<boolean>();
    const press = () => (++presses === 1 ? first.promise : true);
    const release = hold(press);
    await vi.advanceTimersByTimeAsync(5000);
    // The timer fires seven times in 5000 ms, but each time the first press is still pending.
    expect(presses).toBe(1);
    release();
    hold(press);
    expect(presses).toBe(2);
    first.resolve(true);
    await vi.advanceTimersByTimeAsync(1500);
    // The second hold has its own pending flag, so it adds repeats at 700 and 1400 ms to the two
    // presses before.
    expect(presses).toBe(4);
  });

  it('stops after a failed press', async () => {
    hold(async () => ++presses < 2);
    await vi.advanceTimersByTimeAsync(5000);
    expect(presses).toBe(2);
  });
});
