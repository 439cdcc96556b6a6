import { inject } from '@angular/core';
import { Say } from '../core/dialogs/say.service';
import { validateNameForAlphaSpaces } from '../core/utils/values';

/** The text that says what is wrong with a room's name. */
export function roomNameFault(name: string) {
  if (!name.trim()) return 'CreateRoomPage.nameError';
  return validateNameForAlphaSpaces(name) ? undefined : 'CreateRoomPage.noSpecial';
}

/** Tells the user why a room cannot have a name; answers whether it can. */
export function roomNameCheck() {
  const say = inject(Say);
  return (name: string): boolean => {
    const fault = roomNameFault(name);
    if (!fault) return true;
    if (name.trim()) say.longToast(fault);
    else say.toast(fault);
    return false;
  };
}
