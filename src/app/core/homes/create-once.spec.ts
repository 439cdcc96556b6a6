/*
 * Checks `createOnce` against a cloud that is just an array, and `matchesContent` against a table
 * of pairs. `open` builds the fixture: each `make` call decides whether the record is added and
 * how the request ends, while `log` collects the requests, new ids and failures in order.
 */
import { TestBed } from '@angular/core/testing';
import { Err, Ok } from '../model/http-error';
import { DataService } from '../rest/data.service';
import { createOnce, matchesContent } from './create-once';

interface Scene {
  _id: string;
  name: string;
}

function open() {
  // The known record is also called "Party", so only its id keeps it from being taken for the new
  // one.
  const cloud: Scene[] = [{ _id: 'old', name: 'Party' }];
  const log: string[] = [];
  let lists = true;
  TestBed.configureTestingModule({ providers: [{ provide: DataService, useValue: {} }] });
  const making = TestBed.runInInjectionContext(() =>
    createOnce<Scene>(
      () => [cloud[0]!],
      (_ds, ok, err) => (lists ? ok([...cloud]) : err({ status: 0 })),
    ),
  );
  /** What becomes of the request that makes the record. */
  const make = async (
    name: string,
    ending: (make: () => string, ok: Ok<string>, err: Err) => void,
  ) => {
    making.send(
      { name },
      (ok, err) => {
        const add = () => {
          const _id = `new-${cloud.length}`;
          cloud.push({ _id, name });
          return _id;
        };
        log.push('asked');
        ending(add, ok, err);
      },
      (id) => log.push(id),
      () => log.push('failed'),
    );
    // The log is complete only once the attempt, with any look at the list, has ended.
    await vi.waitFor(() => expect(making.busy()).toBe(false));
  };
  return { make, log, listing: (now: boolean) => (lists = now) };
}

const unanswered = { status: 0 };

it('takes the record that a lost answer made for done, and makes no second one', async () => {
  const { make, log, listing } = open();
  await make('Party', (add, _ok, err) => (add(), err(unanswered)));
  expect(log).toEqual(['asked', 'new-1']);

  log.length = 0;
  listing(false);
  // The record new-2 is made, but neither the answer nor the list gets through, so the outcome
  // stays open.
  await make('Movie', (add, _ok, err) => (add(), err(unanswered)));
  // The list is read first and fails again, hence "failed" without a second "asked".
  await make('Movie', (add, ok) => ok(add()));
  expect(log).toEqual(['asked', 'failed', 'failed']);
  listing(true);
  // Now the list shows new-2, and its id is reported without another request. new-1 is not among
  // the ids known before either, but its name differs.
  await make('Movie', (add, ok) => ok(add()));
  expect(log).toEqual(['asked', 'failed', 'failed', 'new-2']);
});

it('asks again when nothing was made, or something else is wanted by now', async () => {
  const { make, log } = open();
  await make('Party', (_add, _ok, err) => err(unanswered));
  await make('Party', (add, ok) => ok(add()));
  expect(log).toEqual(['asked', 'failed', 'asked', 'new-1']);
  // An answer is an answer.
  await make('Party', (_add, _ok, err) => err({ status: 400 }));
  // The list holds new-1 with the same name, so looking there would have reported success; status
  // 400 ends the attempt at once.
  expect(log.slice(4)).toEqual(['asked', 'failed']);
});

// "07" equals 7 as a number, a null or a field absent from the record is passed over, and lists
// must have equal lengths. Differing names both become NaN, which never equals itself.
it.each([
  [{ room_id: { _id: 'study', name: 'Study' } }, { room_id: 'study' }, true],
  [{ hour: '07', args: { white: '153.00' } }, { hour: 7, args: { white: 153, color: null } }, true],
  [{ days: [1, 2] }, { days: [1, 2], key: 5 }, true],
  [{ days: [1, 2] }, { days: [1] }, false],
  [{ actions: [{ _id: 'a', on: true }] }, { actions: [{ on: false }] }, false],
  [{ name: 'Party' }, { name: 'Movie' }, false],
])('finds %o to say what %o says: %s', (record, sent, isSame) => {
  expect(matchesContent(record, sent)).toBe(isSame);
});
