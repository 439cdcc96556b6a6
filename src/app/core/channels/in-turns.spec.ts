/*
 * Runs the queue on real timers, with slow items and then with many quick ones.
 */
import { inTurns } from './in-turns';

it('hands on a burst whole and in order, and lets others have their turn meanwhile', async () => {
  const handled: number[] = [];
  const take = inTurns((item: number) => {
    const end = performance.now() + 3;
    while (performance.now() < end);
    handled.push(item);
  });
  const burst = Array.from({ length: 20 }, (_, item) => item);
  burst.forEach(take);
  // Items of 3 ms fill a turn of 8 ms after three.
  await new Promise((tap) => setTimeout(tap, 1));
  expect(handled.length).toBeLessThan(10);
  await vi.waitFor(() => expect(handled).toEqual(burst));
});

it('makes up for a jam', async () => {
  let handled = 0;
  const take = inTurns(() => handled++);
  // With 16 items per 16 ms pause this would take two seconds; a backlog over 64 drops the pause.
  for (let item = 0; item < 2000; item++) take(item);
  await vi.waitFor(() => expect(handled).toBe(2000), { timeout: 500 });
});
