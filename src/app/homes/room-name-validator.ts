import { inject } from '@angular/core';
import { Say } from '../core/dialogs/say.service';
import { validateNameForAlphaSpaces } from '../core/utils/values';

/** Returns a dictionary key, or undefined if the name is valid. */
export function findRoomNameError(name: string) {
  if (!name.trim()) return 'CreateRoomPage.nameError';
  return validateNameForAlphaSpaces(name) ? undefined : 'CreateRoomPage.noSpecial';
}

/** Checks a room name and tells the user what is wrong with it. */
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
