/*
 * Starts three tasks at once, of which the first takes longest and the second rejects. Without the
 * queue, b and c would start before a ends, so the order of the log shows the waiting.
 */
import { taskQueue } from './task-queue';

it('runs one task at a time, in order, also after a failure', async () => {
  const log: string[] = [];
  const run = taskQueue();
  const task = (name: string, ms: number) => async () => {
    log.push(`${name} starts`);
    await new Promise((done) => setTimeout(done, ms));
    log.push(`${name} ends`);
    if (name === 'b') throw new Error(name);
    return name;
  };
  const results = await Promise.allSettled([
    run(task('a', 5)),
    run(task('b', 0)),
    run(task('c', 0)),
  ]);
  expect(log).toEqual(['a starts', 'a ends', 'b starts', 'b ends', 'c starts', 'c ends']);
  expect(results).toMatchObject([
    { value: 'a' },
    { status: 'rejected', reason: new Error('b') },
    { value: 'c' },
  ]);
});
