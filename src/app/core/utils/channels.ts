import { AppConstants } from '../brand/app-constants';
import { ChannelMeta, GuideChannels, ProviderMap } from '../model/guide';
import { Codeset, IrKey, IrKeys } from '../model/infrared';

type ChannelNumber = string | number;

/**
 * What dials a channel number: codes separated by commas, for raw codesets the key records. Nothing
 * when the remote lacks one of the digits: the box would go to another channel.
 */
export function getCodesForChannel(
  number: ChannelNumber,
  keys: IrKeys,
  stbType?: number,
): string | IrKey[] | undefined {
  const digits = Array.from(String(number), (digit) => keys[digit]);
  if (!digits.length || !digits.every((key) => !!key)) return undefined;
  if (!stbType || stbType === 1) return digits.join(',');
  return (digits as IrKey[]).map((key) => ({
    ...key,
    ...(key.first_seq_len && {
      len: Math.trunc(Number(key.first_seq_len)) + Math.trunc(Number(key.sec_seq_len)),
    }),
  }));
}

/** The provider's number of a channel, or "unknown". */
export function channel_num_finder(
  channelId: string,
  providerMap: ProviderMap | undefined,
  channels: GuideChannels,
): ChannelNumber {
  const sources = channels[channelId]?.source2_channel_id ?? [];
  return sources.map((source) => providerMap?.[source]).find(Boolean) ?? 'unknown';
}

/**
 * What tunes a set-top box to a channel of the guide or, when given, to the number that the user typed;
 * "NO CHANNEL" when there is no number, or none that its remote can dial.
 */
export function switchToChannel(
  channelId: string | undefined,
  [, , , { channels }]: ChannelMeta,
  providerMap: ProviderMap | undefined,
  paired_ud: string,
  device: string,
  [codeset]: Codeset[],
  ir_app: string,
  typed?: ChannelNumber,
) {
  const number = typed || (channelId && channel_num_finder(channelId, providerMap, channels));
  if (!number || number === 'unknown' || !codeset) return 'NO CHANNEL';
  const codes = getCodesForChannel(number, codeset.keys?.[0] ?? {}, codeset.type);
  if (!codes) return 'NO CHANNEL';
  const { protocol, len, proto_name, wave_gap, type, freq, rpt_cnt, mask } = codeset;
  return {
    channelid: String(number),
    paired_ud,
    device,
    protocol,
    len,
    proto_name,
    wave_gap,
    stb_type: type,
    freq,
    rpt_cnt,
    codes,
    ...(mask && { mask }),
    ir_app,
  };
}

export const getChannelThumbnailLink = (name: string) =>
  `${AppConstants.channel_thumbs_base}${encodeURIComponent(name)}.png`;
