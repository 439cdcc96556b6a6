import { inject } from '@angular/core';
import { Say } from '../core/dialogs/say.service';
import { DeviceType } from '../core/model/device-type';
import { DataService } from '../core/rest/data.service';

/** What the cloud says of a device that somebody wants to add. */
export interface ExistingDevice {
  registeredIn: 'nowhere' | 'this home' | 'another home';
  type: DeviceType;
  /** What it is called in this home. */
  name: string | undefined;
  /** Asks a Bluetooth device for its secret. */
  command: string | undefined;
}

/**
 * Asks whether a device may be added, and tells the user when it may not: the answer is then
 * "refused", or "failed" when there was none.
 */
export function deviceChecker() {
  const ds = inject(DataService);
  const say = inject(Say);
  return (device_id: string, homeId: string, credentials: { device_pin?: string | null } = {}) =>
    new Promise<ExistingDevice | 'refused' | 'failed'>((resolve) => {
      ds.postCheckExistingDevice(
        { device_id, ...credentials, homeId },
        ({ status, message, encrypted, meta }) => {
          const registeredIn = (['', 'nowhere', 'this home', 'another home'] as const)[status];
          const type = meta?.device_Type;
          if (type && registeredIn) {
            const name = meta.userdevice?.device_name;
            return resolve({ registeredIn, type, name, command: encrypted });
          }
          if (type) say.toast(message || 'CreatesboardPage.error101');
          else say.longToast(message || 'CreatesboardPage.error103');
          resolve('refused');
        },
        () => resolve('failed'),
      );
    });
}
