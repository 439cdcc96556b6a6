import { Component, computed, inject, signal } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { TranslatePipe } from '@ngx-translate/core';
import { GuideChannel } from '../../core/model/guide';
import { reading } from '../../core/pages/reading';
import { DataService } from '../../core/rest/data.service';
import { drawnPart, ListEnd } from '../../ui/drawn-part';
import { NextPage } from '../../ui/next-page';
import { ReadingRow } from '../../ui/reading-row';
import { screenfuls } from '../../ui/screenfuls';
import { ChannelEntry } from './channel-entry';
import { ChannelsState } from './channels-state';
import { GuideState } from './guide-state';
import { keptPlace } from './kept-place';

/** All channels with what is on, or those that the user searches for. */
@Component({
  selector: 'guide-channels-tab',
  imports: [ChannelEntry, IonList, IonSearchbar, ListEnd, NextPage, ReadingRow, TranslatePipe],
  template: `
    <ion-searchbar
      autocomplete="on"
      [debounce]="700"
      [placeholder]="'EpgMainPage.searchChannel' | translate"
      (ionInput)="search($event.detail.value ?? '')"
    />
    @if (sought()) {
      <h2 class="group-heading">{{ 'EpgMainPage.featured' | translate }}</h2>
      <ion-list>
        @for (hit of hits.rows(); track hit.id) {
          <guide-channel-entry
            [channel]="hit.id!"
            [name]="hit.channelname ?? ''"
            [lines]="[box.numberOf(hit.id!) + ' | ' + (hit.type ?? '')]"
          />
        }
        <ui-reading-row [of]="found" />
      </ion-list>
      @if (hits.hasMore()) {
        <ui-list-end (near)="hits.drawMore()" />
      }
    } @else {
      <ion-list>
        @for (airing of airings(); track airing.channelid) {
          <guide-channel-entry
            [channel]="airing.channelid"
            [name]="box.channelName(airing.channelid)"
            [lines]="[airing.program.name, box.numberOf(airing.channelid)]"
          />
        }
      </ion-list>
      @if (airings().length === channels.airings().length) {
        <ui-next-page [of]="channels.list" />
      }
    }
  `,
  styles: `
    ion-searchbar {
      margin-block: var(--space-4) var(--space-2);
    }
  `,
})
export class ChannelsTab {
  private readonly ds = inject(DataService);
  protected readonly box = inject(GuideState).box;
  protected readonly channels = inject(ChannelsState);
  protected readonly airings = screenfuls(this.channels.airings);
  private readonly goToPlace = keptPlace();

  protected readonly sought = signal('');
  /** No provider has a channel without these ids. */
  protected readonly found = reading<GuideChannel[]>((ok, err) =>
    this.ds.getSearchChannels(
      this.sought(),
      (all) => ok(all.filter(({ source2_channel_id: ids }) => ids?.length)),
      err,
      false,
    ),
  );
  protected readonly hits = drawnPart(computed(() => this.found.value() ?? []));

  enter() {
    if (this.channels.enter() === 'kept') this.goToPlace();
  }

  protected search(text: string) {
    this.sought.set(text.trim() && text);
    this.found.forget();
    if (this.sought()) this.found.load();
  }
}
