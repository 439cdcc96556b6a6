/*
 * Queues a burst of items that each block for 3 ms and checks that it is split into slices without
 * losing the order.
 */
import { timeSliced } from './time-sliced';

it('handles all items in order and leaves time for other tasks', async () => {
  const handled: number[] = [];
  const take = timeSliced((item: number) => {
    const end = performance.now() + 3;
    while (performance.now() < end);
    handled.push(item);
  });
  const burst = Array.from({ length: 20 }, (_, item) => item);
  burst.forEach(take);
  await new Promise((tap) => setTimeout(tap, 1));
  // An 8 ms slice has room for about three items, started at 0, 3 and 6 ms.
  expect(handled.length).toBeLessThan(10);
  await vi.waitFor(() => expect(handled).toEqual(burst));
});
