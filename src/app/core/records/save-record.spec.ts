/*
 * Tests `recordSaver` with a fake record whose requests wait in `pending` until `execute` carries
 * out the oldest. `stored` is the cloud's copy and `known` the page's, which changes only through
 * `load`, so an edit can build on a result only by loading it first.
 */
import { TestBed } from '@angular/core/testing';
import { Ok } from '../model/http-error';
import { DataService } from '../rest/data.service';
import { SessionService } from '../rest/session.service';
import { WriteQueue } from '../rest/write-queue';
import { recordSaver } from './save-record';

interface Room {
  name: string;
  type: string;
}

function open() {
  TestBed.configureTestingModule({
    providers: [
      { provide: DataService, useValue: { withOptions: () => ({}) } },
      { provide: SessionService, useValue: { watchForChange: () => () => false } },
    ],
  });
  const save = TestBed.runInInjectionContext(() => recordSaver());
  let stored: Room = { name: 'Den', type: 'Hall' };
  let known: Room | undefined;
  const load = (onEnd?: (isLoaded: boolean) => void) => {
    known = stored;
    onEnd?.(true);
  };
  const pending: { content: Room; ok: Ok }[] = [];
  const results: string[] = [];
  return {
    pending,
    results,
    stored: () => stored,
    edit: (changes: Partial<Room>) =>
      save<Room, Room>('den', { load }, () => known, {
        build: (newest) => ({ ...newest, ...changes }),
        send: (_cloud, content, ok) => pending.push({ content, ok }),
      })(
        ({ name, type }) => results.push(`${name} ${type}`),
        (failure) => results.push(failure?.aborted ? 'aborted' : 'failed'),
      ),
    execute: () => {
      const { content, ok } = pending.shift()!;
      // Stored before `ok`, because `ok` ends the write and lets the next edit load the record.
      stored = content;
      ok(undefined);
    },
  };
}

it('applies an edit to the result of the one before', async () => {
  const { edit, execute, pending, stored } = open();
  edit({ name: 'Study' });
  edit({ type: 'Office' });
  await vi.waitFor(() => expect(pending).toHaveLength(1));
  execute();
  // `execute` took the first request out, so a length of 1 now means the second edit. It was built
  // from Study and Hall; built from the record at the start, it would bring back the name Den.
  await vi.waitFor(() => expect(pending).toHaveLength(1));
  execute();
  expect(stored()).toEqual({ name: 'Study', type: 'Office' });
});

it('ends as aborted when the user signs out', async () => {
  const { edit, pending, results } = open();
  edit({ name: 'Study' });
  // The request has to be out before the queue is cleared: an edit that ends without content calls
  // `err` with no failure, which would be listed as 'failed'.
  await vi.waitFor(() => expect(pending).toHaveLength(1));
  TestBed.inject(WriteQueue).clear();
  await vi.waitFor(() => expect(results).toEqual(['aborted']));
});
