/*
 * Checks that the two conversions undo each other for 2 to 100 steps, and which step a value
 * between two steps gives.
 */
import { fromDimmVal, toDimmVal } from './dimmer';

describe('dimmer values', () => {
  it('convert back to the same step, also without their fraction', () => {
    for (let steps = 2; steps <= 100; steps++) {
      for (let step = 1; step <= steps; step++) {
        // With 100 steps, step 99 has the value that stands for the maximum.
        if (step === 99 && steps === 100) continue;
        const value = toDimmVal(step, steps);
        // With 3 steps, step 2 is sent as 66.67 and may come back as 66: 67 * 3 / 100 = 2.01,
        // rounded up to 3, less 1 is step 2 again.
        const converted = [fromDimmVal(value, steps), fromDimmVal(Math.floor(value), steps)];
        expect(converted, `step ${step} of ${steps}`).toEqual([step, step]);
      }
    }
  });

  it('are per cent, with 99 as the maximum', () => {
    expect([1, 2, 3, 4, 5].map((step) => toDimmVal(step, 5))).toEqual([20, 40, 60, 80, 99]);
    expect(toDimmVal(2, 3)).toBeCloseTo(66.667, 3);
  });

  // A value between two steps counts as the lower one, but at least as step 1: 19 with 5 steps
  // gives 20 * 5 / 100 - 1 = 0, which is raised to 1.
  const reported: [value: number, steps: number, step: number][] = [
    [0, 5, 1],
    [19, 5, 1],
    [59, 5, 2],
    [95, 5, 4],
    [99, 5, 5],
    [100, 5, 5],
    [66, 3, 2],
  ];
  it.each(reported)('converts %s of a dimmer with %s steps to step %s', (value, steps, step) => {
    expect(fromDimmVal(value, steps)).toBe(step);
  });
});
