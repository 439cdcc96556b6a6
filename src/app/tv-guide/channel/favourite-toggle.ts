import { inject, Signal } from '@angular/core';
import { DataService } from '../../core/rest/data.service';
import { successOf } from '../../core/requests';

/** The user's favourite channels by id, as a screen holds them. */
interface FavouriteChannels {
  value: Signal<Record<string, unknown> | undefined>;
  /** Shows again what was changed in place. */
  markChanged: () => void;
}

/** The hearts beside channels: filled for a favourite. A tap changes that as soon as the cloud agrees. */
export function favouriteToggle({ value, markChanged }: FavouriteChannels) {
  const ds = inject(DataService);
  const isFavourite = (channel: string) => !!value()?.[channel];

  /** Answers whether the cloud agreed, which may know the channel by another id. */
  const toggle = async (channel: string, channel_id = channel) => {
    const action = isFavourite(channel) ? 'remove' : 'add';
    const isSaved = await successOf((ok, err) =>
      ds.postEditFavChannels({ channel_id, action }, ok, err),
    );
    if (!isSaved) return false;
    const favourites = value() ?? {};
    if (action === 'add') favourites[channel] = 1;
    else Reflect.deleteProperty(favourites, channel);
    markChanged();
    return true;
  };

  return { isFavourite: isFavourite, isLoaded: () => !!value(), toggle };
}
