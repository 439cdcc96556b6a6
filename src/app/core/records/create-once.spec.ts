/*
 * Checks that records are created once even if responses get lost, and how records are compared
 * with what was sent. `open` plays the cloud: a test decides for each request whether the record
 * is added and what comes back, and whether the list can be read. The log holds `sent` for each
 * request that really goes out, then the id or `failed`, so a record found without sending shows
 * up as an id alone.
 */
import { TestBed } from '@angular/core/testing';
import { Err, Ok } from '../model/http-error';
import { DataService } from '../rest/data.service';
import { createOnce, isEditSaved, matchesContent } from './create-once';

interface Scene {
  _id: string;
  name: string;
}

/**
 * The phone knows only the record `old`, also named Party. It must not be taken for a new Party.
 */
function open() {
  const cloud: Scene[] = [{ _id: 'old', name: 'Party' }];
  const log: string[] = [];
  let canList = true;
  TestBed.configureTestingModule({ providers: [{ provide: DataService, useValue: {} }] });
  const openPage = () =>
    TestBed.runInInjectionContext(() =>
      createOnce<Scene>(
        () => [cloud[0]!],
        (_ds, ok, err) => (canList ? ok([...cloud]) : err({ status: 0 })),
      ),
    );
  let creation = openPage();
  /** `respond` decides whether the cloud creates the record, and how it responds. */
  const create = async (
    name: string,
    respond: (add: () => string, ok: Ok<string>, err: Err) => void,
  ) => {
    creation.send(
      { name },
      (ok, err) => {
        // The id follows from the number of records: the first one added is `new-1`, the next
        // `new-2`.
        const add = () => {
          const _id = `new-${cloud.length}`;
          cloud.push({ _id, name });
          return _id;
        };
        log.push('sent');
        respond(add, ok, err);
      },
      (id) => log.push(id),
      () => log.push('failed'),
    );
    // `send` returns nothing to wait for, so the end is read from `busy`.
    await vi.waitFor(() => expect(creation.busy()).toBe(false));
  };
  const reopenPage = () => (creation = openPage());
  return { create, log, reopenPage, setCanList: (value: boolean) => (canList = value) };
}

const lostResponse = { status: 0 };

it('recognises a record that was created although the response was lost', async () => {
  const { create, log, setCanList } = open();
  await create('Party', (add, _ok, err) => (add(), err(lostResponse)));
  expect(log).toEqual(['sent', 'new-1']);

  log.length = 0;
  setCanList(false);
  await create('Movie', (add, _ok, err) => (add(), err(lostResponse)));
  await create('Movie', (add, ok) => ok(add()));
  // The second Movie is not sent: its predecessor may have been created, and as long as the list
  // cannot be read, sending could make a duplicate.
  expect(log).toEqual(['sent', 'failed', 'failed']);
  setCanList(true);
  await create('Movie', (add, ok) => ok(add()));
  expect(log).toEqual(['sent', 'failed', 'failed', 'new-2']);
});

it('recognises the record on a new page, when the list could not be read before', async () => {
  const { create, log, reopenPage, setCanList } = open();
  setCanList(false);
  await create('Party', (add, _ok, err) => (add(), err(lostResponse)));
  reopenPage();
  setCanList(true);
  await create('Movie', (add, ok) => ok(add()));
  await create('Party', (add, ok) => ok(add()));
  // Movie has other content and so another key; it is sent at once. Party is found as `new-1` by
  // the new page, because the open creations outlive the old one.
  expect(log).toEqual(['sent', 'failed', 'sent', 'new-2', 'new-1']);
});

it('sends again when no record was created, also after a refusal', async () => {
  const { create, log } = open();
  await create('Party', (_add, _ok, err) => err(lostResponse));
  await create('Party', (add, ok) => ok(add()));
  // The list shows no new Party after the lost response, so the second try is sent.
  expect(log).toEqual(['sent', 'failed', 'sent', 'new-1']);
  await create('Party', (_add, _ok, err) => err({ status: 400 }));
  // The success before has cleared the key, so this counts as a first request. A refusal means
  // that nothing was created; the list is not searched.
  expect(log.slice(4)).toEqual(['sent', 'failed']);
});

it('waits for the same creation of an earlier page, and takes its record', async () => {
  const { create, log, reopenPage } = open();
  const response = Promise.withResolvers<void>();
  // The record is added only when the promise resolves, which keeps the first request open while
  // the second begins.
  const first = create('Party', (add, ok) => void response.promise.then(() => ok(add())));
  await vi.waitFor(() => expect(log).toEqual(['sent']));
  reopenPage();
  const second = create('Party', (add, ok) => ok(add()));
  response.resolve();
  await Promise.all([first, second]);
  expect(log).toEqual(['sent', 'new-1', 'new-1']);
});

// Covers a whole record in place of its id, numbers as texts (`07` equals 7), null, which matches
// anything, and a field the record lacks. Lists must agree in length and, item by item, in order.
it.each([
  [{ room_id: { _id: 'study', name: 'Study' } }, { room_id: 'study' }, true],
  [{ hour: '07', args: { white: '153.00' } }, { hour: 7, args: { white: 153, color: null } }, true],
  [{ days: [1, 2] }, { days: [1, 2], key: 5 }, true],
  [{ days: [1, 2] }, { days: [1] }, false],
  [{ actions: [{ _id: 'a', on: true }] }, { actions: [{ on: false }] }, false],
  [{ name: 'Party' }, { name: 'Movie' }, false],
])('matches %o with %o: %s', (record, content, isMatch) => {
  expect(matchesContent(record, content)).toBe(isMatch);
});

it('considers an edit saved only if no field that was sent is missing', () => {
  const edit = { display_name: 'Lake House', lati: '12.97', longi: '77.59', note: undefined };
  // `lati` and `longi` were sent but are missing. `note` is undefined and would not count.
  expect(isEditSaved({ display_name: 'Lake House' }, edit)).toBe(false);
  expect(isEditSaved({ ...edit, lati: 12.97 }, edit)).toBe(true);
});
