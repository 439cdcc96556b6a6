/*
 * Draws a titled strip of cards from a list that its parent owns and loads. The value is looked at
 * first: while there is one, cards are shown whatever the status says. Without a value, a failed
 * status gives the status row and any other status gives placeholders. Apart from opening details,
 * which happens here, the user's choices go out as events for the parent to carry out.
 */
import { Component, inject, input, output, Signal } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonSkeletonText } from '@ionic/angular/ion-skeleton-text';
import { TranslatePipe } from '@ngx-translate/core';
import { Airing } from '../../core/model/guide';
import { CloudData } from '../../core/pages/cloud-data';
import { DataStatusRow } from '../../ui/data-status-row';
import { ActiveCard } from '../set-top-box/active-card';
import { airingOpener } from '../programme/airing-opener';
import { GuideState } from './guide-state';
import { AiringAction, ProgrammeCard } from '../programme/programme-card';
import { actionFor } from '../programme/programme-reminders';
import { ProgrammeStrip } from '../programme/programme-strip';
import { ViewMore } from './view-more';

/** The airings of a row, and whether they are loaded. */
export type RowData = Pick<CloudData<unknown>, 'status' | 'load'> & {
  /**
   * A read-only signal is enough, so a computed one can stand in for the loaded value, as LaterTab
   * does for its reminders.
   */
  value: Signal<readonly Airing[] | undefined>;
};

/** A titled strip of programme cards, with placeholders while it loads. */
@Component({
  selector: 'guide-row',
  imports: [
    IonList,
    IonSkeletonText,
    ProgrammeCard,
    ProgrammeStrip,
    DataStatusRow,
    TranslatePipe,
    ViewMore,
  ],
  template: `
    <h2 class="section-heading">{{ title() }}</h2>
    @if (list().value(); as airings) {
      <guide-strip>
        @for (airing of airings; track airing._id) {
          <guide-card
            [action]="actionFor(airing, action(), box)"
            [airing]="airing"
            [key]="airing._id + title()"
            [channel]="box.channelName(airing.channelid)"
            [tall]="tall()"
            (runAction)="runAction.emit(airing)"
            (showDetails)="goToDetails(airing)"
          />
        }
        @if (hasMore()) {
          <guide-more [tall]="tall()" (click)="showAll.emit(airings)" />
        }
      </guide-strip>
    } @else if (list().status() === 'failed') {
      <ion-list><ui-data-status-row [data]="list()" /></ion-list>
    } @else {
      <guide-strip role="status" [attr.aria-label]="'common.loading' | translate">
        @for (card of [1, 2, 3, 4]; track card) {
          <div [class.tall]="tall()">
            <ion-skeleton-text />
            <ion-skeleton-text />
            <ion-skeleton-text />
          </div>
        }
      </guide-strip>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    .section-heading {
      margin-top: var(--space-3);
    }
    /* As high as a card. */
    ion-skeleton-text {
      width: 60%;
      height: 10px;
      margin: 0 0 8px;
      border-radius: var(--radius-round);

      &:first-child {
        width: auto;
        height: auto;
        aspect-ratio: 108 / 92;
        margin-bottom: 21px;
        border-radius: 16px;
      }
      &:last-child {
        width: 40%;
        margin-bottom: 2px;
      }
    }
    .tall > :first-child {
      aspect-ratio: 108 / 164;
    }
  `,
})
export class ProgrammeRow {
  /** Unique on the page. */
  readonly title = input.required<string>();
  /**
   * An empty array counts as a value and gives a strip without airings; only undefined leads to
   * the placeholders or the status row.
   */
  readonly list = input.required<RowData>();
  /**
   * This is the row's action; actionFor settles the one of each card from the airing, this value
   * and the box.
   */
  readonly action = input.required<AiringAction>();
  /**
   * Applies to cards, placeholders and the card for more alike, so that all items of a row have
   * the same shape.
   */
  readonly tall = input(false);
  /**
   * The parent decides this, since each kind of row has its own limit. It has no effect until the
   * list has a value.
   */
  readonly hasMore = input(false);
  readonly runAction = output<Airing>();
  /** Emits the row's airings. */
  readonly showAll = output<readonly Airing[]>();

  protected readonly box = inject(GuideState).box;
  protected readonly actionFor = actionFor;
  /**
   * A card's key joins the airing's id with the row's title, because the same airing can stand in
   * two rows, such as the reminders and a section.
   */
  private readonly activeCard = inject(ActiveCard);
  private readonly openAiring = airingOpener();

  protected goToDetails(airing: Airing) {
    // The active card is cleared before the details open, so none is still active when the user
    // comes back.
    this.activeCard.clear();
    void this.openAiring(airing, this.box);
  }
}
