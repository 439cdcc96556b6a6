/*
 * Tests when `ListEnd` emits, with a stub in place of the browser's IntersectionObserver whose
 * callback the test calls by hand.
 */
import { TestBed } from '@angular/core/testing';
import { ListEnd } from './scroll-rows';

describe('ListEnd', () => {
  // Each inner array is one call of the callback. In the last case the end is near at first, then
  // leaves and returns within a single report, which counts as a return.
  const cases: [onlyOnReturn: boolean, reports: boolean[][], emitted: number][] = [
    [false, [[true]], 1],
    [false, [[false], [true]], 1],
    [false, [[false, true]], 1],
    [false, [[true, false]], 0],
    [true, [[true]], 0],
    [true, [[true], [false, true]], 1],
  ];
  it.each(cases)(
    'with onlyOnReturn %s and intersections %j emits %i times',
    async (onlyOnReturn, reports, emitted) => {
      let report!: (entries: { isIntersecting: boolean }[]) => void;
      // Has to be in place before the component is created, because `ListEnd` constructs its
      // observer in its constructor.
      vi.stubGlobal(
        'IntersectionObserver',
        class {
          constructor(callback: typeof report) {
            report = callback;
          }
          observe = () => undefined;
          disconnect = () => undefined;
        },
      );
      const fixture = TestBed.createComponent(ListEnd);
      fixture.componentRef.setInput('onlyOnReturn', onlyOnReturn);
      const approached = vi.fn();
      fixture.componentInstance.approached.subscribe(approached);
      await fixture.whenStable();
      for (const entries of reports) report(entries.map((isIntersecting) => ({ isIntersecting })));
      expect(approached).toHaveBeenCalledTimes(emitted);
      vi.unstubAllGlobals();
    },
  );
});
