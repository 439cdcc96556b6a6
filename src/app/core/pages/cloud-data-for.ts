import { computed, effect, untracked } from '@angular/core';
import { Err, Ok } from '../model/http-error';
import { CloudData, cloudData } from './cloud-data';

/**
 * As `cloudData`, for a key such as an id: resets and loads again when the key changes to a defined one.
 */
export function cloudDataFor<Answer>(
  keyOf: () => string | undefined,
  request: (key: string, ok: Ok<Answer>, err: Err) => void,
): CloudData<Answer> {
  const key = computed(keyOf);
  const data = cloudData<Answer>((ok, err) => {
    const currentKey = untracked(key);
    if (currentKey === undefined) err();
    else request(currentKey, ok, err);
  });
  effect(() => {
    const hasKey = key() !== undefined;
    untracked(() => {
      data.reset();
      if (hasKey) data.load();
    });
  });
  return data;
}
