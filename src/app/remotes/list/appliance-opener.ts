/*
 * Takes a tapped appliance to its remote, its guide or a choice of blaster. goToRemote records the
 * id in openingId and runs open, which looks the appliance up, checks its blaster and pushes a
 * page; without a blaster it goes through doRadio, which saves a pairing and calls open again. A
 * run under way is not cancelled: it asks isStillOpening after its waits and gives up if another
 * id or another page has taken over.
 */
import { inject, Service, signal } from '@angular/core';
import { deviceCommands } from '../../core/devices/device-commands';
import { Say } from '../../core/dialogs/say.service';
import { setTopBoxType } from '../../core/infrared/appliance-types';
import { BlasterReachability } from '../../core/infrared/blaster-reachability';
import { blasterOf } from '../../core/infrared/key-signal';
import { ChannelMeta } from '../../core/model/guide';
import { IrAppliance } from '../../core/model/infrared';
import { undefinedOnTimeout } from '../../core/pages/undefined-on-timeout';
import { whenLoaded } from '../../core/pages/when-loaded';
import { NavService } from '../../core/pages/nav.service';
import { answerOf, successOf } from '../../core/requests';
import { DataService } from '../../core/rest/data.service';
import { SchedulesModals } from '../../schedules/schedules.modals';
import { pickOne } from '../../ui/prompts/pick-one';
import { saveRemote } from '../save-remote';
import { listBlasters, groupDevicesByRoom } from '../setup/blasters';
import { RemotesState } from './remotes-state';

/** Opens an appliance's remote or, for a set-top box, the TV guide. */
@Service({ autoProvided: false })
export class ApplianceOpener {
  private readonly state = inject(RemotesState);
  private readonly ds = inject(DataService);
  private readonly navCtrl = inject(NavService);
  private readonly reachability = inject(BlasterReachability);
  private readonly say = inject(Say);
  private readonly schedules = inject(SchedulesModals);
  private readonly pick = pickOne();
  /**
   * This initializer reads this.state, so RemotesState has to be injected in a field above it.
   */
  private readonly commands = deviceCommands(this.state.screenDevices, () => void this.refresh());
  private readonly whenDevicesLoaded = whenLoaded(this.state.records.devices);

  /** The id of the appliance that is being opened; tapping another one replaces it. */
  readonly openingId = signal<string | undefined>(undefined);

  async goToRemote({ _id: id }: IrAppliance) {
    // Without this check a double tap would start two runs with the same id, which isStillOpening
    // could not tell apart.
    if (this.openingId() === id) return;
    this.openingId.set(id);
    // A run clears the id only if it is still its own. If B is tapped while A opens, A ends with
    // openingId at B and must leave it there, or B's run would count as given up.
    await this.open(id).finally(() =>
      this.openingId.update((current) => (current === id ? undefined : current)),
    );
  }

  refresh() {
    this.say.toast('common.refreshing');
    return this.state.refresh();
  }

  private async open(id: string): Promise<void> {
    const appliance = this.state.records.find('remotes', id);
    if (!appliance) return;
    const blaster = blasterOf(appliance);
    if (!blaster) {
      if (!this.state.isOnline()) return this.commands.explainUnreachable();
      return this.doRadio(id);
    }
    const canReach = await this.reachability.canReach(blaster.wd_id);
    if (!this.isStillOpening(id)) return;
    if (!canReach) return this.commands.explainUnreachable();
    // openGuide comes last because it pushes a page itself and must not run for other types or
    // offline. Its true ends the run; its false falls through to the plain remote.
    if (
      appliance.type === setTopBoxType &&
      this.state.isOnline() &&
      (await this.openGuide(appliance))
    )
      return;
    if (this.isStillOpening(id)) await this.navCtrl.push('RealRemotePage', { id });
  }

  /** Returns false if the channels do not load in time: the plain remote opens instead. */
  private async openGuide(box: IrAppliance): Promise<boolean> {
    const channels = await undefinedOnTimeout(
      answerOf<ChannelMeta>((ok, err) => this.ds.background.getChannelGroupData(ok, err)),
    );
    if (!channels) return false;
    // True although no guide opens: the run has been overtaken, so there is no plain remote to
    // fall back to.
    if (!this.isStillOpening(box._id)) return true;
    return this.navCtrl.push('EpgMainPage', { id: box._id, channels });
  }

  /** Pairs the appliance with a blaster, moves it to the blaster's room and opens it. */
  private async doRadio(id: string) {
    const { records } = this.state;
    // Somebody may have deleted a blaster since the list was loaded.
    await undefinedOnTimeout(new Promise((done) => records.devices.load(done)));
    const list = await this.whenDevicesLoaded();
    if (!list || !this.isStillOpening(id)) return;
    // A blaster in a room is labelled with both names. One without a room shows its bare name and
    // leaves room_id out of the value, so the appliance's room is not touched.
    const choices = groupDevicesByRoom(list)
      .flatMap((group) => listBlasters(group.room_id, [group]))
      .flatMap(({ devices, room_id, room_name: room }) =>
        devices.map(({ _id, wd_id, device_name: name }) => ({
          label: room ? this.say.translate('RemotePage.inRoom', { name, room }) : name,
          value: {
            paired_ud: { _id, wd_id, device_name: name },
            ...(room_id && { room_id: { _id: room_id, name: room ?? '' } }),
          },
        })),
      );
    if (!choices.length) return this.say.alert('RemotePage.pair', 'DeviceListPage.noDevice');
    const choice = await this.pick({ head: 'RemotePage.pair', ok: 'common.select' }, choices);
    if (!choice) return;
    const { paired_ud, room_id } = choice;
    // The request takes bare ids, while choice keeps the nested objects that the local record
    // holds; that is why records.change can use choice as it is.
    const body = { id, paired_ud: paired_ud._id, ...(room_id && { room_id: room_id._id }) };
    if (!(await successOf(saveRemote(records, body)))) return;
    // The record needs its blaster before open runs again, because open reads it from there and
    // would otherwise ask for one once more.
    records.change('remotes', id, choice);
    const remote = records.find('remotes', id);
    void this.schedules.updateForRemote(remote, { hasNewBlaster: true });
    await this.open(id);
  }

  /** False once the user has tapped another appliance or left the page. */
  private isStillOpening = (id: string) =>
    this.openingId() === id && this.navCtrl.isAt('RemotePage');
}
