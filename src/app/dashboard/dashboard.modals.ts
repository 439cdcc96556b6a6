import { Service } from '@angular/core';
import { modalOpener } from '../core/dialogs/modal-opener';
import { SwitchAppliance } from '../core/model/device';
import { CloudData } from '../core/pages/cloud-data';
import { SwitchRow } from './switches-by-status';
import { Shortcuts } from './shortcuts';

/** Opens the dashboard's modals; each promise resolves when the modal has closed. */
@Service()
export class DashboardModals {
  private readonly open = modalOpener();

  async openDeviceStatuses(title: string, details: () => SwitchRow[]) {
    const { DeviceStatusesListPage } = await import('./device-statuses-list.modal');
    await this.open({ component: DeviceStatusesListPage, componentProps: { title, details } });
  }

  /** The modal adds and removes the shortcuts itself. */
  async openScenesList(props: { shortcuts: CloudData<Shortcuts> }) {
    const { ScenesListPage } = await import('./scenes-list.modal');
    await this.open({ component: ScenesListPage, componentProps: props });
  }

  /**
   * The modal adds and removes the shortcuts itself. In mode "switch_edit" it hides and shows a
   * device's switches.
   */
  async openSwitchesList(
    props:
      | { mode?: undefined; shortcuts: CloudData<Shortcuts> }
      | { mode: 'switch_edit'; switch_shortcuts: SwitchAppliance[] },
  ) {
    const { SwitchesListPage } = await import('./switches-list.modal');
    await this.open({ component: SwitchesListPage, componentProps: props });
  }
}
