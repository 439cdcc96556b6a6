import { TestBed } from '@angular/core/testing';
import { ListEnd } from './scroll-rows';

describe('ListEnd', () => {
  const cases: [again: boolean, moves: boolean[][], told: number][] = [
    [false, [[true]], 1],
    [false, [[false], [true]], 1],
    [false, [[false, true]], 1],
    [false, [[true, false]], 0],
    [true, [[true]], 0],
    [true, [[true], [false, true]], 1],
  ];
  it.each(cases)('again: %s, near: %j, told: %i', async (again, moves, told) => {
    let watch!: (moves: { isIntersecting: boolean }[]) => void;
    vi.stubGlobal(
      'IntersectionObserver',
      class {
        constructor(callback: typeof watch) {
          watch = callback;
        }
        observe = () => undefined;
        disconnect = () => undefined;
      },
    );
    const fixture = TestBed.createComponent(ListEnd);
    fixture.componentRef.setInput('again', again);
    const near = vi.fn();
    fixture.componentInstance.approached.subscribe(near);
    await fixture.whenStable();
    for (const all of moves) watch(all.map((isIntersecting) => ({ isIntersecting })));
    expect(near).toHaveBeenCalledTimes(told);
    vi.unstubAllGlobals();
  });
});
