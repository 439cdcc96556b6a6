/**
 * A record's own id: the document cache answers records whose `_id` is type, owner and own id
 * joined by "_", the cloud answers the own id alone. Types of several words need their name.
 */
export const stripCachePrefix = (id: string, type = ''): string =>
  id.split('_')[type.split('_').length + 1] || id;

/** Cameras are cached for each user apart. */
export const cameraId = ({ _id }: { _id: string }): string => stripCachePrefix(_id, 'cams_user');

/** Leaves out what nothing can be done with: records without their id, or none at all. */
export const filterWithId = <Item extends object>(
  list: readonly (Item | null)[] | null | undefined,
  id: keyof Item,
): Item[] => (list ?? []).filter((item): item is Item => !!item?.[id]);
