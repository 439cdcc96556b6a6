/*
 * Decides what a tap on an appliance opens and gathers the parameters for that page. goToRemote
 * lets one run through at a time; open asks for the road to the blaster and goes on to the guide,
 * the remote or a message. Without a blaster, doRadio lets the user choose one, saves it, reloads
 * the state and calls open again with the fresh record. Once the user has left the list, answers
 * that arrive late open no page.
 */
import { airConditionerType, setTopBoxType } from '../../core/infrared/appliance-types';
import { inject, Service, signal } from '@angular/core';
import { commandRoad } from '../../core/devices/command-road';
import { Say } from '../../core/dialogs/say.service';
import { remoteId } from '../../core/help/own-id';
import { blasterRoad } from '../../core/infrared/blaster-road';
import { blasterOf, CommMode } from '../../core/infrared/key-signal';
import { remoteVisit } from '../../core/infrared/remote-visit';
import { RoomsDeviceList } from '../../core/model/device';
import { ChannelMeta } from '../../core/model/guide';
import { AcState, IrAppliance } from '../../core/model/infrared';
import { NavService } from '../../core/pages/nav.service';
import { DataService } from '../../core/rest/data.service';
import { LocalService } from '../../core/storage/local.service';
import { answerOf, succeeds } from '../../core/requests';
import { pickOne } from '../../ui/ask/pick-one';
import { pairedTelevision, televisionsOf } from './appliances';
import { blastersFor } from '../setup/blasters';
import { groupsOf } from './home-devices';
import { RemotesState } from './remotes-state';

/** Opens what belongs to an appliance: its remote, the programme guide, or the choice of a blaster. */
@Service({ autoProvided: false })
export class RemoteOpener {
  private readonly state = inject(RemotesState);
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);
  private readonly pick = pickOne();
  /**
   * This and the next initializer read the state's feed, so RemotesState has to be injected above
   * them.
   */
  private readonly roadTo = blasterRoad(this.state.feed);
  private readonly road = commandRoad(this.state.feed, () => void this.refresh());

  /** The own id of the appliance that is being opened; until then taps on others do nothing. */
  readonly opening = signal<string | undefined>(undefined);

  async goToRemote(appliance: IrAppliance) {
    if (this.opening()) return;
    this.opening.set(remoteId(appliance));
    // This also runs when opening fails; otherwise the id would stay set and block later taps.
    await this.open(appliance).finally(() => this.opening.set(undefined));
  }

  refresh() {
    this.say.toast('common.refreshing');
    return this.state.reload();
  }

  private async open(appliance: IrAppliance): Promise<void> {
    const blaster = blasterOf(appliance);
    if (!blaster) {
      if (!this.state.online()) return this.road.explainUnreachable();
      return this.doRadio(appliance);
    }
    const road = await this.roadTo(blaster.wd_id);
    // A road of 'none' ends the run without a word, while 'unreachable' is explained to the user.
    if (!this.isShown() || road === 'none') return;
    if (road === 'unreachable') return this.road.explainUnreachable();
    if (appliance.type === setTopBoxType && this.state.online()) return this.goToEpgPage(appliance);
    // The roads that lead nowhere are gone by now, so whatever is not 'cloud' is used as
    // 'offline'. A set-top box gets here only while the state is offline.
    await this.goToRealRemote(appliance, road === 'cloud' ? 'online' : 'offline');
  }

  private async goToRealRemote(appliance: IrAppliance, comm_mode: CommMode) {
    // The assertion checks nothing at run time; open calls this only after it has found a blaster.
    const visit = remoteVisit(appliance, comm_mode, this.state.devicesInfo())!;
    const { type, ir_appliance_id: id } = visit;
    // Spreading false adds nothing, so the extra fields appear only for their type: a set-top box
    // gets tv_data and paired_tv, an air conditioner its last status, or null if there is none.
    await this.navCtrl.push('RealRemotePage', {
      ...visit,
      ...(type === setTopBoxType && this.televisions(appliance)),
      ...(type === airConditionerType && {
        current_ac_status: this.local.getCurrentAcStatus<AcState>(id) ?? null,
      }),
    });
  }

  private async goToEpgPage(box: IrAppliance) {
    const channelGroupData = await answerOf<ChannelMeta>((ok, err) =>
      this.ds.getChannelGroupData(ok, err),
    );
    // Without channel data the run ends here, since open has already handed over to this method.
    if (!channelGroupData || !this.isShown()) return;
    const { wd_id: device_id, _id: sb_id } = blasterOf(box)!;
    await this.navCtrl.push('EpgMainPage', {
      channelGroupData,
      codeset: box.remote_codeset,
      device_id,
      sb_id,
      ir_appliance: box,
      ...this.televisions(box),
    });
  }

  private televisions(box: IrAppliance) {
    // The paired television is looked up among all appliances, not in the narrower tv_data.
    const all = this.state.appliances();
    return { tv_data: televisionsOf(all), paired_tv: pairedTelevision(box, all) };
  }

  /** Pairs the appliance with a blaster, into whose room it moves, and opens it then. */
  private async doRadio(appliance: IrAppliance) {
    const list = await answerOf<RoomsDeviceList>((ok, err) =>
      this.ds.getSboards(this.state.home(), ok, err, false, 'room,swappliance,wubodevice'),
    );
    if (!list || !this.isShown()) return;
    // A blaster named Hub in the room Den gets a label with both names and a value with paired_ud
    // and room_id. Outside a room the label is just Hub, and the request says nothing of a room.
    const choices = groupsOf(list)
      .flatMap((group) => blastersFor(group.room_id, [group]))
      .flatMap(({ devices, room_id, room_name: room }) =>
        devices.map(({ _id: paired_ud, device_name: name }) => ({
          label: room ? this.say.text('RemotePage.inRoom', { name, room }) : name,
          value: { paired_ud, ...(room_id && { room_id }) },
        })),
      );
    if (!choices.length) return this.say.alert('RemotePage.pair', 'DeviceListPage.noDevice');
    const chosen = await this.pick({ head: 'RemotePage.pair', ok: 'common.select' }, choices);
    if (!chosen) return;
    const id = remoteId(appliance);
    const paired = await succeeds((ok, err) => this.ds.postEditIrApp({ id, ...chosen }, ok, err));
    // The appliance passed in still lacks its blaster, so the list has to be reloaded before the
    // record is looked up again.
    if (!paired || !(await this.state.reload())) return;
    const now = this.state.find(id);
    // Asking for the blaster here keeps the two methods from looping: if the reloaded record still
    // had none, open would come straight back to the choice.
    if (now && blasterOf(now) && this.isShown()) await this.open(now);
  }

  private isShown = () => this.navCtrl.isAt('RemotePage');
}
