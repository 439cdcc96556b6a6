import { Err, Ok } from '../model/http-error';
import { latestOnly, exclusiveRequest } from './exclusive-request';

it('sends nothing until all is done, and again after a failure', async () => {
  const removal = exclusiveRequest();
  const sent: [Ok<string>, Err][] = [];
  const answers: string[] = [];
  const tap = () =>
    removal.send<string>(
      (ok, err) => sent.push([ok, err]),
      async (answer) => answers.push(answer),
    );
  tap();
  tap();
  expect(sent).toHaveLength(1);
  sent[0]![1]();
  tap();
  expect([sent.length, removal.busy()]).toEqual([2, true]);
  sent[1]![0]('gone');
  tap();
  expect([answers, sent.length]).toEqual([['gone'], 2]);
  await vi.waitFor(() => expect(removal.busy()).toBe(false));
});

it('drops what an earlier attempt still answers', () => {
  const newest = latestOnly();
  const shown: string[] = [];
  const attempts = [1, 2].map(() => newest((answer: string) => shown.push(answer)));
  attempts[1]!('new');
  attempts[0]!('old');
  expect(shown).toEqual(['new']);
});
