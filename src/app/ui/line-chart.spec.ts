import { findGridStep } from './line-chart';

// Compared loosely, since a step such as 4 * 0.1 is a floating point product.
it.each([
  [0.3, 4, 0.1],
  [0.78, 3, 0.4],
  [0.16, 3, 0.08],
  [12, 3, 6],
  [0, 3, 1],
])('a scale up to %d with at most %d labels has steps of %d', (highest, count, step) => {
  expect(findGridStep(highest, count)).toBeCloseTo(step);
});
