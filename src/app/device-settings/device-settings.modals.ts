import { Service } from '@angular/core';
import { notAvailable } from '../core/dialogs/not-available';

/** Opens the screens that look after devices. */
@Service()
export class DeviceSettingsModals {
  private readonly notAvailable = notAvailable();

  /** Gives devices that are online another Wi-Fi; answers whether their list has changed. */
  async changeWifi(): Promise<boolean> {
    this.notAvailable();
    return false;
  }
}
