/**
 * Returns a record's own id. The cache prefixes it with type and owner, joined by "_"; `type` is
 * only needed if it contains "_" itself.
 */
export const stripCachePrefix = (id: string, type = ''): string =>
  id.split('_')[type.split('_').length + 1] || id;

/** Removes the cache's prefix from the id of a camera. */
export const cameraId = ({ _id }: { _id: string }): string => stripCachePrefix(_id, 'cams_user');

/** Filters out records without an id. */
export const filterWithId = <Item extends object>(
  list: readonly (Item | null)[] | null | undefined,
  id: keyof Item,
): Item[] => (list ?? []).filter((item): item is Item => !!item?.[id]);
