import { TestBed } from '@angular/core/testing';
import { EventsService } from '../events.service';
import { Err, Ok } from '../model/http-error';
import { pagedData } from './paged-data';

interface Item {
  _id: string;
}

interface Asked {
  offset: number;
  answer: (ids: string) => void;
  fail: Err;
}

function open() {
  const asked: Asked[] = [];
  const read = (_limit: number, offset: number, ok: Ok<Item[]>, fail: Err) =>
    asked.push({ offset, answer: (ids) => ok([...ids].map((_id) => ({ _id }))), fail });
  const list = TestBed.runInInjectionContext(() => pagedData<Item>(read, { length: 3 }));
  const shown = () =>
    list
      .items()
      .map(({ _id }) => _id)
      .join('');
  return { list, asked, shown };
}

it('reads on where it stopped, and shows once what has moved onto the next page', () => {
  const { list, asked, shown } = open();
  list.load();
  asked[0]!.answer('abc');
  list.loadMore();
  asked[1]!.answer('cd');
  expect([shown(), list.isAtEnd()]).toEqual(['abcd', false]);
  list.loadMore();
  asked[2]!.answer('');
  expect([shown(), list.isAtEnd()]).toEqual(['abcd', true]);
  expect(asked.map(({ offset }) => offset)).toEqual([0, 3, 6]);
});

it('takes no page of the list that was there before it was begun anew', () => {
  const { list, asked, shown } = open();
  list.load();
  asked[0]!.answer('abc');
  list.loadMore();
  list.load();
  asked[1]!.answer('def');
  expect(shown()).toBe('');
  asked[2]!.answer('xyz');
  list.loadMore();
  expect([shown(), asked[3]!.offset]).toEqual(['xyz', 3]);
});

it('keeps what it has when a page fails, and asks for that page again when the cloud is back', async () => {
  const { list, asked, shown } = open();
  list.load();
  asked[0]!.answer('abc');
  list.loadMore();
  asked[1]!.fail();
  expect([shown(), list.status()]).toEqual(['abc', 'failed']);
  TestBed.inject(EventsService).publish('wubo_internet', 'online');
  await new Promise((done) => setTimeout(done));
  asked[2]!.answer('def');
  expect([shown(), asked[2]!.offset, list.status()]).toEqual(['abcdef', 3, 'read']);
});

it('goes on from what another screen has read, of which it keeps a list of its own', () => {
  const { list, asked, shown } = open();
  const known = [{ _id: 'a' }, { _id: 'b' }];
  list.startWith(known, 20);
  expect([shown(), list.isAtEnd(), list.status(), asked]).toEqual(['ab', false, 'read', []]);
  list.loadMore();
  asked[0]!.fail();
  list.loadMore();
  asked[1]!.answer('cd');
  expect([shown(), known.length]).toEqual(['abcd', 2]);
  expect(asked.map(({ offset }) => offset)).toEqual([20, 20]);
});
