/*
 * Shows the channels with their current airings or, once searchText is filled, the results of a
 * channel search. The airings come from ChannelsState and are rendered in batches. A second list
 * takes its rows from channelRows, which holds the search results or stands in with the box's own
 * channels when no airings could be loaded. The page calls reload() when this tab is selected or
 * the filters change.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { TranslatePipe } from '@ngx-translate/core';
import { GuideChannel } from '../../core/model/guide';
import { Err } from '../../core/model/http-error';
import { cloudData } from '../../core/pages/cloud-data';
import { DataService } from '../../core/rest/data.service';
import { scrollRows, ListEnd } from '../../ui/scroll-rows';
import { LoadMore } from '../../ui/load-more';
import { DataStatusRow } from '../../ui/data-status-row';
import { renderInBatches } from '../../ui/render-in-batches';
import { ChannelEntry } from './channel-entry';
import { ChannelsState } from './channels-state';
import { GuideState } from './guide-state';
import { scrollMemory } from './scroll-memory';

/** Channels without these ids are not offered by any provider. */
const hasProvider = ({ source2_channel_id: ids }: GuideChannel) => !!ids?.length;

/** Lists all channels with their current airings, or search results. */
@Component({
  selector: 'guide-channels-tab',
  imports: [ChannelEntry, IonList, IonSearchbar, ListEnd, LoadMore, DataStatusRow, TranslatePipe],
  template: `
    <ion-searchbar
      autocomplete="on"
      [debounce]="700"
      [placeholder]="'EpgMainPage.searchChannel' | translate"
      (ionInput)="search($event.detail.value ?? '')"
    />
    @if (searchText()) {
      <h2 class="group-heading">{{ 'EpgMainPage.featured' | translate }}</h2>
    } @else {
      <ion-list>
        @for (airing of visibleAirings(); track airing.channelid) {
          <guide-channel-entry
            [channel]="airing.channelid"
            [name]="box.channelName(airing.channelid)"
            [currentProgramme]="airing.program.name"
          />
        }
      </ion-list>
      @if (visibleAirings().length === channels.airings().length) {
        <ui-load-more [data]="channels.list" />
      }
    }
    <ion-list>
      @for (channel of channelRows.rows(); track channel.id) {
        <guide-channel-entry
          [channel]="channel.id!"
          [name]="channel.channelname ?? ''"
          [type]="channel.type"
        />
      }
      @if (searchText()) {
        <ui-data-status-row [data]="searchResults" />
      }
    </ion-list>
    @if (channelRows.hasMore()) {
      <ui-list-end (approached)="channelRows.renderMore()" />
    }
  `,
  styles: `
    ion-searchbar {
      margin-block: var(--space-4) var(--space-2);
    }
  `,
})
export class ChannelsTab {
  private readonly ds = inject(DataService).background;
  protected readonly box = inject(GuideState).box;
  protected readonly channels = inject(ChannelsState);
  /**
   * With 30 airings loaded and 20 rendered, the lengths differ and the template leaves out the
   * control that loads more; it appears at 30 of 30.
   */
  protected readonly visibleAirings = renderInBatches(this.channels.airings);
  private readonly restoreScroll = scrollMemory();

  protected readonly searchText = signal('');
  protected readonly searchResults = cloudData<GuideChannel[]>((ok, err) => {
    const text = this.searchText();
    // Used for the offline match only: ' News ' becomes 'news' and finds 'World News 24'. The
    // cloud gets the text as typed.
    const name = text.trim().toLowerCase();
    const matchesName = ({ channelname = '' }: GuideChannel) =>
      channelname.toLowerCase().includes(name);
    // Offline the search uses the guide's own list of channels.
    const searchOffline: Err = (failure) => {
      // Without a match the original failure is passed on, so the search counts as failed and not
      // as an empty result.
      const matches = this.offlineChannels().filter(matchesName);
      if (matches.length) ok(matches);
      else err(failure);
    };
    this.ds.getSearchChannels(text, (all) => ok(all.filter(hasProvider)), searchOffline, false);
  });
  /**
   * Entries of box.channels can be undefined. Returning [] for these, and for channels without a
   * provider, makes flatMap leave them out.
   */
  private readonly offlineChannels = computed(() =>
    Object.values(this.box.channels).flatMap((channel) =>
      channel && hasProvider(channel) ? channel : [],
    ),
  );
  /** Search results or, if the current airings cannot be loaded, all channels. */
  protected readonly channelRows = scrollRows(
    computed(() => {
      if (this.searchText()) return this.searchResults.value() ?? [];
      const { items, status } = this.channels.list;
      // Both conditions are needed: if only a later page fails, the airings already loaded stay,
      // and listing all channels below them would show channels twice.
      return status() === 'failed' && !items().length ? this.offlineChannels() : [];
    }),
  );

  reload() {
    // A kept list is the one the user scrolled before, so the old position still fits; a new list
    // has other rows.
    if (this.channels.openList() === 'kept') this.restoreScroll();
  }

  protected search(text: string) {
    // Text of spaces only becomes '' and ends the search, while 'a b ' is kept unchanged. The
    // signal is set before load(), because the loader reads it.
    this.searchText.set(text.trim() && text);
    this.searchResults.reset();
    if (this.searchText()) this.searchResults.load();
  }
}
