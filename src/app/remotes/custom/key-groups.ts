import { KeyGroup } from '../../core/model/infrared';
import { ComposedRemote } from './home-custom-remote';

/** The keys of a custom remote, as the cloud takes them. */
export const groupsOf = (remote?: ComposedRemote): KeyGroup[] =>
  (remote?.buttons ?? []).map(({ irapp, ...group }) => ({
    ...group,
    ...(irapp && { irapp: irapp._id }),
  }));

/**
 * What the user has composed, with what others have changed since he began: the keys that he picked, and
 * those that came meanwhile and that he did not take away.
 */
export function mergedGroups(mine: KeyGroup[], before: KeyGroup[], now: KeyGroup[]): KeyGroup[] {
  const keysIn = (groups: KeyGroup[], irapp: KeyGroup['irapp']) =>
    groups.filter((group) => group.irapp === irapp).flatMap(({ keys }) => keys);
  const appliances = new Set([...mine, ...now].map(({ irapp }) => irapp));
  return [...appliances].map((irapp) => {
    const [own, known, present] = [mine, before, now].map(
      (groups) => new Set(keysIn(groups, irapp).map(({ name }) => name)),
    ) as [Set<string>, Set<string>, Set<string>];
    const kept = [...own].filter((name) => present.has(name) || !known.has(name));
    const others = [...present].filter((name) => !known.has(name) && !own.has(name));
    return { ...(irapp && { irapp }), keys: [...kept, ...others].map((name) => ({ name })) };
  });
}
