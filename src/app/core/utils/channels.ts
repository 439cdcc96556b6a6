import { AppConstants } from '../brand/app-constants';
import { ChannelMeta, GuideChannels, ProviderMap } from '../model/guide';
import { Codeset, IrKey, IrKeys } from '../model/infrared';
import { applyMask } from './infrared-signals';

type ChannelNumber = string | number;

/**
 * The codes that dial a channel number; key objects for raw codesets. Undefined if the remote lacks
 * a digit, as the box would tune to a wrong channel.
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

/** Whether the codes of a channel number are those of this codeset, masked or not. */
export function isFromCodeset(codes: unknown, { keys, mask }: Codeset): boolean {
  const digits = Array.from('0123456789', (digit) => keys?.[0]?.[digit]).flatMap(
    (key) => key ?? [],
  );
  const known = digits.flatMap((key) => {
    const code = typeof key === 'string' ? key : key.code;
    return mask ? [code, applyMask(code, String(mask))] : [code];
  });
  const sent = typeof codes === 'string' ? codes.split(',') : [codes as IrKey[]].flat();
  return sent.every((key) => known.includes(typeof key === 'string' ? key : key.code));
}

/** Finds a provider's number for a channel; "unknown" if there is none. */
export function channel_num_finder(
  channelId: string,
  providerMap: ProviderMap | undefined,
  channels: GuideChannels,
): ChannelNumber {
  const sources = channels[channelId]?.source2_channel_id ?? [];
  return sources.map((source) => providerMap?.[source]).find(Boolean) ?? 'unknown';
}

/**
 * The signal that tunes a set-top box to a channel or to a `typed` number. "NO CHANNEL" if the
 * number is unknown or the remote cannot dial it.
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
