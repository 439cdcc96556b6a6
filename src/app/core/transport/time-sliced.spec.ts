import { timeSliced } from './time-sliced';

it('hands on a burst whole and in order, and lets others have their turn meanwhile', async () => {
  const handled: number[] = [];
  const take = timeSliced((item: number) => {
    const end = performance.now() + 3;
    while (performance.now() < end);
    handled.push(item);
  });
  const burst = Array.from({ length: 20 }, (_, item) => item);
  burst.forEach(take);
  await new Promise((tap) => setTimeout(tap, 1));
  expect(handled.length).toBeLessThan(10);
  await vi.waitFor(() => expect(handled).toEqual(burst));
});
