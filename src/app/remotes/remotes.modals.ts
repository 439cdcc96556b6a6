/*
 * Opens four modals through one shared opener. A method first imports the modal's module and then
 * opens its component, so that this code is not loaded before it is needed. The two methods that
 * choose something pass on the value the modal was closed with, while the other two just wait for
 * it to close.
 */
import { Service } from '@angular/core';
import { modalOpener } from '../core/dialogs/modal-opener';
import { RemoteControl } from '../core/infrared/key-signal';
import { UserDevice } from '../core/model/device';
import { IrAppliance } from '../core/model/infrared';
import { DeviceGroup } from './setup/blasters';
import { Brand } from './setup/brand';
import { KeySelection } from './custom/key-selection';

/** Opens the modals of remotes; each call resolves when its modal has closed. */
@Service()
export class RemotesModals {
  private readonly open = modalOpener();

  async openDigitPad(remote: RemoteControl): Promise<void> {
    const { NumPad2Page } = await import('./remote/num-pad2.modal');
    await this.open({ component: NumPad2Page, componentProps: { remote } });
  }

  /** Resolves to the chosen device. `current` is the record id of the previous one. */
  async chooseDevice(groups: DeviceGroup[], current?: string): Promise<UserDevice | undefined> {
    const { DeviceListPage } = await import('./setup/device-list.modal');
    return this.open({ component: DeviceListPage, componentProps: { groups, current } });
  }

  async selectKeys(remote: IrAppliance, selection: KeySelection): Promise<void> {
    const { SelectKeysPage } = await import('./custom/select-keys.modal');
    await this.open({
      component: SelectKeysPage,
      componentProps: { remote, selection },
    });
  }

  /**
   * `type` is the appliance type, by which `BrandsPage` decides between brands and TV providers.
   * The result is undefined if nothing was chosen, so callers must handle that.
   */
  async chooseBrand(type: string): Promise<Brand | undefined> {
    const { BrandsPage } = await import('./setup/brands.modal');
    return this.open({ component: BrandsPage, componentProps: { type } });
  }
}
