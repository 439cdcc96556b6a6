import { inject, Signal } from '@angular/core';
import { DataService } from '../../core/rest/data.service';
import { successOf } from '../../core/requests';

/** The ids of the user's favourite channels, as keys. */
interface FavouriteChannels {
  value: Signal<Record<string, unknown> | undefined>;
  /** Notifies about changes made in place. */
  markChanged: () => void;
}

/** Adds and removes favourite channels, once the cloud has accepted that. */
export function favouriteToggle({ value, markChanged }: FavouriteChannels) {
  const ds = inject(DataService);
  const isFavourite = (channel: string) => !!value()?.[channel];

  /** Returns whether the cloud has accepted. It may know the channel by another id. */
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

  return { isFavourite, isLoaded: () => !!value(), toggle };
}
