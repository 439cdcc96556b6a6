/*
 * Drives a paged list by hand: `open` records each page request instead of answering it, and the
 * test later responds or fails in the order it wants. That makes late answers, failures and
 * retries reproducible without a server. Items are single letters, so a whole list can be compared
 * as one string.
 */
import { TestBed } from '@angular/core/testing';
import { EventsService } from '../events.service';
import { Err, Ok } from '../model/http-error';
import { pagedData } from './paged-data';

interface Item {
  _id: string;
}

interface Request {
  offset: number;
  respond: (ids: string) => void;
  fail: Err;
}

function open() {
  const requests: Request[] = [];
  // Each letter becomes an item: `abc` is a full page of three, and an empty string is an empty
  // page.
  const loadPage = (_limit: number, offset: number, ok: Ok<Item[]>, fail: Err) =>
    requests.push({ offset, respond: (ids) => ok([...ids].map((_id) => ({ _id }))), fail });
  const list = TestBed.runInInjectionContext(() => pagedData<Item>(loadPage, { pageSize: 3 }));
  const shown = () =>
    list
      .items()
      .map(({ _id }) => _id)
      .join('');
  return { list, requests, shown };
}

it('loads the next page, and shows items that have moved there only once', () => {
  const { list, requests, shown } = open();
  list.load();
  requests[0]!.respond('abc');
  list.loadMore();
  requests[1]!.respond('cd');
  // The second page repeats `c`, which is dropped by its id. Two items are fewer than the page
  // size, yet only an empty page counts as the end.
  expect([shown(), list.isAtEnd()]).toEqual(['abcd', false]);
  list.loadMore();
  requests[2]!.respond('');
  expect([shown(), list.isAtEnd()]).toEqual(['abcd', true]);
  expect(requests.map(({ offset }) => offset)).toEqual([0, 3, 6]);
});

it('ignores pages that were requested before the list was loaded again', () => {
  const { list, requests, shown } = open();
  list.load();
  requests[0]!.respond('abc');
  list.loadMore();
  list.load();
  requests[1]!.respond('def');
  // The late `def` belongs to the list before the second `load`, which has already emptied the
  // items.
  expect(shown()).toBe('');
  requests[2]!.respond('xyz');
  list.loadMore();
  expect([shown(), requests[3]!.offset]).toEqual(['xyz', 3]);
});

it('keeps its items when a page fails, and loads that page when the cloud is back', async () => {
  const { list, requests, shown } = open();
  list.load();
  requests[0]!.respond('abc');
  list.loadMore();
  requests[1]!.fail();
  expect([shown(), list.status()]).toEqual(['abc', 'failed']);
  TestBed.inject(EventsService).publish('wubo_internet', 'online');
  // A timer fires after the queued microtasks, so a retry put off by `queueMicrotask` has been
  // requested by then.
  await new Promise((done) => setTimeout(done));
  requests[2]!.respond('def');
  expect([shown(), requests[2]!.offset, list.status()]).toEqual(['abcdef', 3, 'loaded']);
});

it('continues with the items of another screen without changing them', () => {
  const { list, requests, shown } = open();
  const known = [{ _id: 'a' }, { _id: 'b' }];
  list.startWith(known, 20);
  // The offset is first set to 20 - 3 = 17, and taking in the given items adds 3 again. No request
  // is made for them.
  expect([shown(), list.isAtEnd(), list.status(), requests]).toEqual(['ab', false, 'loaded', []]);
  list.loadMore();
  requests[0]!.fail();
  list.loadMore();
  requests[1]!.respond('cd');
  expect([shown(), known.length]).toEqual(['abcd', 2]);
  // A failed page does not move the offset, so the retry asks for 20 again.
  expect(requests.map(({ offset }) => offset)).toEqual([20, 20]);
});
