import { inject } from '@angular/core';
import { Say } from '../core/dialogs/say.service';
import { DeviceType } from '../core/model/device-type';
import { DataService } from '../core/rest/data.service';

/** What the cloud knows about a device that is to be added. */
export interface ExistingDevice {
  registeredIn: 'none' | 'this home' | 'another home';
  type: DeviceType;
  /** Its name in this home. */
  name: string | undefined;
  /** Makes a Bluetooth device return its secret. */
  command: string | undefined;
}

/**
 * Checks whether a device may be added. Resolves to "refused" after telling the user why, or to
 * "failed" without a response.
 */
export function deviceChecker() {
  const ds = inject(DataService);
  const say = inject(Say);
  return (device_id: string, homeId: string, credentials: { device_pin?: string | null } = {}) =>
    new Promise<ExistingDevice | 'refused' | 'failed'>((resolve) => {
      ds.postCheckExistingDevice(
        { device_id, ...credentials, homeId },
        ({ status, message, encrypted, meta }) => {
          const registeredIn = (['', 'none', 'this home', 'another home'] as const)[status];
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
