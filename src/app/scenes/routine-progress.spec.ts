/*
 * Checks that an action counts only once its minute has passed: at 12:00 one of three is done, at
 * 12:01 two are, and an empty routine gives 0.
 */
import { SceneAction } from '../core/model/scene';
import { routineProgress } from './routine-progress';

const at = (...times: [hour: number, mins: number][]) => ({
  actions: times.map(([hour, mins]) => ({ hour, mins }) as SceneAction),
});
const day = at([7, 0], [12, 0], [22, 0]);

it.each([
  [day, 12, 0, 33.3],
  [day, 12, 1, 66.7],
  [day, 23, 0, 100],
  [at(), 12, 0, 0],
])('%j at %i:%i has a progress of %d per cent', (routine, hours, minutes, progress) => {
  expect(routineProgress(routine, new Date(2027, 2, 10, hours, minutes))).toBeCloseTo(progress, 1);
});
