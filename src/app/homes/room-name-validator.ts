import { inject } from '@angular/core';
import { Say } from '../core/dialogs/say.service';
import { validateNameForAlphaSpaces } from '../core/utils/values';

/** The text that says what is wrong with a room's name. */
export function findRoomNameError(name: string) {
  if (!name.trim()) return 'CreateRoomPage.nameError';
  return validateNameForAlphaSpaces(name) ? undefined : 'CreateRoomPage.noSpecial';
}

/** Tells the user why a room cannot have a name; answers whether it can. */
export function roomNameValidator() {
  const say = inject(Say);
  return (name: string): boolean => {
    const error = findRoomNameError(name);
    if (!error) return true;
    if (name.trim()) say.longToast(error);
    else say.toast(error);
    return false;
  };
}
