import { Service } from '@angular/core';
import { modalOpener } from '../core/dialogs/modal-opener';
import { TyDevice } from '../core/cameras/ty.service';
import { UserDevice } from '../core/model/device';
import { DeviceConfig, SupportedFeatures } from '../core/model/device-config';
import { DeviceHealth, WarrantyRecord } from '../core/rest/devices.calls';
import { setupStarter } from '../ui/setup/setup-step';

/** Opens the screens that look after devices. */
@Service()
export class DeviceSettingsModals {
  private readonly open = modalOpener();
  private readonly startSetup = setupStarter();

  /** Gives devices of the home that are online another Wi-Fi. */
  async changeWifi(home: string) {
    const { WifiConfigPage } = await import('./wifi-config.modal');
    await this.startSetup(home, WifiConfigPage);
  }

  async openWarranty(details: WarrantyRecord) {
    const { WarrantyDetailsPage } = await import('./warranty-details.modal');
    await this.open({ component: WarrantyDetailsPage, componentProps: { details } });
  }

  /** Gives the device another name, and another room of its home. */
  async edit(device: UserDevice) {
    const { SwitchBoardEditPage } = await import('./switch-board-edit.modal');
    await this.open({ component: SwitchBoardEditPage, componentProps: { device } });
  }

  async openHealth(device: UserDevice, details: DeviceHealth) {
    const { DeviceHealthPage } = await import('./device-health.modal');
    await this.open({ component: DeviceHealthPage, componentProps: { device, details } });
  }

  /** `settings` of a device of the platform, `bell` of one of the camera platform. */
  async openFeatures(
    device: UserDevice,
    home: string,
    features: { settings: SupportedFeatures | undefined } | { bell: TyDevice },
  ) {
    const { AddtionalSettingsPage } = await import('./addtional-settings.modal');
    await this.open({
      component: AddtionalSettingsPage,
      componentProps: { device, home, ...features },
    });
  }

  /** `sns` answers what the device was told last. */
  async configureSensors(device: UserDevice, home: string, sns: () => DeviceConfig['sns']) {
    const { SensorConfig2Page } = await import('./sensor-config2.modal');
    await this.open({ component: SensorConfig2Page, componentProps: { device, home, sns } });
  }
}
