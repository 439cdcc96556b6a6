import { signal } from '@angular/core';
import { getChannelThumbnailLink, switchToChannel } from '../../core/help/channels';
import { remoteId } from '../../core/help/own-id';
import { RemoteControl } from '../../core/infrared/key-signal';
import { ChannelMeta, GuideChannels, Programme, ProviderMap } from '../../core/model/guide';
import { Codeset } from '../../core/model/infrared';
import { Television } from '../../ui/remote/television-power';

/** What is known of a set-top box when a screen of the guide is opened for it. */
export interface BoxRecord {
  appliance?: { _id: string; name: string; stb_provider_id?: string | null };
  /** The blaster that sends for it: the id of its record, and its own. */
  blaster?: { _id: string; wd_id: string };
  meta?: ChannelMeta;
  /** Its remote can also come later. */
  codeset?: Codeset | undefined;
  televisions?: Television[];
  paired?: Television | undefined;
}

const noChannels: ChannelMeta = [{}, {}, {}, { channels: {} }];

/** The set-top box that a guide is about; all screens of the guide share it, and see what changes. */
export class GuideBox {
  /** Its own id. */
  readonly id: string | null;
  readonly name: string;
  readonly provider: string;
  readonly blaster: { _id: string; wd_id: string } | undefined;
  readonly channels: GuideChannels;
  readonly languages: readonly string[];
  readonly codeset = signal<Codeset | undefined>(undefined);
  readonly numbers = signal<ProviderMap | undefined>(undefined);
  /** The channels by their numbers at the provider. */
  readonly channelsByNumber = signal<Record<string, string>>({});
  /** The airings of which the user will be reminded. */
  readonly reminders = signal<readonly Programme[]>([]);
  readonly televisions: Television[];
  /** The television that the box belongs to. */
  readonly paired = signal<Television | undefined>(undefined);
  /**
   * Over when its remote and its numbers have come, or cannot be had; a missing remote is read anew. Set
   * by whoever reads them.
   */
  settle: () => Promise<unknown> = () => Promise.resolve();
  private readonly meta: ChannelMeta;

  constructor({ appliance, blaster, meta = noChannels, ...more }: BoxRecord) {
    this.id = appliance ? remoteId(appliance) : null;
    this.name = appliance?.name ?? '';
    this.provider = appliance?.stb_provider_id ?? '';
    this.blaster = blaster;
    this.meta = meta;
    this.channels = meta[3].channels;
    this.languages = meta[0].languages ?? [];
    this.televisions = more.televisions ?? [];
    this.codeset.set(more.codeset);
    this.paired.set(more.paired);
  }

  channelName = (channel: string) => this.channels[channel]?.channelname ?? '';
  logoOf = (channel: string) => getChannelThumbnailLink(this.channelName(channel));

  /** The provider's number of a channel as it is shown: nothing, or "unknown", when it has none. */
  numberOf(channel: string): string {
    const [numbers, sources] = [this.numbers(), this.channels[channel]?.source2_channel_id];
    if (!numbers || !sources) return 'unknown';
    if (sources.length < 2) return String(numbers[sources[0] ?? ''] ?? '');
    return String(numbers[sources.find((source) => source in numbers) ?? ''] ?? 'unknown');
  }

  /** Its remote in the hand; nothing before its codeset has come. */
  control(): RemoteControl | undefined {
    const { id, blaster, codeset } = this;
    const known = codeset();
    if (!blaster || !known) return undefined;
    const { _id: userdevice, wd_id: device } = blaster;
    return { ir_app: id ?? '', device, userdevice, codesetId: known._id, codeset: known };
  }

  /** What tunes the box to a channel of the guide; nothing when its number is not known. */
  tuningTo = (channel: string) => this.tuning(channel);
  /** What tunes the box to a number; nothing when its remote cannot dial that. */
  tuningFor = (number: string) => this.tuning(undefined, number);

  private tuning(channel?: string, number?: string) {
    const { _id = '', wd_id = '' } = this.blaster ?? {};
    const codesets = [this.codeset()].flatMap((one) => one ?? []);
    const found = switchToChannel(
      channel,
      this.meta,
      this.numbers(),
      _id,
      wd_id,
      codesets,
      this.id ?? '',
      number,
    );
    return found === 'NO CHANNEL' ? undefined : found;
  }
}

/** A guide hands on its box; whoever else opens one of its screens tells what is known of one. */
export const boxOf = (known: GuideBox | BoxRecord) =>
  known instanceof GuideBox ? known : new GuideBox(known);
