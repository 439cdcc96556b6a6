import { Service } from '@angular/core';
import { setupStarter } from '../ui/setup/setup-step';
import { AccessPointDevice } from './new-device';

/** Opens the setup of devices; each call ends when its last page has closed. */
@Service()
export class OnboardingModals {
  private readonly startSetup = setupStarter();

  /** Answers "REFRESH" when the home may have got something new. */
  async addDevice(home: string) {
    const { DeviceCatalogPage } = await import('./device-catalog.modal');
    return this.startSetup(home, DeviceCatalogPage);
  }

  /** Gives a device another Wi-Fi, over its own access point; it stays in this home. */
  async configureDevice(
    home: string,
    device_details: AccessPointDevice,
    configuration_video: string,
  ) {
    const { SwitchBoardConfigPage } = await import('./switch-board-config.modal');
    const inputs = { device_details, configuration_video, new_device: undefined, common: {} };
    return this.startSetup(home, SwitchBoardConfigPage, inputs);
  }
}
