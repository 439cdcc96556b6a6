/*
 * Checks the guards against repeated taps and late answers by keeping the callbacks and calling
 * them by hand, so the test fixes the order of the answers.
 */
import { signal } from '@angular/core';
import { Err, Ok } from '../model/http-error';
import { lastChoice, newestOnly, oneRequest } from './attempts';

it('sends nothing until all is done, and again after a failure', async () => {
  const removal = oneRequest();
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
  // The request has succeeded, but the async done callback has not settled yet, so busy stays true
  // and the next tap sends nothing.
  sent[1]![0]('gone');
  tap();
  expect([answers, sent.length]).toEqual([['gone'], 2]);
  await vi.waitFor(() => expect(removal.busy()).toBe(false));
});

it('drops what an earlier attempt still answers', () => {
  const newest = newestOnly();
  const shown: string[] = [];
  const attempts = [1, 2].map(() => newest((answer: string) => shown.push(answer)));
  attempts[1]!('new');
  attempts[0]!('old');
  expect(shown).toEqual(['new']);
});

describe('the last of several quick choices', () => {
  // 2 is not sent, because 3 replaces it while 1 is under way. With yes then no, 1 was agreed and
  // the refusal of 3 returns to it; after two refusals the initial 0 comes back.
  const cases: [answers: ('yes' | 'no')[], sent: number[], shown: number][] = [
    [['yes', 'yes'], [1, 3], 3],
    [['yes', 'no'], [1, 3], 1],
    [['no', 'yes'], [1, 3], 3],
    [['no', 'no'], [1, 3], 0],
  ];
  it.each(cases)('with the answers %j sends %j and shows %i', (answers, expected, end) => {
    const shown = signal(0);
    const sent: number[] = [];
    let answer: (() => void)[] = [];
    const choose = lastChoice(shown, (value, ok, err) => {
      sent.push(value);
      answer = [() => ok(value), () => err()];
    });
    for (const value of [1, 2, 3]) choose(value);
    expect([sent, shown()]).toEqual([[1], 3]);
    // Each send overwrites answer, so the second turn answers the request for 3 that the first
    // turn set off.
    for (const each of answers) answer[each === 'yes' ? 0 : 1]!();
    expect([sent, shown()]).toEqual([expected, end]);
  });
});
