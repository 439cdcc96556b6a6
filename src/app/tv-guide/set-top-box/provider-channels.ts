import { GuideChannels, ProviderMap } from '../../core/model/guide';

/** A channel of a provider; `id` is that of the provider's table. */
export interface ProviderChannel {
  id: string;
  name: string;
  number: string;
}

/** What the guide calls the channels of the providers' tables, by their ids there. */
export const mapChannelNames = (channels: GuideChannels): Record<string, string | undefined> =>
  Object.fromEntries(
    Object.values(channels).flatMap(({ source2_channel_id = [], channelname = '' } = {}) =>
      source2_channel_id.map((id) => [id, channelname]),
    ),
  );

/** The provider's channels in the order of their numbers, one for each; what is no plain number is left out. */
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

/** Finds channels by a part of the number, when the text begins with one, or else of the name. */
export function filterChannels(channels: ProviderChannel[], text: string): ProviderChannel[] {
  if (!text.trim()) return channels;
  if (Number.parseInt(text, 10)) return channels.filter(({ number }) => number.includes(text));
  const part = text.toLowerCase();
  return channels.filter(({ name }) => name.toLowerCase().includes(part));
}
