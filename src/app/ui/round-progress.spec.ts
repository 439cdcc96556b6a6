/*
 * Checks the drawn arc and the emitted values of the ring while fake timers drive its frames. The
 * helper for inputs also runs a tick, because the effect that starts an animation runs only after
 * rendering.
 */
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { RoundProgressComponent } from './round-progress';

describe('RoundProgressComponent', () => {
  let ring: ComponentFixture<RoundProgressComponent>;
  let drawn: number[];
  const set = (inputs: Record<string, unknown>) => {
    for (const [name, value] of Object.entries(inputs)) ring.componentRef.setInput(name, value);
    TestBed.tick();
  };
  const arc = () => (ring.nativeElement as Element).querySelector('path')!;
  /** End point of the arc. */
  const end = () =>
    arc()
      .getAttribute('d')!
      .split(' ')
      .slice(-2)
      .map((text) => Math.round(Number(text)));

  beforeEach(() => {
    vi.useFakeTimers();
    ring = TestBed.createComponent(RoundProgressComponent);
    drawn = [];
    ring.componentInstance.onRender.subscribe((value) => drawn.push(value));
    // The line's centre lies at 50 - 20 / 2 = 40 from the middle of the ring, so the arc starts at
    // (50, 10).
    set({ max: 100, radius: 50, stroke: 20, duration: 100, animation: 'linearEase' });
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  // A quarter turn ends at the right, at (50 + 40, 50). A value of 150 is limited to 100 and ends
  // where it began.
  it.each([
    ['a quarter', 25, [90, 50]],
    ['more than all', 150, [50, 10]],
  ])('grows to %s', (_, current, expected) => {
    set({ current });
    vi.advanceTimersByTime(200);
    expect(end()).toEqual(expected);
    expect(drawn[0]).toBeLessThan(drawn.at(-1)!);
    expect(drawn.at(-1)).toBe(Math.min(current, 100));
  });

  it.each([undefined, 0, -5])('draws no arc for %s', (current) => {
    set({ current });
    vi.advanceTimersByTime(200);
    expect(arc().getAttribute('d')).toBe('');
  });

  it('continues from the previous value when a new one arrives', () => {
    set({ current: 80 });
    vi.advanceTimersByTime(50);
    set({ current: 50, animationDelay: 0 });
    // Leaves only the frames of the second animation to be checked.
    drawn.length = 0;
    vi.advanceTimersByTime(300);
    // The second animation starts from 80, the previous target, although the first had only drawn
    // about 40 by then.
    expect(drawn[0]).toBeGreaterThan(60);
    // A leftover frame of the first animation would break the falling order.
    expect(drawn).toEqual(drawn.toSorted((a, b) => b - a));
    expect(drawn.at(-1)).toBe(50);
  });

  it('stops drawing when it is destroyed', () => {
    const warned = vi.spyOn(console, 'warn').mockReturnValue();
    set({ current: 80, animationDelay: 100 });
    // Both animations are still waiting for their delay when the ring is destroyed. An output that
    // emits after that logs a warning.
    set({ current: 50 });
    ring.destroy();
    vi.advanceTimersByTime(400);
    expect(warned).not.toHaveBeenCalled();
  });

  it('is grey while off, otherwise in its colour or the gradient', () => {
    const stroke = () => arc().style.stroke;
    set({ color: 'red' });
    expect(stroke()).toBe('rgb(95, 95, 95)');
    set({ on: true });
    expect(stroke()).toContain('#linear');
    set({ disableGradient: true });
    expect(stroke()).toBe('red');
  });
});
