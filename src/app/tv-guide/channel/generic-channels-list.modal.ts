/*
 * Lists channels that match a search text and marks the favourites with a filled heart. A tap goes
 * to favouriteToggle, which sends the change and answers isFavourite() with the pending choice
 * until the cloud has replied, so the heart changes at once. The matches are computed from the
 * input list and the search text, and scrollRows hands them to the template in portions.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../../core/dialogs/say.service';
import { GuideChannel } from '../../core/model/guide';
import { scrollRows, ListEnd } from '../../ui/scroll-rows';
import { ModalHeader } from '../../ui/modal-header';
import { Row } from '../../ui/row';
import { FavouriteChannelIds, favouriteToggle } from './favourite-toggle';

/** Some lists use another field for the name, and another id for requests. */
type ListedChannel = GuideChannel & { channel_name?: string; channelid?: string };

/**
 * An empty channelname also falls through to the other field, and a channel with neither gives an
 * empty string, so the search can call string methods on the result.
 */
const nameOf = ({ channelname, channel_name }: ListedChannel) => channelname || channel_name || '';

/** Selects favourite channels; every tap is saved at once. */
@Component({
  selector: 'page-generic-channels-list',
  imports: [IonContent, IonList, IonSearchbar, ListEnd, ModalHeader, Row, TranslatePipe],
  template: `
    <ui-modal-header
      closeLabel="common.cancel"
      [title]="'GenericChannelsListPage.selectChannel' | translate"
    />
    <ion-content class="narrow">
      <ion-searchbar
        autocomplete="on"
        [placeholder]="'GenericChannelsListPage.search' | translate"
        (ionInput)="searchText.set($event.detail.value ?? '')"
      />
      <ion-list>
        @for (channel of channels.rows(); track channel) {
          @let isFavourite = favouriteToggle.isFavourite(channel.id!);
          <ui-row
            opens="action"
            [label]="nameOf(channel)"
            (click)="favouriteToggle.toggle(channel.id!, channel.channelid)"
          >
            <i
              slot="end"
              role="img"
              class="glyph"
              [style.--glyph]="isFavourite ? 'var(--glyph-heart)' : 'var(--glyph-heart-outline)'"
              [attr.aria-hidden]="!isFavourite"
              [attr.aria-label]="'GenericChannelsListPage.favourite' | translate"
            ></i>
          </ui-row>
        } @empty {
          <ui-row lines="none" [label]="'common.noData' | translate" />
        }
      </ion-list>
      @if (channels.hasMore()) {
        <ui-list-end (approached)="channels.renderMore()" />
      }
    </ion-content>
  `,
  styles: `
    ion-searchbar {
      margin-block: var(--space-2) var(--space-4);
    }
    .glyph {
      font-size: 24px;
    }
  `,
})
export class GenericChannelsListPage {
  readonly channel_list = input.required<readonly ListedChannel[]>();
  /** Changed here, also after the modal has closed. */
  readonly fav_channels = input.required<FavouriteChannelIds>();

  private readonly say = inject(Say);
  /**
   * Passes the input signal itself, not its value: a required input cannot be read while the
   * fields are initialised. The callback runs after the cloud has accepted a channel's latest
   * change, so quick taps on one channel do not each bring a toast.
   */
  protected readonly favouriteToggle = favouriteToggle(this.fav_channels, (id, action) => {
    // The list may no longer hold the channel by then; the empty object leads to the general name
    // below.
    const channel = this.channel_list().find((one) => one.id === id) ?? {};
    const name = nameOf(channel) || this.say.translate('GenericChannelsListPage.channel');
    // The action completes the key: add or remove.
    this.say.toast(`GenericChannelsListPage.${action}`, { name });
  });
  protected readonly nameOf = nameOf;

  protected readonly searchText = signal('');
  private readonly matches = computed(() => {
    // Text of spaces alone becomes an empty string, which every name includes, so the whole list
    // is shown. Spaces around other text are kept and have to match as well.
    const part = this.searchText().trim() && this.searchText().toLowerCase();
    return this.channel_list().filter((channel) => nameOf(channel).toLowerCase().includes(part));
  });
  protected readonly channels = scrollRows(this.matches);
}
