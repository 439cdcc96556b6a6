import { computed, effect, untracked } from '@angular/core';
import { Err, Ok } from '../model/http-error';
import { CloudData, cloudData } from './cloud-data';

/**
 * A reading that belongs to a key, such as the id of what it is about: with another key it forgets what
 * it knew, and reads anew. While the key is undefined it waits.
 */
export function cloudDataFor<Answer>(
  keyOf: () => string | undefined,
  request: (key: string, ok: Ok<Answer>, err: Err) => void,
): CloudData<Answer> {
  const key = computed(keyOf);
  const data = cloudData<Answer>((ok, err) => {
    const known = untracked(key);
    if (known === undefined) err();
    else request(known, ok, err);
  });
  effect(() => {
    const isKnown = key() !== undefined;
    untracked(() => {
      data.reset();
      if (isKnown) data.load();
    });
  });
  return data;
}
