/*
 * Drives cloudData with requests that are only recorded, so each test chooses when and in which
 * order they succeed or fail. Status and value are compared together, since a failure shows as
 * failed only while there is no value.
 */
import { TestBed } from '@angular/core/testing';
import { EventsService } from '../events.service';
import { Err, Ok } from '../model/http-error';
import { cloudData } from './cloud-data';

type Request = [ok: Ok<string>, err: Err];

function open() {
  const requests: Request[] = [];
  const answers: string[] = [];
  const list = TestBed.runInInjectionContext(() =>
    cloudData<string>(
      (...request) => requests.push(request),
      (answer) => answers.push(answer),
    ),
  );
  const shown = () => [list.status(), list.value()];
  return { list, requests, answers, shown };
}

it('keeps its value after a failure, and ignores responses to earlier requests', () => {
  const { list, requests, answers, shown } = open();
  list.load();
  list.load();
  requests[1]![0]('new');
  requests[0]![0]('old');
  // The late failure of a replaced request must not change the status either.
  requests[0]![1]();
  expect(shown()).toEqual(['loaded', 'new']);
  list.load();
  requests[2]![1]();
  expect(shown()).toEqual(['loaded', 'new']);
  list.load();
  list.reset();
  requests[3]![0]('of the previous home');
  expect([shown(), answers]).toEqual([['loading', undefined], ['new']]);
});

it('repeats a failed request when the cloud is back, unless the page has just done so', async () => {
  const { list, requests, shown } = open();
  const bringCloudBack = async () => {
    TestBed.inject(EventsService).publish('wubo_internet', 'online');
    // The timer fires after the queued microtasks, so the deferred repeat has run by then.
    await new Promise((done) => setTimeout(done));
  };
  list.load();
  requests[0]![1]();
  expect(shown()).toEqual(['failed', undefined]);
  await bringCloudBack();
  expect([shown(), requests.length]).toEqual([['loading', undefined], 2]);
  requests[1]![1]();
  // Plays a page that loads again by itself: its load clears the failure, so the repeat is skipped
  // and the count is 3, not 4.
  TestBed.inject(EventsService).subscribe('wubo_internet', () => queueMicrotask(() => list.load()));
  await bringCloudBack();
  expect(requests).toHaveLength(3);
  requests[2]![0]('there');
  expect(shown()).toEqual(['loaded', 'there']);
});
