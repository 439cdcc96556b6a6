import { signal, Signal } from '@angular/core';
import { Err, Ok } from '../model/http-error';
import { CloudData, cloudData } from './cloud-data';

/** Asks for one page of a list; `loader` is for whoever waits before an empty screen. */
export type LoadPage<Item> = (
  limit: number,
  offset: number,
  ok: Ok<Item[]>,
  err: Err,
  loader: boolean,
) => void;

export interface PagedData<Item> {
  /** All that was read since the list was begun. */
  readonly items: Signal<readonly Item[]>;
  readonly status: CloudData<Item[]>['status'];
  /** Nothing follows. */
  readonly isAtEnd: Signal<boolean>;
  /** Begins the list anew, and drops what is still under way. */
  readonly load: (loader?: boolean) => void;
  /** Begins with what another screen has read already; the rest follows from `next` on. */
  readonly startWith: (known: readonly Item[], next: number) => void;
  /** Reads the next page, or again the one that failed. */
  readonly loadMore: (loader?: boolean) => void;
  /** Reads anew all that stands there, which keeps its place until the answer has come. */
  readonly reload: () => void;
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
 * A list that is read from the cloud page by page; `ui-load-more` reads on as the user scrolls. Answers
 * to what was asked before the list was begun anew are dropped.
 */
export function pagedData<Item>(
  read: LoadPage<Item>,
  { length, isLast = (page) => !page.length, taken }: Options<Item>,
): PagedData<Item> {
  const items = signal<readonly Item[]>([]);
  const isAtEnd = signal(false);
  let offset = 0;
  let withLoader = true;
  let known: Item[] | undefined;

  const page = cloudData<Item[]>(
    (ok, err) => (known ? ok(known) : read(length, offset, ok, err, withLoader)),
    (found) => {
      offset += length;
      isAtEnd.set(!known && isLast(found));
      known = undefined;
      // What is new at the head of the list moves the rest onto the next page.
      const shown = new Set(items().map(idOf));
      const added = found.filter((item) => !idOf(item) || !shown.has(idOf(item)));
      items.update((all) => [...all, ...added]);
      taken?.();
    },
  );
  const loadMore = (loader = true) => {
    withLoader = loader;
    page.reset();
    page.load();
  };
  const load = (loader = true) => {
    offset = 0;
    known = undefined;
    isAtEnd.set(false);
    items.set([]);
    loadMore(loader);
  };
  const startWith = (first: readonly Item[], next: number) => {
    items.set([]);
    known = [...first];
    offset = next - length;
    loadMore(false);
  };
  const reload = () => {
    const [before, next] = [items(), offset];
    if (!before.length) return load(false);
    const take = (found: Item[]) => {
      if (items() === before) startWith(found, next);
    };
    read(next, 0, take, (failure) => console.info('A list stays as it was', failure), false);
  };
  return { items, isAtEnd, status: page.status, load, startWith, loadMore, reload };
}
