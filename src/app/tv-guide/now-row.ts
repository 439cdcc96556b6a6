/*
 * Shows up to ten current programmes of one type and language choice as a strip of cards. On each
 * new row it starts a request and also reads the copy kept under the row's key; whichever comes
 * first is drawn, and the cloud's answer is kept for the next time. The template tests for a value
 * before it tests for failure, so a kept copy stays on view when the request fails. Taps on a card
 * go to the shared player or to the programme's modal.
 */
import { Component, effect, inject, input, untracked } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonSkeletonText } from '@ionic/angular/ion-skeleton-text';
import { TranslatePipe } from '@ngx-translate/core';
import { Programme } from '../core/model/guide';
import { reading } from '../core/pages/reading';
import { DataService } from '../core/rest/data.service';
import { ReadingRow } from '../ui/reading-row';
import { GuideRow } from './guide-row';
import { GuideState } from './guide-state';
import { NowCache } from './now-cache';
import { isTall, ProgrammeCard } from './programme-card';
import { ProgrammeStrip } from './programme-strip';
import { guidePlayer } from './guide-player';
import { TvGuideModals } from './tv-guide.modals';
import { ViewMore } from './view-more';

/**
 * Both the size of the request and the test for more: ten airings bring the card that opens the
 * full list, while nine mean that there are no others.
 */
const length = 10;

/** What is on now of one type; it reads itself, at first from the phone. */
@Component({
  selector: 'guide-now-row',
  imports: [
    IonList,
    IonSkeletonText,
    ProgrammeCard,
    ProgrammeStrip,
    ReadingRow,
    TranslatePipe,
    ViewMore,
  ],
  template: `
    @let tall = isTall(row().type);
    <h2 class="section-heading">{{ row().title }}</h2>
    @if (list.value(); as airings) {
      <guide-strip>
        @for (airing of airings; track airing._id) {
          <guide-card
            deed="watch"
            [airing]="airing"
            [key]="airing._id + '_' + row().key"
            [channel]="box.channelName(airing.channelid)"
            [tall]="tall"
            (act)="play(airing)"
            (more)="more(airing)"
          />
        }
        @if (airings.length >= length) {
          <guide-more [tall]="tall" (click)="modals.openNowPlaying(row(), airings, box)" />
        }
      </guide-strip>
    } @else if (list.state() === 'failed') {
      <ion-list><ui-reading-row [of]="list" /></ion-list>
    } @else {
      <guide-strip role="status" [attr.aria-label]="'common.loading' | translate">
        @for (card of [1, 2, 3, 4]; track card) {
          <ion-skeleton-text [class.tall]="tall" />
        }
      </guide-strip>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    ion-skeleton-text {
      aspect-ratio: 108 / 92;
      height: auto;
      margin: 0 0 48px;
      border-radius: 16px;
    }
    .tall {
      aspect-ratio: 108 / 164;
    }
  `,
})
export class NowRow {
  readonly row = input.required<GuideRow>();

  protected readonly box = inject(GuideState).box;
  protected readonly modals = inject(TvGuideModals);
  private readonly ds = inject(DataService);
  private readonly cache = inject(NowCache);
  private readonly tune = guidePlayer();
  protected readonly isTall = isTall;
  protected readonly length = length;

  /**
   * Public because NowTab reads its state, and adds the next row only when the last one is no
   * longer loading.
   */
  readonly list = reading<Programme[]>(
    (ok, err) => {
      // Read at each load, so a repeated attempt asks for the row as it is then.
      const { type, languages } = this.row();
      this.ds.getPrograms(length, 0, languages, type, false, ok, err);
    },
    (airings) => void this.cache.keep(this.row().key, airings),
  );

  constructor() {
    effect(() => {
      // The row is the effect's dependency; another row object runs it again.
      const { key } = this.row();
      // Keeps signals that loading reads or writes from running the effect again.
      untracked(() => {
        this.list.load();
        // Not awaited before the request, so a slow read from the phone does not delay the cloud.
        void this.cache.read(key).then((known) => {
          // A copy that arrives after the cloud's answer is older and must not replace it.
          if (known && !this.list.value()) this.list.value.set(known);
        });
      });
    });
  }

  protected play = (airing: Programme) => this.tune(this.box, airing.channelid, airing);

  /**
   * The airing's own _id is what the modal takes as upid; programid and mainprogramid go along
   * with it.
   */
  protected more = ({ _id: upid, programid, program: { mainprogramid } }: Programme) =>
    this.modals.openProgram({ upid, programid, mainprogramid }, this.box);
}
