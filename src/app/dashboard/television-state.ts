/*
 * Turns the favourite channels into cards and leads from a card to the channel's programmes or to
 * the channel picker. Three readings feed this: the channel data, the home's favourites and the
 * set-top box; enter loads them and has to run before the cards can fill. Opening programmes needs
 * a box whose blaster is among the home's devices, so a missing one leads to a question first, and
 * the answer is written into the box reading, where the second attempt finds it.
 */
import { setTopBoxType } from '../core/infrared/appliance-types';
import { computed, inject, Service } from '@angular/core';
import { Say } from '../core/dialogs/say.service';
import { getChannelThumbnailLink } from '../core/help/channels';
import { remoteId } from '../core/help/own-id';
import { ChannelMeta } from '../core/model/guide';
import { DefaultAppliance, IrAppliance, IrAppliances } from '../core/model/infrared';
import { oneRun } from '../core/pages/attempts';
import { reading } from '../core/pages/reading';
import { whileAlive } from '../core/pages/while-shown';
import { DataService } from '../core/rest/data.service';
import { answerOf } from '../core/requests';
import { ChannelCard, TvGuideModals } from '../tv-guide/tv-guide.modals';
import { pickOne } from '../ui/ask/pick-one';
import { DashboardState } from './dashboard-state';
import { RemoteKeys } from './remote-keys';

/** The set-top box that channels are switched on. */
type SetTopBox = DefaultAppliance | IrAppliance;

/**
 * The blaster comes either as a plain id or as an object with an _id; both are reduced to the
 * record id that deviceOf compares.
 */
const blasterOf = ({ paired_ud }: SetTopBox) =>
  typeof paired_ud === 'string' ? paired_ud : (paired_ud?._id ?? '');

/** The user's favourite channels and the way from them into the programme guide. */
@Service({ autoProvided: false })
export class TelevisionState {
  private readonly state = inject(DashboardState);
  private readonly keys = inject(RemoteKeys);
  private readonly ds = inject(DataService);
  private readonly say = inject(Say);
  private readonly guide = inject(TvGuideModals);
  private readonly pick = pickOne();

  private readonly meta = reading<ChannelMeta>((ok, err) => this.ds.getChannelGroupData(ok, err));
  /** The channel picker changes the map itself. */
  private readonly favourites = this.state.ofHome(
    reading<Record<string, unknown>>((ok, err) =>
      this.ds.getFavChannels(({ fav_channels }) => ok(fav_channels), err, false),
    ),
  );
  /** The account's default box, or the one that was chosen since; null when there is none. */
  private readonly box = this.state.ofHome(
    reading<SetTopBox | null>((ok, err) =>
      this.ds.getUser(
        ({ default_appliances }) => {
          // A default counts only if it has a stb_provider_id. Otherwise a box chosen earlier is
          // kept, so a reload doesn't discard the user's choice. The final null means "loaded, but
          // none", as opposed to undefined for "not loaded", a difference enter relies on.
          const box = default_appliances?.stb;
          ok(box?.stb_provider_id ? box : (this.box.value() ?? null));
        },
        err,
        false,
      ),
    ),
  );

  /**
   * Uses only the keys of the favourites map and looks each up in the channel data. Cards stay
   * empty until both are loaded, and a favourite without a known id or name is skipped. Keys that
   * are integers come in ascending order, whatever order they were added in.
   */
  readonly cards = computed(() => {
    const channels = this.meta.value()?.[3].channels ?? {};
    return Object.keys(this.favourites.value() ?? {}).flatMap((favourite): ChannelCard | [] => {
      const { id, channelname } = channels[favourite] ?? {};
      if (!id || !channelname) return [];
      const thumbnail = getChannelThumbnailLink(channelname);
      return { channelid: id, channel_name: channelname, thumbnail };
    });
  });

  constructor() {
    // The defaults are chosen on a page that covers this one.
    whileAlive('REFRESH_USER_DEFAULTS', () => this.box.load());
  }

  /**
   * Does nothing while offline. The favourites are loaded on every call, the other two only while
   * missing. The box is compared with undefined because null is a valid answer: a test for any
   * empty value would request the user again on every call for accounts without a box.
   */
  enter() {
    if (!this.state.online()) return;
    if (this.box.value() === undefined) this.box.load();
    if (!this.meta.value()) this.meta.load();
    this.favourites.load();
  }

  readonly goToChannelPrograms = oneRun((card: ChannelCard) => this.openPrograms(card));

  /** Asks which set-top box is meant when none is known, or when the known one has lost its blaster. */
  private async openPrograms(current: ChannelCard, asked = false): Promise<void> {
    // A known box without a blaster leads to one question; if the box chosen then has none either,
    // the asked flag ends the recursion and the user gets an explanation instead of the same
    // question again. When the question yields no box, nothing opens.
    const box = this.box.value();
    const blaster = box && this.deviceOf(blasterOf(box));
    if (!box || (!blaster && !asked)) {
      if (await this.askForDefaultSTB()) await this.openPrograms(current, true);
      return;
    }
    if (!blaster) return this.keys.explainUnpaired(box.name);
    const meta = this.meta.value();
    if (meta) void this.guide.openChannelPrograms(current, remoteId(box), meta);
  }

  /**
   * Needs both the channels and the favourites, and does nothing until they are loaded. Afterwards
   * the favourites are reloaded unless the picker explicitly returns update: false.
   */
  async goToChannelList() {
    const channels = this.meta.value()?.[3].channels;
    const fav_channels = this.favourites.value();
    if (!channels || !fav_channels) return;
    // The ?? [] makes flatMap drop empty entries of the channel map.
    const channel_list = Object.values(channels).flatMap((channel) => channel ?? []);
    const closed = await this.guide.openChannelPicker({ channel_list, fav_channels });
    // The phone's own way back closes it without a word.
    if (closed?.update !== false) this.favourites.load();
  }

  /**
   * Compares record ids, since that is what blasterOf returns, and not the id the device is listed
   * under.
   */
  private deviceOf = (record: string) =>
    this.state.feed.devices().find(({ about }) => about().recordId === record);

  /** The choice lasts as long as the page shows this home. */
  private async askForDefaultSTB(): Promise<boolean> {
    // Resolves to true only if a box is now set. A failed request, a home without boxes and a
    // cancelled choice all give false, which makes openPrograms stop.
    const home = this.state.home();
    const answer = await answerOf<IrAppliances>((ok, err) =>
      this.ds.getIrAppliances(home, ok, err),
    );
    if (!answer) return false;
    const boxes = answer.appliances.filter(({ type }) => type === setTopBoxType);
    // A single box is taken without asking; the choice appears from two boxes on.
    const [first, ...others] = boxes;
    if (!first) {
      this.say.alert('HomePage.noBox', 'HomePage.noBoxText');
      return false;
    }
    // The room tells boxes of the same name apart: "Box" in the room "Attic" becomes "Box in
    // Attic", and without a room the name stands alone.
    const choices = boxes.map((value) => {
      const room = value.room_id?.name;
      return { label: room ? `${value.name} in ${room}` : value.name, value };
    });
    const question = { head: 'HomePage.chooseBox', ok: 'HomePage.select' };
    const chosen = others.length ? await this.pick(question, choices) : first;
    // Set on the reading itself, so that openPrograms sees it at once; nothing is sent to the
    // account.
    if (chosen) this.box.value.set(chosen);
    return !!chosen;
  }
}
