import { signal, Signal } from '@angular/core';
import { Err, Ok } from '../model/http-error';
import { CloudData, cloudData } from './cloud-data';

/** Requests one page of a list, with or without a loading overlay. */
export type LoadPage<Item> = (
  limit: number,
  offset: number,
  ok: Ok<Item[]>,
  err: Err,
  loader: boolean,
) => void;

export interface PagedData<Item> {
  /** The items of all pages loaded so far. */
  readonly items: Signal<readonly Item[]>;
  readonly status: CloudData<Item[]>['status'];
  readonly isAtEnd: Signal<boolean>;
  /** Starts again with the first page. */
  readonly load: (loader?: boolean) => void;
  /** Starts with items that another screen has loaded; the next page begins at `nextOffset`. */
  readonly startWith: (items: readonly Item[], nextOffset: number) => void;
  /** Loads the next page, or again one that has failed. */
  readonly loadMore: (loader?: boolean) => void;
  /** Loads all pages shown so far again, keeping the items until then. */
  readonly reload: () => void;
}

interface Options<Item> {
  /** Items per page. */
  pageSize: number;
  /** By default an empty page is the last one. */
  isLastPage?: (page: readonly Item[]) => boolean;
  /** Called after each page was added to the items. */
  onPage?: () => void;
}

const idOf = (item: unknown) => (Object(item) as { _id?: unknown })._id;

/** A list that is loaded page by page; use it with `ui-load-more`. */
export function pagedData<Item>(
  loadPage: LoadPage<Item>,
  { pageSize, isLastPage = (page) => !page.length, onPage }: Options<Item>,
): PagedData<Item> {
  const items = signal<readonly Item[]>([]);
  const isAtEnd = signal(false);
  let offset = 0;
  let withLoader = true;
  /** Replaces the next request, see `startWith`. */
  let givenItems: Item[] | undefined;

  const page = cloudData<Item[]>(
    (ok, err) => (givenItems ? ok(givenItems) : loadPage(pageSize, offset, ok, err, withLoader)),
    (pageItems) => {
      offset += pageSize;
      isAtEnd.set(!givenItems && isLastPage(pageItems));
      givenItems = undefined;
      // New items at the start of the list shift known ones onto the next page.
      const knownIds = new Set(items().map(idOf));
      const newItems = pageItems.filter((item) => !idOf(item) || !knownIds.has(idOf(item)));
      items.update((all) => [...all, ...newItems]);
      onPage?.();
    },
  );
  const loadMore = (loader = true) => {
    withLoader = loader;
    page.reset();
    page.load();
  };
  const load = (loader = true) => {
    offset = 0;
    givenItems = undefined;
    isAtEnd.set(false);
    items.set([]);
    loadMore(loader);
  };
  const startWith = (firstItems: readonly Item[], nextOffset: number) => {
    items.set([]);
    givenItems = [...firstItems];
    offset = nextOffset - pageSize;
    loadMore(false);
  };
  const reload = () => {
    const itemsBefore = items();
    const nextOffset = offset;
    if (!itemsBefore.length) return load(false);
    const onItems = (newItems: Item[]) => {
      if (items() === itemsBefore) startWith(newItems, nextOffset);
    };
    const onError: Err = (failure) => console.info('A list could not be reloaded', failure);
    loadPage(nextOffset, 0, onItems, onError, false);
  };
  return { items, isAtEnd, status: page.status, load, startWith, loadMore, reload };
}
