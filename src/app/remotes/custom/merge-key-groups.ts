import { KeyGroup } from '../../core/model/infrared';
import { CustomRemoteDetails } from './custom-remote-loader';

/** The keys of a custom remote, as the cloud takes them. */
export const toKeyGroups = (remote?: CustomRemoteDetails): KeyGroup[] =>
  (remote?.buttons ?? []).map(({ irapp, ...group }) => ({
    ...group,
    ...(irapp && { irapp: irapp._id }),
  }));

/**
 * What the user has composed, with what others have changed since he began: the keys that he picked, and
 * those that came meanwhile and that he did not take away.
 */
export function mergeKeyGroups(
  edited: KeyGroup[],
  original: KeyGroup[],
  latest: KeyGroup[],
): KeyGroup[] {
  const keysIn = (groups: KeyGroup[], irapp: KeyGroup['irapp']) =>
    groups.filter((group) => group.irapp === irapp).flatMap(({ keys }) => keys);
  const appliances = new Set([...edited, ...latest].map(({ irapp }) => irapp));
  return [...appliances].map((irapp) => {
    const [editedNames, originalNames, latestNames] = [edited, original, latest].map(
      (groups) => new Set(keysIn(groups, irapp).map(({ name }) => name)),
    ) as [Set<string>, Set<string>, Set<string>];
    const kept = [...editedNames].filter(
      (name) => latestNames.has(name) || !originalNames.has(name),
    );
    const addedByOthers = [...latestNames].filter(
      (name) => !originalNames.has(name) && !editedNames.has(name),
    );
    return { ...(irapp && { irapp }), keys: [...kept, ...addedByOthers].map((name) => ({ name })) };
  });
}
