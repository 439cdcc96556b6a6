import { signal, Signal } from '@angular/core';
import { Err, Ok } from '../model/http-error';
import { Reading, reading } from './reading';

/** Asks for one page of a list; `loader` is for whoever waits before an empty screen. */
export type ReadPage<Item> = (
  limit: number,
  offset: number,
  ok: Ok<Item[]>,
  err: Err,
  loader: boolean,
) => void;

export interface Paging<Item> {
  /** All that was read since the list was begun. */
  readonly items: Signal<readonly Item[]>;
  readonly state: Reading<Item[]>['state'];
  /** Nothing follows. */
  readonly hasEnded: Signal<boolean>;
  /** Begins the list anew, and drops what is still under way. */
  readonly load: (loader?: boolean) => void;
  /** Begins with what another screen has read already; the rest follows from `next` on. */
  readonly begin: (known: readonly Item[], next: number) => void;
  /** Reads the next page, or again the one that failed. */
  readonly readOn: (loader?: boolean) => void;
  /** Reads anew all that stands there, which keeps its place until the answer has come. */
  readonly renew: () => void;
}

interface Options<Item> {
  length: number;
  /** Whether a page is the last one; unless told otherwise an empty one is. */
  isLast?: (page: readonly Item[]) => boolean;
  /** Goes on with each page, when it stands in the list. */
  taken?: () => void;
}

const idOf = (item: unknown) => (Object(item) as { _id?: unknown })._id;

/**
 * A list that is read from the cloud page by page; `ui-next-page` reads on as the user scrolls. Answers
 * to what was asked before the list was begun anew are dropped.
 */
export function paging<Item>(
  read: ReadPage<Item>,
  { length, isLast = (page) => !page.length, taken }: Options<Item>,
): Paging<Item> {
  const items = signal<readonly Item[]>([]);
  const hasEnded = signal(false);
  let offset = 0;
  let withLoader = true;
  let known: Item[] | undefined;

  const page = reading<Item[]>(
    (ok, err) => (known ? ok(known) : read(length, offset, ok, err, withLoader)),
    (found) => {
      offset += length;
      hasEnded.set(!known && isLast(found));
      known = undefined;
      // What is new at the head of the list moves the rest onto the next page.
      const shown = new Set(items().map(idOf));
      const added = found.filter((item) => !idOf(item) || !shown.has(idOf(item)));
      items.update((all) => [...all, ...added]);
      taken?.();
    },
  );
  const readOn = (loader = true) => {
    withLoader = loader;
    page.forget();
    page.load();
  };
  const load = (loader = true) => {
    offset = 0;
    known = undefined;
    hasEnded.set(false);
    items.set([]);
    readOn(loader);
  };
  const begin = (first: readonly Item[], next: number) => {
    items.set([]);
    known = [...first];
    offset = next - length;
    readOn(false);
  };
  const renew = () => {
    const [before, next] = [items(), offset];
    if (!before.length) return load(false);
    const take = (found: Item[]) => {
      if (items() === before) begin(found, next);
    };
    read(next, 0, take, (failure) => console.info('A list stays as it was', failure), false);
  };
  return { items, hasEnded, state: page.state, load, begin, readOn, renew };
}
