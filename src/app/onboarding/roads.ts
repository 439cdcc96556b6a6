import { Service } from '@angular/core';
import { notAvailable } from '../core/dialogs/not-available';
import { DeviceType } from '../core/model/device-type';
import { SetupResult, SetupStep } from '../ui/setup-step';
import { AccessPointDevice, NewDevice } from './new-device';

/** What the access-point wizard needs; without a new device it configures an old one anew. */
export interface AccessPointVisit {
  device_details: AccessPointDevice;
  new_device: NewDevice | undefined;
  /** Settings beside the Wi-Fi, such as `use_dimmer_1`. */
  common: Record<string, 0 | 1>;
  /** A link, or nothing. */
  configuration_video: string;
}

/**
 * The roads by which a new device proves itself and gets its network. Each is opened over the step
 * that leads to it, and ends on the naming page.
 */
@Service()
export class Roads {
  private readonly notAvailable = notAvailable();

  /** Over the device's own access point, which fills in its id, its secret and what else it says. */
  async accessPoint(from: SetupStep, visit: AccessPointVisit): Promise<SetupResult> {
    const { SwitchBoardConfigPage } = await import('./switch-board-config.modal');
    return from.forward(SwitchBoardConfigPage, { ...visit });
  }

  /** `cs_command` asks the device for its secret. */
  async bluetooth(from: SetupStep, visit: { new_device: NewDevice; cs_command: string }) {
    const { ConfigBlePage } = await import('./config-ble.modal');
    await from.forward(ConfigBlePage, visit);
  }

  /** By broadcast of the network's name and password, also for several devices at once. */
  async broadcast(from: SetupStep, visit: { device_details: DeviceType }) {
    const { FlashModeOnePage } = await import('./flash-mode-one.modal');
    await from.forward(FlashModeOnePage, visit);
  }
}
