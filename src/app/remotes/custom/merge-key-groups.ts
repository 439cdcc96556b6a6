/*
 * Turns a loaded remote into key groups and merges three states of them: what the user edited,
 * what he started from and what the cloud has now. Keys are compared by name within each
 * appliance.
 */
import { KeyGroup } from '../../core/model/infrared';
import { CustomRemoteDetails } from './custom-remote-loader';

/** Converts a custom remote's keys to the format of the cloud's requests. */
export const toKeyGroups = (remote?: CustomRemoteDetails): KeyGroup[] =>
  (remote?.buttons ?? []).map(({ irapp, ...group }) => ({
    ...group,
    ...(irapp && { irapp: irapp._id }),
  }));

/** Merges the user's changes with those that another phone has saved meanwhile. */
export function mergeKeyGroups(
  edited: KeyGroup[],
  original: KeyGroup[],
  latest: KeyGroup[],
): KeyGroup[] {
  const keyNamesIn = (groups: KeyGroup[], irapp: KeyGroup['irapp']) =>
    new Set(
      groups
        .filter((group) => group.irapp === irapp)
        .flatMap(({ keys }) => keys.map(({ name }) => name)),
    );
  // Appliances found only in `original` are left out, as both sides have dropped them.
  const appliances = new Set([...edited, ...latest].map(({ irapp }) => irapp));
  return [...appliances].map((irapp) => {
    const editedNames = keyNamesIn(edited, irapp);
    const originalNames = keyNamesIn(original, irapp);
    const latestNames = keyNamesIn(latest, irapp);
    // A name missing from `latest` survives only if the user added it; one that was in `original`
    // was removed elsewhere.
    const kept = [...editedNames].filter(
      (name) => latestNames.has(name) || !originalNames.has(name),
    );
    const addedByOthers = [...latestNames].filter(
      (name) => !originalNames.has(name) && !editedNames.has(name),
    );
    return { ...(irapp && { irapp }), keys: [...kept, ...addedByOthers].map((name) => ({ name })) };
  });
}
