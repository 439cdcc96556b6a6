import { inject } from '@angular/core';
import { confirmDialog } from '../core/dialogs/confirm-dialog';
import { Say } from '../core/dialogs/say.service';
import { Geolocation } from '../platform/geolocation/geolocation';
import { Phone } from '../platform/phone/phone';

const positionTimeoutMs = 7500;

/**
 * Has the user let the application know the place: phones tell nobody else which Wi-Fi they are on.
 * Rejects when there is no use in asking the phone.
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
      const answer = { agreed: false };
      const question = { head: 'FlashModeOnePage.location', ok: 'common.okay' };
      await confirm(question, () => (answer.agreed = true));
      if (!answer.agreed) {
        say.longToast('FlashModeOnePage.noLocation');
        throw new Error('Without the place there is no Wi-Fi name');
      }
      isAllowed = false;
    }
    if (!isAllowed) await geolocation.requestPermission();
  }

  return async () => {
    if (phone.kind === 'android') await requestOnAndroid();
    // The phone itself asks the user then.
    if (phone.kind === 'ios') await geolocation.getCurrentPosition(positionTimeoutMs);
  };
}
