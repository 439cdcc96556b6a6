import { CloudData } from '../../core/pages/cloud-data';
import { optimisticChoice } from '../../core/records/optimistic-choice';

/** The ids of the user's favourite channels, as keys. */
export type FavouriteChannelIds = Pick<
  CloudData<Record<string, unknown>>,
  'value' | 'markChanged' | 'load'
>;

interface Change {
  channel_id: string;
  action: 'add' | 'remove';
}

/** Adds and removes favourite channels. `onSaved` is called for a channel's latest change. */
export function favouriteToggle(
  favourites: () => FavouriteChannelIds,
  onSaved: (channel: string, action: Change['action']) => void = () => undefined,
) {
  const change = optimisticChoice<Change>(
    { load: (onEnd) => favourites().load(onEnd) },
    {
      send: (cloud, _channel, body, ok, err) => cloud.postEditFavChannels(body, ok, err),
      onAccepted(channel, { action }, isLatest) {
        const { value, markChanged } = favourites();
        value.update((all) => {
          const { [channel]: _, ...others } = all ?? {};
          return action === 'add' ? { ...others, [channel]: 1 } : others;
        });
        markChanged();
        if (isLatest) onSaved(channel, action);
      },
    },
  );
  const isFavourite = (channel: string) => {
    const pending = change.pending(channel);
    return pending ? pending.action === 'add' : !!favourites().value()?.[channel];
  };
  /** The cloud may know the channel by another id. */
  const toggle = (channel: string, channel_id = channel) =>
    change(channel, { channel_id, action: isFavourite(channel) ? 'remove' : 'add' });

  return { isFavourite, isLoaded: () => !!favourites().value(), toggle };
}
