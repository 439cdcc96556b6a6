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
    // jsdom has no pointers to capture.
    key.setPointerCapture = () => undefined;
  });
  afterEach(() => {
    page.remove();
    vi.useRealTimers();
  });

  const hold = (press = (): unknown => ++presses) =>
    pressWhileHeld(key, { pointerId: 1 } as PointerEvent, press);

  const endings: [what: string, end: () => void][] = [
    ['the finger lifts', () => key.dispatchEvent(new Event('pointerup'))],
    ['the touch is cancelled', () => key.dispatchEvent(new Event('pointercancel'))],
    ['another window comes up', () => window.dispatchEvent(new Event('blur'))],
    ['the application is put away', () => document.dispatchEvent(new Event('visibilitychange'))],
    ['the page is left', () => page.dispatchEvent(new Event('ionViewWillLeave'))],
    ['another key is held', () => hold(() => undefined)()],
  ];
  it.each(endings)('acts at once and every 700 ms, until %s', async (_what, end) => {
    hold();
    expect(presses).toBe(1);
    await vi.advanceTimersByTimeAsync(1500);
    expect(presses).toBe(3);
    end();
    await vi.advanceTimersByTimeAsync(5000);
    expect(presses).toBe(3);
  });

  it('gives up when a press has failed', async () => {
    hold(async () => ++presses < 2);
    await vi.advanceTimersByTimeAsync(5000);
    expect(presses).toBe(2);
  });
});
