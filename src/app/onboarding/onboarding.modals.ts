import { Service } from '@angular/core';
import { notAvailable } from '../core/dialogs/not-available';
import { setupStarter } from '../ui/setup-step';
import { AccessPointDevice } from './new-device';

/** Opens the setup of devices; each call ends when its last page has closed. */
@Service()
export class OnboardingModals {
  private readonly begin = setupStarter();
  private readonly notAvailable = notAvailable();

  /** Answers "REFRESH" when the home may have got something new. */
  async addDevice() {
    const { DeviceCatalogPage } = await import('./device-catalog.modal');
    return this.begin(DeviceCatalogPage);
  }

  /** Gives a device of the home another Wi-Fi, over its own access point. */
  configureDevice = (_device: AccessPointDevice, _configuration_video: string) =>
    this.notAvailable();
}
