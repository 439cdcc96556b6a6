import { inject } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { keyText } from '../../core/infrared/key-text';

/** Filters keys by their translated names, ignoring case; blank text matches all. */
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
