import { Service } from '@angular/core';
import { setupStarter } from '../ui/setup/setup-step';
import { AccessPointDevice } from './new-device';

/** Opens the setup of devices. Resolves when its last page has closed. */
@Service()
export class OnboardingModals {
  private readonly startSetup = setupStarter();

  /** Resolves to "REFRESH" if the home may have new devices. */
  async addDevice(home: string) {
    const { DeviceCatalogPage } = await import('./device-catalog.modal');
    return this.startSetup(home, DeviceCatalogPage);
  }

  /**
   * Changes the Wi-Fi of a device on its access point. The device stays in its home. Resolves to "REFRESH"
   * if it has joined the new network.
   */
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
