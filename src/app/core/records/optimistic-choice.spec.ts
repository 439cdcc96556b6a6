/*
 * Drives `optimisticChoice` for the record 'lamp' against a fake cloud that the tests answer by
 * hand. `open` keeps the state: `stored` is what the cloud holds, `value` what the page has loaded
 * or been told, `sent` the choices that reached the cloud. A test chooses first and then answers
 * the request in flight, since `respond` is unset until something has been sent.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Say } from '../dialogs/say.service';
import { makeErrObj } from '../model/http-error';
import { DataService } from '../rest/data.service';
import { Write } from '../rest/write';
import { WriteQueue } from '../rest/write-queue';
import { optimisticChoice } from './optimistic-choice';

type Response = 'accepted' | 'refused' | 'lost';

function open() {
  TestBed.configureTestingModule({
    providers: [
      { provide: DataService, useValue: { withOptions: () => ({}) } },
      { provide: Say, useValue: {} },
    ],
  });
  const value = signal(0);
  let stored = 0;
  const load = (onEnd?: (isLoaded: boolean) => void) => {
    value.set(stored);
    onEnd?.(true);
  };
  const sent: number[] = [];
  const saved: number[] = [];
  // Belongs to the latest send, which overwrites it, so a request has to be answered before the
  // next one goes out.
  let respond: Record<Response, () => void>;
  const choose = TestBed.runInInjectionContext(() =>
    optimisticChoice<number>(
      { load },
      {
        send(_cloud, _id, choice, ok, err) {
          sent.push(choice);
          respond = {
            accepted: () => ok((stored = choice)),
            refused: () => err({ status: 500 }),
            lost: () => {
              stored = choice;
              err(makeErrObj());
            },
          };
        },
        onAccepted(_id, choice, isLatest) {
          value.set(choice);
          if (isLatest) saved.push(choice);
        },
      },
    ),
  );
  return {
    choose: (choice: number) => choose('lamp', choice),
    respond: async (response: Response) => {
      respond[response]();
      // The timer fires after the promise callbacks that are already due, so the queue can send
      // the next choice before the test goes on.
      await new Promise((done) => setTimeout(done));
    },
    shown: () => choose.pending('lamp') ?? value(),
    sent,
    saved,
  };
}

describe('optimisticChoice', () => {
  // Two responses are enough for three choices, because 2 is replaced before its turn and never
  // sent. With accepted and refused, 1 is stored but is no longer the latest, so it is not
  // reported; then 3 fails, its pending entry is cleared and the reload shows 1.
  const cases: [responses: Response[], shown: number, saved: number[]][] = [
    [['accepted', 'accepted'], 3, [3]],
    [['accepted', 'refused'], 1, []],
    [['refused', 'accepted'], 3, [3]],
    [['refused', 'refused'], 0, []],
    // The cloud may have accepted a choice whose response was lost.
    [['accepted', 'lost'], 3, []],
    [['lost', 'refused'], 1, []],
  ];
  it.each(cases)(
    'with the responses %j shows %i and reports %j',
    async (responses, end, reported) => {
      const { choose, respond, shown, sent, saved } = open();
      for (const choice of [1, 2, 3]) choose(choice);
      expect([sent, shown()]).toEqual([[1], 3]);
      for (const response of responses) await respond(response);
      expect([sent, shown(), saved]).toEqual([[1, 3], end, reported]);
    },
  );

  it('waits for an edit of the record, and ends when the user signs out', async () => {
    const { choose, respond, shown, sent } = open();
    const writes = TestBed.inject(WriteQueue);
    const edit = Promise.withResolvers<void>();
    void writes.run(['lamp'], new Write(), () => edit.promise);
    choose(1);
    expect([sent, shown()]).toEqual([[], 1]);
    edit.resolve();
    await vi.waitFor(() => expect(sent).toEqual([1]));
    choose(2);
    writes.clear();
    await respond('accepted');
    // The cloud has stored 1 by now, so `onAccepted` or a reload would show 1; 0 means that
    // neither followed the sign-out.
    expect([sent, shown()]).toEqual([[1], 0]);
  });
});
