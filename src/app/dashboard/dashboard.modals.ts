import { inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { modalOpener } from '../core/modal-opener';
import { RoomSummary, SwitchAppliance } from '../core/model/device';
import { ownId } from '../core/own-id';
import { OutputRow } from './output-rows';
import { Scene, SharedShortcuts } from './user-shortcut';

/** Opens the modals of the dashboard, the rooms tab and the room screen; each call ends when its modal has closed. */
@Service()
export class DashboardModals {
  private readonly open = modalOpener();
  private readonly translate = inject(TranslateService);

  /** The records then carry their new positions in `room_index`, whether or not the cloud has them. */
  reorderRooms = (rooms: () => RoomSummary[]) =>
    this.reorder('rooms', rooms, 'room_index', ({ room_id }) => room_id, 'room');

  /** The records then carry their new positions in `switch_index`, whether or not the cloud has them. */
  reorderSwitches = (switches: () => SwitchAppliance[]) =>
    this.reorder('switches', switches, 'switch_index', ({ _id }) => ownId(_id));

  async openDeviceStatuses(title: string, details: OutputRow[]) {
    const { DeviceStatusesListPage } = await import('./device-statuses-list.modal');
    await this.open({ component: DeviceStatusesListPage, componentProps: { title, details } });
  }

  /** Adds and removes the shortcuts themselves. */
  async openScenesList(shown: { shortcuts: SharedShortcuts; items: Scene[] }) {
    const { ScenesListPage } = await import('./scenes-list.modal');
    await this.open({ component: ScenesListPage, componentProps: shown });
  }

  /** Adds and removes the shortcuts themselves; in the mode "switch_edit" hides and shows a device's switches. */
  async openSwitchesList(
    shown:
      | { mode?: undefined; shortcuts: SharedShortcuts }
      | { mode: 'switch_edit'; switch_shortcuts: SwitchAppliance[] },
  ) {
    const { SwitchesListPage } = await import('./switches-list.modal');
    await this.open({ component: SwitchesListPage, componentProps: shown });
  }

  /** The name of a type; undefined when the user kept the present one. */
  async chooseApplianceType(app_type?: string) {
    const { SelectApplianceTypePage } = await import('./select-appliance-type.modal');
    return this.open<string>({ component: SelectApplianceTypePage, componentProps: { app_type } });
  }

  private async reorder<Item extends object>(
    what: 'rooms' | 'switches',
    present: () => Item[],
    index: keyof Item,
    idOf: (item: Item) => string,
    type?: 'room',
  ) {
    const { SwtichesReorderListPage } = await import('./reorder-list.modal');
    const titles = {
      rooms: this.translate.instant('SwtichesReorderListPage.rooms') as string,
      switches: this.translate.instant('SwtichesReorderListPage.switches') as string,
    };
    const details = [...present()];
    const componentProps = { title: titles[what], details, type };
    await this.open({ component: SwtichesReorderListPage, componentProps });
    // The cloud may have sent new records under the open list.
    const moved = new Map(details.map((item) => [idOf(item), item]));
    for (const item of present()) item[index] = (moved.get(idOf(item)) ?? item)[index];
  }
}
