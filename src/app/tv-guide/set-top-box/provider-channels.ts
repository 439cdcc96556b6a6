import { GuideChannels, ProviderMap } from '../../core/model/guide';

/** A channel in the provider's list; `id` is the provider's. */
export interface ProviderChannel {
  id: string;
  name: string;
  number: string;
}

/** Returns channel names by the providers' channel ids. */
export const mapChannelNames = (channels: GuideChannels): Record<string, string | undefined> =>
  Object.fromEntries(
    Object.values(channels).flatMap(({ source2_channel_id = [], channelname = '' } = {}) =>
      source2_channel_id.map((id) => [id, channelname]),
    ),
  );

/** Returns the provider's channels sorted by number, one for each; invalid numbers are left out. */
export function listProviderChannels(
  channels: GuideChannels,
  numbers: ProviderMap = {},
): ProviderChannel[] {
  const byNumber = new Map<string, ProviderChannel>();
  for (const [id, name = ''] of Object.entries(mapChannelNames(channels))) {
    const number = String(numbers[id] ?? '');
    if (/^[1-9]\d*$/.test(number)) byNumber.set(number, { id, name, number });
  }
  return [...byNumber.values()].sort((a, b) => Number(a.number) - Number(b.number));
}

/** Filters by number if the text starts with one, otherwise by name. */
export function filterChannels(channels: ProviderChannel[], text: string): ProviderChannel[] {
  if (!text.trim()) return channels;
  if (Number.parseInt(text, 10)) return channels.filter(({ number }) => number.includes(text));
  const part = text.toLowerCase();
  return channels.filter(({ name }) => name.toLowerCase().includes(part));
}
