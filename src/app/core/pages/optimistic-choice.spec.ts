import { signal } from '@angular/core';
import { makeErrObj } from '../model/http-error';
import { optimisticChoice } from './optimistic-choice';

type Answer = 'yes' | 'no' | 'lost';

describe('the last of several quick choices', () => {
  const cases: [answers: Answer[], sent: number[], shown: number][] = [
    [['yes', 'yes'], [1, 3], 3],
    [['yes', 'no'], [1, 3], 1],
    [['no', 'yes'], [1, 3], 3],
    [['no', 'no'], [1, 3], 0],
    // Without an answer the cloud may have agreed all the same.
    [['yes', 'lost'], [1, 3], 3],
    [['lost', 'no'], [1, 3], 1],
  ];
  it.each(cases)('with the answers %j sends %j and shows %i', (answers, expected, end) => {
    const value = signal<number | undefined>(0);
    let stored = 0;
    const load = (ended = () => undefined as void) => {
      value.set(stored);
      ended();
    };
    const sent: number[] = [];
    let reply: Record<Answer, () => void>;
    const choose = optimisticChoice(
      { value, markChanged: () => undefined, load },
      (choice, ok, err) => {
        sent.push(choice);
        const agree = () => (stored = choice);
        reply = {
          yes: () => ok(agree()),
          no: () => err({ status: 500 }),
          lost: () => {
            agree();
            err(makeErrObj());
          },
        };
      },
    );
    const shown = () => choose.wanted() ?? value();
    for (const choice of [1, 2, 3]) choose(choice);
    expect([sent, shown()]).toEqual([[1], 3]);
    for (const answer of answers) reply![answer]();
    expect([sent, shown()]).toEqual([expected, end]);
  });
});
