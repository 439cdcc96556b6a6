/*
 * Makes three quick choices against a simulated cloud and checks what is sent and shown. `stored`
 * is what the cloud holds and `value` what the app knows of it; after a lost response they can
 * differ until `load` runs.
 */
import { signal } from '@angular/core';
import { makeErrObj } from '../model/http-error';
import { optimisticChoice } from './optimistic-choice';

type Response = 'accepted' | 'refused' | 'lost';

describe('optimisticChoice', () => {
  // Choice 2 is never sent, since 3 replaces it while 1 is under way. With 'lost' and 'refused',
  // the cloud stores 1 unseen and refuses 3, and loading then shows 1.
  const cases: [responses: Response[], sent: number[], shown: number][] = [
    [['accepted', 'accepted'], [1, 3], 3],
    [['accepted', 'refused'], [1, 3], 1],
    [['refused', 'accepted'], [1, 3], 3],
    [['refused', 'refused'], [1, 3], 0],
    // The cloud may have accepted a choice whose response was lost.
    [['accepted', 'lost'], [1, 3], 3],
    [['lost', 'refused'], [1, 3], 1],
  ];
  it.each(cases)('with the responses %j sends %j and shows %i', (responses, expected, end) => {
    const value = signal<number | undefined>(0);
    let stored = 0;
    const load = (onEnd?: (isLoaded: boolean) => void) => {
      value.set(stored);
      onEnd?.(true);
    };
    const sent: number[] = [];
    // Each request replaces these callbacks, so a response answers the newest one.
    let respond: Record<Response, () => void>;
    const choose = optimisticChoice(
      { value, markChanged: () => undefined, load },
      (choice, ok, err) => {
        sent.push(choice);
        const accept = () => (stored = choice);
        respond = {
          accepted: () => ok(accept()),
          refused: () => err({ status: 500 }),
          lost: () => {
            accept();
            err(makeErrObj());
          },
        };
      },
    );
    const shown = () => choose.pending() ?? value();
    for (const choice of [1, 2, 3]) choose(choice);
    expect([sent, shown()]).toEqual([[1], 3]);
    for (const response of responses) respond![response]();
    expect([sent, shown()]).toEqual([expected, end]);
  });
});
