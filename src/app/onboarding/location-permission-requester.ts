import { inject } from '@angular/core';
import { confirmDialog } from '../core/dialogs/confirm-dialog';
import { Say } from '../core/dialogs/say.service';
import { Geolocation } from '../platform/geolocation/geolocation';
import { Phone } from '../platform/phone/phone';

const positionTimeoutMs = 7500;

/**
 * Requests the location permission, without which phones do not reveal the name of the Wi-Fi.
 * Rejects if it is denied.
 */
export function locationPermissionRequester() {
  const confirm = confirmDialog();
  const geolocation = inject(Geolocation);
  const phone = inject(Phone);
  const say = inject(Say);

  async function requestOnAndroid() {
    let isAllowed: boolean;
    try {
      isAllowed = await geolocation.hasPermission();
    } catch {
      if (!(await confirm({ head: 'FlashModeOnePage.location', ok: 'common.okay' }))) {
        say.longToast('FlashModeOnePage.noLocation');
        throw new Error('The name of the Wi-Fi requires the location permission');
      }
      isAllowed = false;
    }
    if (!isAllowed) await geolocation.requestPermission();
  }

  return async () => {
    if (phone.kind === 'android') await requestOnAndroid();
    // This makes iOS ask the user.
    if (phone.kind === 'ios') await geolocation.getCurrentPosition(positionTimeoutMs);
  };
}
