import { computed, inject, Service } from '@angular/core';
import { Airing } from '../../core/model/guide';
import { onPageEnter } from '../../core/pages/on-page-enter';
import { pagedData } from '../../core/pages/paged-data';
import { cloudData } from '../../core/pages/cloud-data';
import { onRefreshDue } from '../../core/pages/refresh';
import { DataService } from '../../core/rest/data.service';
import { favouriteToggle } from '../channel/favourite-toggle';
import { isTooLateFor } from '../programme/programme-card';
import { GuideFilters } from './guide-filters';

/** The guide's list of channels with their current airings, and the user's favourite channels. */
@Service({ autoProvided: false })
export class ChannelsState {
  private readonly ds = inject(DataService).background;
  private readonly filters = inject(GuideFilters);

  readonly favourites = cloudData<Record<string, unknown>>((ok, err) =>
    this.ds.getFavChannels(({ fav_channels }) => ok(fav_channels), err, false),
  );
  readonly favouriteToggle = favouriteToggle(() => this.favourites);

  /** The cloud filters by one type only; several mean all. */
  private readonly filter = computed(() => {
    const [type, ...others] = this.filters.types();
    return { languages: this.filters.languages().join(), type: others.length ? '' : type?.key };
  });
  /** The filter that the list was loaded for. */
  private loadedFilter?: ReturnType<typeof this.filter>;
  readonly list = pagedData<Airing>(
    (limit, offset, ok, err) => {
      const { languages, type } = this.filter();
      this.ds.getPrograms(limit, offset, languages, type, false, ok, err);
    },
    { pageSize: 15 },
  );
  /** One airing for each channel: a channel's next one may have started between two pages. */
  readonly airings = computed(() => [
    ...new Map(this.list.items().map((airing) => [airing.channelid, airing])).values(),
  ]);

  constructor() {
    const refresh = () => {
      if (this.favourites.value()) this.favourites.load();
      this.refreshList();
    };
    onPageEnter(refresh);
    onRefreshDue(refresh);
  }

  /** Loads the list, or keeps it if the filter has not changed. */
  openList(): 'kept' | 'new' {
    this.favourites.load();
    if (this.loadedFilter === this.filter() && this.airings().length) {
      this.refreshList();
      return 'kept';
    }
    this.loadedFilter = this.filter();
    this.list.load(false);
    return 'new';
  }

  /** Reloads the list if any of its airings has ended. */
  private refreshList() {
    if (this.list.items().some(isTooLateFor('watch'))) this.list.reload();
  }
}
