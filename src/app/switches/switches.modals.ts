import { inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { modalOpener } from '../core/dialogs/modal-opener';
import { ownId } from '../core/help/own-id';
import { RoomSummary, SwitchAppliance } from '../core/model/device';

/** Opens the modals of switches and of their order; each call ends when its modal has closed. */
@Service()
export class SwitchesModals {
  private readonly open = modalOpener();
  private readonly translate = inject(TranslateService);

  /** The records then carry their new positions in `room_index`, whether or not the cloud has them. */
  reorderRooms = (rooms: () => RoomSummary[]) =>
    this.reorder('rooms', rooms, 'room_index', ({ room_id }) => room_id, 'room');

  /** The records then carry their new positions in `switch_index`, whether or not the cloud has them. */
  reorderSwitches = (switches: () => SwitchAppliance[]) =>
    this.reorder('switches', switches, 'switch_index', ({ _id }) => ownId(_id));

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
