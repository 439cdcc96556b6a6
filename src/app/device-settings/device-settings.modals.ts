import { Service } from '@angular/core';
import { modalOpener } from '../core/dialogs/modal-opener';
import { TyDevice } from '../core/cameras/ty.service';
import { UserDevice } from '../core/model/device';
import { DeviceConfig, SupportedFeatures } from '../core/model/device-config';
import { DeviceHealth, WarrantyRecord } from '../core/rest/devices.calls';
import { setupStarter } from '../ui/setup/setup-step';

/** Opens the device settings. */
@Service()
export class DeviceSettingsModals {
  private readonly open = modalOpener();
  private readonly startSetup = setupStarter();

  /** Moves online devices of the home to another Wi-Fi. */
  async changeWifi(home: string) {
    const { WifiConfigPage } = await import('./wifi-config.modal');
    await this.startSetup(home, WifiConfigPage);
  }

  async openWarranty(details: WarrantyRecord) {
    const { WarrantyDetailsPage } = await import('./warranty-details.modal');
    await this.open({ component: WarrantyDetailsPage, componentProps: { details } });
  }

  /** Changes the name and room of a device. */
  async edit(device: UserDevice) {
    const { SwitchBoardEditPage } = await import('./switch-board-edit.modal');
    await this.open({ component: SwitchBoardEditPage, componentProps: { device } });
  }

  async openHealth(device: UserDevice, details: DeviceHealth) {
    const { DeviceHealthPage } = await import('./device-health.modal');
    await this.open({ component: DeviceHealthPage, componentProps: { device, details } });
  }

  /** `settings` for a device of this platform, `bell` for a doorbell of the camera platform. */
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

  /** `sns` returns the sensor settings last sent to the device. */
  async configureSensors(device: UserDevice, home: string, sns: () => DeviceConfig['sns']) {
    const { SensorConfig2Page } = await import('./sensor-config2.modal');
    await this.open({ component: SensorConfig2Page, componentProps: { device, home, sns } });
  }
}
