import { inject, Service } from '@angular/core';
import { LiveSwitch } from '../core/devices/live-device';
import { modalOpener } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { ownId } from '../core/help/own-id';
import { RoomSummary, SwitchAppliance } from '../core/model/device';
import { NavService } from '../core/pages/nav.service';
import { RecordOf } from '../core/pages/page-records';

/** Opens the screens of switches and of their order; each call ends when its modal has closed. */
@Service()
export class SwitchesModals {
  private readonly navCtrl = inject(NavService);
  private readonly open = modalOpener();
  private readonly say = inject(Say);

  /**
   * The settings of an output as its tile shows it: under the open page the list may be loaded again,
   * and brings new records.
   */
  openSettings(tile: LiveSwitch, about: Omit<RecordOf<'SwitchStatsPage'>, 'switch'>) {
    const first = tile.record()!;
    void this.navCtrl.push('SwitchStatsPage', {
      ...about,
      get switch() {
        return tile.record() ?? first;
      },
    });
  }

  /** The records then carry their new positions in `room_index`, whether or not the cloud has them. */
  reorderRooms = (rooms: () => RoomSummary[]) =>
    this.reorder(rooms, 'room_index', ({ room_id }) => room_id, {
      title: this.say.text('SwtichesReorderListPage.rooms'),
      type: 'room',
      nameOf: ({ room_name }: RoomSummary) => room_name,
    });

  /** The records then carry their new positions in `switch_index`, whether or not the cloud has them. */
  reorderSwitches = (
    switches: () => SwitchAppliance[],
    nameOf: (record: SwitchAppliance) => string,
  ) =>
    this.reorder(switches, 'switch_index', ({ _id }) => ownId(_id), {
      title: this.say.text('SwtichesReorderListPage.switches'),
      nameOf,
    });

  /** The name of a type; undefined when the user kept the present one. */
  async chooseApplianceType(app_type?: string) {
    const { SelectApplianceTypePage } = await import('./select-appliance-type.modal');
    return this.open<string>({ component: SelectApplianceTypePage, componentProps: { app_type } });
  }

  private async reorder<Item extends object>(
    present: () => Item[],
    index: keyof Item,
    idOf: (item: Item) => string,
    shown: { title: string; type?: 'room'; nameOf: (item: Item) => string },
  ) {
    const { SwtichesReorderListPage } = await import('./reorder-list.modal');
    const details = [...present()];
    const componentProps = { ...shown, details };
    await this.open({ component: SwtichesReorderListPage, componentProps });
    // The cloud may have sent new records under the open list.
    const moved = new Map(details.map((item) => [idOf(item), item]));
    for (const item of present()) item[index] = (moved.get(idOf(item)) ?? item)[index];
  }
}
