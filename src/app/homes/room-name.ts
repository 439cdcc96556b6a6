import { inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { ToastService } from '../core/dialogs/toast.service';
import { validateNameForAlphaSpaces } from '../core/help/values';

/** What a new room can be. */
export const newRoomTypes = ['Kitchen', 'Bathroom', 'Bedroom', 'Living Room', 'other'];
/** What a room can be changed to. */
export const roomTypes = [
  'kitchen',
  'bathroom',
  'bedroom',
  'hall',
  'livingroom',
  'sittingroom',
  'study',
  'other',
];

/** The text that says what is wrong with a room's name. */
export function roomNameFault(name: string) {
  if (!name.trim()) return 'CreateRoomPage.nameError';
  return validateNameForAlphaSpaces(name) ? undefined : 'CreateRoomPage.noSpecial';
}

/** Tells the user why a room cannot have a name; answers whether it can. */
export function roomNameCheck() {
  const toast = inject(ToastService);
  const translate = inject(TranslateService);
  return (name: string): boolean => {
    const fault = roomNameFault(name);
    if (!fault) return true;
    const text = translate.instant(fault) as string;
    void (name.trim() ? toast.bottomToast_Long(text) : toast.bottomToast_Short(text));
    return false;
  };
}
