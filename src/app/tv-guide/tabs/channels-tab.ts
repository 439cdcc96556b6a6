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
import { keptPlace } from './kept-place';

/** No provider has a channel without these ids. */
const isCarried = ({ source2_channel_id: ids }: GuideChannel) => !!ids?.length;

/** All channels with what is on, or those that the user searches for. */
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
    @if (sought()) {
      <h2 class="group-heading">{{ 'EpgMainPage.featured' | translate }}</h2>
    } @else {
      <ion-list>
        @for (airing of airings(); track airing.channelid) {
          <guide-channel-entry
            [channel]="airing.channelid"
            [name]="box.channelName(airing.channelid)"
            [showing]="airing.program.name"
          />
        }
      </ion-list>
      @if (airings().length === channels.airings().length) {
        <ui-next-page [data]="channels.list" />
      }
    }
    <ion-list>
      @for (hit of hits.rows(); track hit.id) {
        <guide-channel-entry [channel]="hit.id!" [name]="hit.channelname ?? ''" [type]="hit.type" />
      }
      @if (sought()) {
        <ui-reading-row [data]="found" />
      }
    </ion-list>
    @if (hits.hasMore()) {
      <ui-list-end (approached)="hits.renderMore()" />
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
  protected readonly airings = renderInBatches(this.channels.airings);
  private readonly goToPlace = keptPlace();

  protected readonly sought = signal('');
  protected readonly found = cloudData<GuideChannel[]>((ok, err) => {
    const text = this.sought();
    const name = text.trim().toLowerCase();
    const isLike = ({ channelname = '' }: GuideChannel) => channelname.toLowerCase().includes(name);
    // Without the cloud the phone looks in what it knows.
    const instead: Err = (failure) => {
      const known = this.onPhone().filter(isLike);
      if (known.length) ok(known);
      else err(failure);
    };
    this.ds.getSearchChannels(text, (all) => ok(all.filter(isCarried)), instead, false);
  });
  private readonly onPhone = computed(() =>
    Object.values(this.box.channels).flatMap((channel) =>
      channel && isCarried(channel) ? channel : [],
    ),
  );
  /** What was searched for or, when the cloud does not tell what is on, all channels. */
  protected readonly hits = scrollRows(
    computed(() => {
      if (this.sought()) return this.found.value() ?? [];
      const { items, status: state } = this.channels.list;
      return state() === 'failed' && !items().length ? this.onPhone() : [];
    }),
  );

  enter() {
    if (this.channels.enter() === 'kept') this.goToPlace();
  }

  protected search(text: string) {
    this.sought.set(text.trim() && text);
    this.found.reset();
    if (this.sought()) this.found.load();
  }
}
