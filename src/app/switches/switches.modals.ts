import { inject, Service } from '@angular/core';
import { LiveSwitch } from '../core/devices/live-device';
import { modalOpener } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { stripCachePrefix } from '../core/utils/record-ids';
import { RoomSummary, SwitchAppliance } from '../core/model/device';
import { NavService } from '../core/pages/nav.service';
import { SwitchPageParams } from './shown-switch';

/**
 * Opens the screens of switches and of their order; each promise resolves when the modal has
 * closed.
 */
@Service()
export class SwitchesModals {
  private readonly navCtrl = inject(NavService);
  private readonly open = modalOpener();
  private readonly say = inject(Say);

  openSettings = (liveSwitch: LiveSwitch) =>
    void this.navCtrl.push('SwitchStatsPage', toPageParams(liveSwitch));
  openHistory = (liveSwitch: LiveSwitch) =>
    void this.navCtrl.push('SwitchHistoryPage', toPageParams(liveSwitch));

  /** Resolves to copies with their new `room_index`, even if the cloud has not saved the order. */
  reorderRooms = (rooms: readonly RoomSummary[]): Promise<RoomSummary[]> =>
    this.reorder(rooms, {
      title: this.say.translate('SwtichesReorderListPage.rooms'),
      type: 'room',
      nameOf: ({ room_name }) => room_name,
    });

  /**
   * Resolves to copies with their new `switch_index`, even if the cloud has not saved the order.
   */
  reorderSwitches = (
    switches: readonly SwitchAppliance[],
    nameOf: (record: SwitchAppliance) => string,
  ): Promise<SwitchAppliance[]> =>
    this.reorder(switches, {
      title: this.say.translate('SwtichesReorderListPage.switches'),
      nameOf,
    });

  /** The chosen type; undefined if the user kept the current one. */
  async chooseApplianceType(app_type?: string) {
    const { SelectApplianceTypePage } = await import('./select-appliance-type.modal');
    return this.open<string>({ component: SelectApplianceTypePage, componentProps: { app_type } });
  }

  private async reorder<Item extends object>(
    items: readonly Item[],
    props: { title: string; type?: 'room'; nameOf: (item: Item) => string },
  ): Promise<Item[]> {
    const { SwtichesReorderListPage } = await import('./reorder-list.modal');
    const details = items.map((item) => ({ ...item }));
    const componentProps = { ...props, details };
    return (await this.open<Item[]>({ component: SwtichesReorderListPage, componentProps })) ?? [];
  }
}

const toPageParams = ({ device, switchNo, record }: LiveSwitch): SwitchPageParams => ({
  id: stripCachePrefix(record()?._id ?? ''),
  device: device.id,
  no: switchNo,
});
