/*
 * Drives the request guards by hand: the callbacks are kept and called later, in an order the
 * tests choose.
 */
import { Err, Ok } from '../model/http-error';
import { latestOnly, exclusiveRequest } from './exclusive-request';

it('sends nothing while busy, and again after a failure', async () => {
  const request = exclusiveRequest();
  const sent: [Ok<string>, Err][] = [];
  const answers: string[] = [];
  const tap = () =>
    request.send<string>(
      (ok, err) => sent.push([ok, err]),
      async (answer) => answers.push(answer),
    );
  tap();
  tap();
  expect(sent).toHaveLength(1);
  // Calling the error callback ends the first request, so the next tap sends the second.
  sent[0]![1]();
  tap();
  expect([sent.length, request.busy()]).toEqual([2, true]);
  sent[1]![0]('gone');
  // This tap is dropped although the answer has arrived: `done` is async, and the request stays
  // busy until its promise settles.
  tap();
  expect([answers, sent.length]).toEqual([['gone'], 2]);
  await vi.waitFor(() => expect(request.busy()).toBe(false));
});

it('is not busy after an error in the request', async () => {
  const request = exclusiveRequest();
  const failed = vi.fn();
  // `send` returns nothing to await, so the rejection is caught as a global error event.
  const reported = new Promise<string>((done) => {
    const onError = (event: ErrorEvent) => {
      event.preventDefault();
      done(event.message);
    };
    addEventListener('error', onError, { once: true });
  });
  const fail = () => Promise.reject(new Error('broken'));
  request.send(fail, () => undefined, failed);
  expect(await reported).toContain('broken');
  expect([request.busy(), failed.mock.calls.length]).toEqual([false, 1]);
});

it('ignores the response to an earlier request', () => {
  const ifLatest = latestOnly();
  const responses: string[] = [];
  // Both are wrapped before either is called, so 'old' has number 1 while the latest is 2.
  const handlers = [1, 2].map(() => ifLatest((response: string) => responses.push(response)));
  handlers[1]!('new');
  handlers[0]!('old');
  expect(responses).toEqual(['new']);
});
