import { inject } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { keyText } from '../../core/infrared/key-text';

/**
 * Finds the keys of a remote whose names on the screen contain what was typed, in capitals or not; blanks
 * alone find all.
 */
export function keyFilter() {
  const say = inject(Say);
  return (keyNames: string[], text: string) => {
    const keys = keyNames.map((name) => ({ name, ...keyText(name) }));
    const searchText = text.toLowerCase();
    return text.trim()
      ? keys.filter(({ label, values }) =>
          say.translate(label, values).toLowerCase().includes(searchText),
        )
      : keys;
  };
}
