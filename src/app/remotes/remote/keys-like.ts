import { inject } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { keyName } from '../../core/infrared/key-names';

/**
 * Finds the keys of a remote whose names on the screen contain what was typed, in capitals or not; blanks
 * alone find all.
 */
export function keysLike() {
  const say = inject(Say);
  return (names: string[], typed: string) => {
    const keys = names.map((name) => ({ name, ...keyName(name) }));
    const sought = typed.toLowerCase();
    return typed.trim()
      ? keys.filter(({ label, values }) => say.text(label, values).toLowerCase().includes(sought))
      : keys;
  };
}
