import { computed, inject, Service, signal } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { AlertService } from '../core/dialogs/alert.service';
import { ToastService } from '../core/dialogs/toast.service';
import { getChannelThumbnailLink } from '../core/help/channels';
import { ChannelMeta, ProviderMap } from '../core/model/guide';
import { DefaultAppliance, IrAppliance } from '../core/model/infrared';
import { newestOnly, oneRun } from '../core/pages/attempts';
import { whileAlive } from '../core/pages/while-shown';
import { DataService } from '../core/rest/data.service';
import { ChannelCard, TvGuideModals } from '../tv-guide/tv-guide.modals';
import { pickOne } from '../ui/pick-one';
import { DashboardState } from './dashboard-state';
import { RemoteKeys } from './remote-keys';

/** The set-top box that channels are switched on. */
type SetTopBox = DefaultAppliance | IrAppliance;

const blasterOf = ({ paired_ud }: SetTopBox) =>
  typeof paired_ud === 'string' ? paired_ud : (paired_ud?._id ?? '');

/** The user's favourite channels and the way from them into the programme guide. */
@Service({ autoProvided: false })
export class TelevisionState {
  private readonly state = inject(DashboardState);
  private readonly keys = inject(RemoteKeys);
  private readonly ds = inject(DataService);
  private readonly alert = inject(AlertService);
  private readonly toast = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly guide = inject(TvGuideModals);
  private readonly pick = pickOne();
  private readonly newest = newestOnly();

  private readonly meta = signal<ChannelMeta | undefined>(undefined);
  /** The channel picker changes the map itself. */
  private readonly favourites = this.state.ofHome<Record<string, unknown> | undefined>(
    () => undefined,
  );
  private readonly box = this.state.ofHome<SetTopBox | undefined>(() => undefined);
  private readonly defaultsRead = this.state.ofHome(() => false);
  private numbers?: { provider: string; map: ProviderMap };

  readonly cards = computed(() => {
    const channels = this.meta()?.[3].channels ?? {};
    return Object.keys(this.favourites() ?? {}).flatMap((favourite): ChannelCard | [] => {
      const { id, channelname } = channels[favourite] ?? {};
      if (!id || !channelname) return [];
      const thumbnail = getChannelThumbnailLink(channelname);
      return { channelid: id, channel_name: channelname, thumbnail };
    });
  });

  constructor() {
    // The defaults are chosen on a page that covers this one.
    whileAlive('REFRESH_USER_DEFAULTS', () => this.defaultsRead.set(false));
  }

  enter() {
    if (!this.state.online()) return;
    if (!this.defaultsRead()) this.getUserDefaults();
    if (!this.meta()) this.ds.getChannelGroupData((meta) => this.meta.set(meta), ignored);
    this.getFavouriteChannels();
  }

  readonly goToChannelPrograms = oneRun((card: ChannelCard) => this.openPrograms(card));

  /** Asks which set-top box is meant when none is known, or when the known one has lost its blaster. */
  private async openPrograms(current: ChannelCard, asked = false): Promise<void> {
    const box = this.box();
    const blaster = box && this.deviceOf(blasterOf(box));
    if (!box || (!blaster && !asked)) {
      if (await this.askForDefaultSTB()) await this.openPrograms(current, true);
      return;
    }
    if (!blaster) return this.keys.explainUnpaired(box.name);
    const [codeset, provider_map] = await Promise.all([
      this.keys.getRemoteCodeset(box.remote_codeset ?? '').catch((error: Error) => {
        void this.toast.bottomToast_Short(error.message);
      }),
      this.getProviderMap(box.stb_provider_id ?? ''),
    ]);
    const channel_meta2 = this.meta();
    if (!codeset || !channel_meta2) return;
    this.guide.openChannelPrograms({
      current,
      channel_meta: channel_meta2[3].channels,
      channel_meta2,
      provider_map,
      stb_provider_id: box.stb_provider_id ?? '',
      sb_id: blasterOf(box),
      device_id: blaster.id,
      ir_appliance: box,
      ir_appliance_name: box.name,
      STBRemote: [codeset],
    });
  }

  async goToChannelList() {
    const channels = this.meta()?.[3].channels;
    const fav_channels = this.favourites();
    if (!channels || !fav_channels) return;
    const channel_list = Object.values(channels).flatMap((channel) => channel ?? []);
    const closed = await this.guide.openChannelPicker({ channel_list, fav_channels });
    if (closed?.update) this.getFavouriteChannels();
  }

  private deviceOf = (record: string) =>
    this.state.feed.devices().find(({ about }) => about().recordId === record);

  private getUserDefaults() {
    const home = this.state.home();
    this.ds.getUser(
      ({ default_appliances }) => {
        if (home !== this.state.home()) return;
        this.defaultsRead.set(true);
        const box = default_appliances?.stb;
        if (box?.stb_provider_id) this.box.set(box);
      },
      ignored,
      false,
    );
  }

  private getFavouriteChannels() {
    const take = this.newest(({ fav_channels }: { fav_channels: Record<string, unknown> }) =>
      this.favourites.set(fav_channels),
    );
    this.ds.getFavChannels(take, ignored, false);
  }

  /** The choice lasts as long as the page shows this home. */
  private async askForDefaultSTB(): Promise<boolean> {
    const home = this.state.home();
    const appliances = await new Promise<IrAppliance[] | undefined>((ok) =>
      this.ds.getIrAppliances(
        home,
        (answer) => ok(answer.appliances),
        () => ok(undefined),
      ),
    );
    if (!appliances) return false;
    const boxes = appliances.filter(({ type }) => type === 'Set Top Box');
    const [first, ...others] = boxes;
    if (!first) {
      void this.alert.showAlert(this.say('HomePage.noBox'), this.say('HomePage.noBoxText'));
      return false;
    }
    const question = {
      head: this.say('HomePage.chooseBox'),
      cancel: this.say('common.cancel'),
      ok: this.say('HomePage.select'),
    };
    const choices = boxes.map((value) => {
      const room = value.room_id?.name;
      return { label: room ? `${value.name} in ${room}` : value.name, value };
    });
    const chosen = others.length ? await this.pick(question, choices) : first;
    if (chosen) this.box.set(chosen);
    return !!chosen;
  }

  /** The provider's channel numbers; without them the guide asks for the number. */
  private async getProviderMap(provider: string): Promise<ProviderMap | undefined> {
    if (!provider) return undefined;
    if (this.numbers?.provider === provider) return this.numbers.map;
    const map = await new Promise<ProviderMap | undefined>((ok) =>
      this.ds.getProviderMap(
        provider,
        ([numbers]) => ok(numbers),
        () => ok(undefined),
        false,
      ),
    );
    if (map) this.numbers = { provider, map };
    return map;
  }

  private say = (key: string) => this.translate.instant(key) as string;
}

const ignored = (failure: unknown) => console.info('Television is not complete', failure);
