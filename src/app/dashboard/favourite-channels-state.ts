/*
 * Combines the favourite channels with the channel metadata into cards, and opens the programmes
 * of a tapped card. Opening needs a set-top box of the current home that is paired with a device
 * there: the box chosen earlier comes first, then the account's default, and otherwise the user is
 * asked. load() starts the requests for the favourites, the default box and the metadata; the
 * first two are reset with the home, the metadata is not.
 */
import { computed, inject, linkedSignal, Service } from '@angular/core';
import { Say } from '../core/dialogs/say.service';
import { getChannelThumbnailLink } from '../core/utils/channels';
import { setTopBoxType } from '../core/infrared/appliance-types';
import { ChannelMeta } from '../core/model/guide';
import { IrAppliance } from '../core/model/infrared';
import { exclusiveAction } from '../core/pages/exclusive-request';
import { cloudData } from '../core/pages/cloud-data';
import { onAppEvent } from '../core/pages/on-app-event';
import { DataService } from '../core/rest/data.service';
import { ChannelCard, TvGuideModals } from '../tv-guide/tv-guide.modals';
import { pickOne } from '../ui/prompts/pick-one';
import { DashboardState } from './dashboard-state';
import { ShortcutKeySender } from './shortcut-key-sender';

/** The user's favourite channels, and the way from them to the TV guide. */
@Service({ autoProvided: false })
export class FavouriteChannelsState {
  private readonly state = inject(DashboardState);
  private readonly keySender = inject(ShortcutKeySender);
  private readonly ds = inject(DataService).background;
  private readonly say = inject(Say);
  private readonly guideModals = inject(TvGuideModals);
  private readonly pick = pickOne();

  /**
   * Not tied to the home, unlike the two below, so load() can skip it once it has a value.
   */
  private readonly channelMeta = cloudData<ChannelMeta>((ok, err) =>
    this.ds.getChannelGroupData(ok, err),
  );
  /** The channel picker changes them itself. */
  private readonly favourites = this.state.resetWithHome(
    cloudData<Record<string, unknown>>((ok, err) =>
      this.ds.getFavChannels(({ fav_channels }) => ok(fav_channels), err, false),
    ),
  );
  /**
   * Id of the account's default set-top box, which may be in another home; empty if there is none.
   */
  private readonly defaultBoxId = this.state.resetWithHome(
    cloudData<string>((ok, err) =>
      this.ds.getUser(
        ({ default_appliances }) => {
          const box = default_appliances?.stb;
          ok(box?.stb_provider_id ? box._id : '');
        },
        err,
        false,
      ),
    ),
  );

  /** Id of the box that the user has chosen, until another home becomes the current one. */
  private readonly chosenBoxId = linkedSignal<string, string | undefined>({
    source: this.state.records.home,
    // The home id is not used as a value; its change alone drops the choice that askForDefaultSTB
    // stored.
    computation: () => undefined,
  });

  readonly cards = computed(() => {
    // Before the metadata has loaded the map is empty, so the favourites are dropped below and the
    // list of cards is empty.
    const channels = this.channelMeta.value()?.[3].channels ?? {};
    // Only the keys of the favourites matter: each one is looked up in the channel map. Returning
    // an empty array makes flatMap leave that favourite out.
    return Object.keys(this.favourites.value() ?? {}).flatMap((favourite): ChannelCard | [] => {
      const { id, channelname } = channels[favourite] ?? {};
      if (!id || !channelname) return [];
      const thumbnail = getChannelThumbnailLink(channelname);
      return { channelid: id, channel_name: channelname, thumbnail };
    });
  });

  constructor() {
    // The defaults are changed on a page above this one.
    onAppEvent('REFRESH_USER_DEFAULTS', () => {
      // The choice takes precedence over the default in openPrograms, so a changed default would
      // have no effect if the choice stayed.
      this.chosenBoxId.set(undefined);
      this.defaultBoxId.load();
    });
  }

  /**
   * Does nothing while offline. Otherwise the default box and the favourites are requested on each
   * call, the metadata only while it has no value.
   */
  load() {
    if (!this.state.isOnline()) return;
    this.defaultBoxId.load();
    if (!this.channelMeta.value()) this.channelMeta.load();
    this.favourites.load();
  }

  readonly goToChannelPrograms = exclusiveAction((card: ChannelCard) => this.openPrograms(card));

  /** Asks for a set-top box if the known one is not in this home or has no blaster. */
  private async openPrograms(card: ChannelCard) {
    const { records } = this.state;
    const findBlaster = (box?: IrAppliance) => records.find('devices', box?.paired_ud?._id);
    const knownBox = records.find('remotes', this.chosenBoxId() ?? this.defaultBoxId.value());
    // A default box of another home is not among these remotes, so it leads to the question just
    // as an unpaired box does.
    const box = findBlaster(knownBox) ? knownBox : await this.askForDefaultSTB();
    if (!box) return;
    // Looked up again because the box may come from the question, which also offers boxes without
    // a blaster.
    const blaster = findBlaster(box);
    if (!blaster) return this.keySender.explainUnpaired(box.name);
    const meta = this.channelMeta.value();
    if (meta) void this.guideModals.openChannelPrograms(card, box._id, meta);
  }

  goToChannelList() {
    const channels = this.channelMeta.value()?.[3].channels;
    // Both must have loaded: the picker needs the channels to offer and the favourites to change.
    if (!channels || !this.favourites.value()) return;
    const channel_list = Object.values(channels).flatMap((channel) => channel ?? []);
    void this.guideModals.openChannelPicker({ channel_list, fav_channels: this.favourites });
  }

  private async askForDefaultSTB(): Promise<IrAppliance | undefined> {
    const { remotes } = this.state.records;
    const appliances = remotes.value()?.appliances;
    if (!appliances) {
      // Only starts the request and does not wait for it; the user has to tap the channel again.
      remotes.load();
      this.say.toast('common.notLoaded');
      return undefined;
    }
    const boxes = appliances.filter(({ type }) => type === setTopBoxType);
    const [first, ...others] = boxes;
    if (!first) {
      this.say.alert('HomePage.noBox', 'HomePage.noBoxText');
      return undefined;
    }
    const choices = boxes.map((value) => {
      const { name, room_id } = value;
      const room = room_id?.name;
      return {
        label: room ? this.say.translate('HomePage.boxInRoom', { name, room }) : name,
        value,
      };
    });
    const question = { head: 'HomePage.chooseBox', ok: 'HomePage.select' };
    // A single box is taken without asking; from two boxes on the user picks one.
    const chosen = others.length ? await this.pick(question, choices) : first;
    // Remembered for the next tap only within this state; the account's default is not changed
    // here.
    if (chosen) this.chosenBoxId.set(chosen._id);
    return chosen;
  }
}
