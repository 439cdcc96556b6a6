import { TestBed } from '@angular/core/testing';
import { EventsService } from '../events.service';
import { Err, Ok } from '../model/http-error';
import { cloudData } from './cloud-data';

type Request = [ok: Ok<string>, err: Err];

function open() {
  const requests: Request[] = [];
  const taken: string[] = [];
  const list = TestBed.runInInjectionContext(() =>
    cloudData<string>(
      (...request) => requests.push(request),
      (answer) => taken.push(answer),
    ),
  );
  const shown = () => [list.status(), list.value()];
  return { list, requests, taken, shown };
}

it('keeps what it has, and takes nothing that was asked before or of another home', () => {
  const { list, requests, taken, shown } = open();
  list.load();
  list.load();
  requests[1]![0]('new');
  requests[0]![0]('old');
  requests[0]![1]();
  expect(shown()).toEqual(['read', 'new']);
  list.load();
  requests[2]![1]();
  expect(shown()).toEqual(['read', 'new']);
  list.load();
  list.reset();
  requests[3]![0]('of the home before');
  expect([shown(), taken]).toEqual([['loading', undefined], ['new']]);
});

it('reads again what failed when the cloud is back, unless its page has just done so', async () => {
  const { list, requests, shown } = open();
  const returns = async () => {
    TestBed.inject(EventsService).publish('wubo_internet', 'online');
    await new Promise((done) => setTimeout(done));
  };
  list.load();
  requests[0]![1]();
  expect(shown()).toEqual(['failed', undefined]);
  await returns();
  expect([shown(), requests.length]).toEqual([['loading', undefined], 2]);
  requests[1]![1]();
  TestBed.inject(EventsService).subscribe('wubo_internet', () => queueMicrotask(() => list.load()));
  await returns();
  expect(requests).toHaveLength(3);
  requests[2]![0]('there');
  expect(shown()).toEqual(['read', 'there']);
});
