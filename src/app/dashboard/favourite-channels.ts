/*
 * Draws the cards of FavouriteChannelsState as buttons that open a channel's programmes, followed
 * by a button that opens the channel picker. With no cards the whole section is left out,
 * including the add button. The column width fits four tiles and their three gaps into the visible
 * width: at 360px with gaps of 8px, a tile gets (360 - 24) / 4 = 84px, and further tiles are
 * reached by scrolling.
 */
import { Component, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { add } from '../ui/startup-icons';
import { FavouriteChannelsState } from './favourite-channels-state';

/** The user's favourite TV channels in a horizontally scrolling strip. */
@Component({
  selector: 'home-favourite-channels',
  imports: [IonIcon, TranslatePipe],
  template: `
    @if (channels.cards(); as cards) {
      @if (cards.length) {
        <h2 class="section-heading">{{ 'HomePage.favouriteChannels' | translate }}</h2>
        <div class="strip">
          @for (card of cards; track card.channelid) {
            <button type="button" (click)="channels.goToChannelPrograms(card)">
              <img loading="lazy" alt="" [src]="card.thumbnail" />
              {{ card.channel_name }}
            </button>
          }
          <button type="button" (click)="channels.goToChannelList()">
            <span><ion-icon aria-hidden="true" [icon]="addIcon" /></span>
            {{ 'common.add' | translate }}
          </button>
        </div>
      }
    }
  `,
  styles: `
    .strip {
      display: grid;
      grid-auto-flow: column;
      grid-auto-columns: calc((100% - 3 * var(--gap-tiles)) / 4);
      gap: var(--gap-tiles);
      /* Room for the focus ring. */
      margin: -4px;
      padding: 4px;
      overflow-x: auto;
      scrollbar-width: none;
    }
    button {
      display: grid;
      align-content: start;
      gap: 8px;
      padding: 0;
      background: none;
      color: var(--text);
      font: var(--type-tiny);
      overflow-wrap: anywhere;
    }
    img,
    span {
      display: grid;
      place-items: center;
      width: 100%;
      aspect-ratio: 1;
      border-radius: 16px;
      background: var(--item-bg);
      color: var(--text-quiet);
      font-size: 24px;
    }
  `,
})
export class FavouriteChannels {
  /**
   * The state is not provided automatically, so an injector above this component has to provide
   * it. Loading is also left to others, since nothing here calls load().
   */
  protected readonly channels = inject(FavouriteChannelsState);
  /**
   * A class member because the template can't reach imported values directly.
   */
  protected readonly addIcon = add;
}
