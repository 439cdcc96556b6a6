/*
 * Loads a channel's airings page by page, groups what has been loaded by day, and shows today and
 * each later day that has airings. Both the days and the current airing are computed from the
 * loaded list and a clock signal, so an airing that ends drops out of view without a request. A
 * change of date loads the list again, and a page that leaves the list empty closes the modal with
 * an alert. The watch button tunes the given box to the channel, whichever airings are listed.
 */
import { Component, computed, effect, inject, input, untracked } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { play } from 'ionicons/icons';
import { closeModalWhenGone, modalCloser } from '../../core/dialogs/modal-opener';
import { Say } from '../../core/dialogs/say.service';
import { HomeRecords } from '../../core/homes/home-records';
import { TimePipe } from '../../core/language/localized-time';
import { Airing } from '../../core/model/guide';
import { exclusiveAction } from '../../core/pages/exclusive-request';
import { pagedData } from '../../core/pages/paged-data';
import { DataService } from '../../core/rest/data.service';
import { ActionButton } from '../../ui/action-button';
import { PageFooter } from '../../ui/page-footer';
import { ModalHeader } from '../../ui/modal-header';
import { LoadMore } from '../../ui/load-more';
import { SetTopBox } from '../set-top-box/set-top-box';
import { SetTopBoxTuner } from '../set-top-box/set-top-box-tuner';
import { airingOpener } from '../programme/airing-opener';
import { titleOf } from '../programme/posters';
import { currentTime } from '../../core/pages/current-time';
import { ProgrammeCard } from '../programme/programme-card';
import { ProgrammeGrid } from '../programme/programme-grid';
import type { ChannelCard } from './channel-opener';
import { groupAiringsByDay, isAfterLastDay, startOfDay } from './day-schedule';

/** Shows a channel's schedule of four days, and tunes the set-top box to the channel. */
@Component({
  selector: 'page-channel-programs',
  providers: [SetTopBoxTuner],
  imports: [
    ActionButton,
    PageFooter,
    IonContent,
    IonIcon,
    ModalHeader,
    LoadMore,
    ProgrammeCard,
    ProgrammeGrid,
    TimePipe,
    TranslatePipe,
  ],
  template: `
    @let current = currentAiring();
    @let number = box().numberOf(channel().channelid);
    <ui-modal-header [title]="channel().channel_name" />
    <ion-content>
      <section>
        <img
          #picture
          alt=""
          [src]="channel().thumbnail"
          (error)="picture.style.visibility = 'hidden'"
        />
        <h2>{{ channel().channel_name }}</h2>
        <strong [class.unknown]="number === undefined">{{
          number ?? ('EpgMainPage.unknown' | translate)
        }}</strong>
        <p>
          {{ 'ChannelProgramsPage.nowPlaying' | translate }}
          <b>{{ current && titleOf(current.program) }}</b>
        </p>
      </section>
      @for (day of days(); track day.start; let index = $index) {
        @if (!index || day.airings.length) {
          <h2 class="section-heading">
            @switch (index) {
              @case (0) {
                {{ 'ChannelProgramsPage.today' | translate }}
              }
              @case (1) {
                {{ 'ChannelProgramsPage.tomorrow' | translate }}
              }
              @default {
                {{ day.start | time: 'weekday' }}
              }
            }
          </h2>
          <guide-grid>
            @for (airing of day.airings; track airing._id) {
              @let start = (airing.starttime | time: 'time') + '-';
              @let end = airing.endtime | time: 'time';
              <guide-card
                [airing]="airing"
                [key]="airing._id"
                [action]="airing === current ? 'watch' : 'remind'"
                [channel]="start + end"
                [tall]="true"
                (showDetails)="open(airing, box())"
              >
                @if (airing === current) {
                  <b>{{ 'ChannelProgramsPage.playing' | translate }}</b>
                } @else {
                  <!-- The card takes the direction from this text, and would ignore a bdi. -->
                  <time
                    ><span>{{ start }}</span
                    ><span>{{ end }}</span></time
                  >
                }
              </guide-card>
            }
          </guide-grid>
        }
      }
      <ui-load-more [data]="airings" />
    </ion-content>
    <ui-page-footer>
      <ui-action-button
        [label]="'ProgrammeCard.watch' | translate"
        [busy]="watch.busy()"
        (click)="watch()"
        ><ion-icon slot="start" aria-hidden="true" [icon]="playIcon"
      /></ui-action-button>
    </ui-page-footer>
  `,
  styles: `
    section {
      display: grid;
      grid-template-columns: auto 1fr auto;
      align-items: center;
      gap: var(--space-4);
      margin-top: var(--space-2);
      padding: var(--space-4);
      border-radius: var(--radius-dialog);
      background: var(--surface-lit);
      color: var(--text-on-lit);
    }
    img {
      width: 56px;
      height: 56px;
      border-radius: 12px;
    }
    h2 {
      overflow-wrap: anywhere;
    }
    section h2 {
      min-width: 0;
      margin: 0;
      font: var(--type-heading);
    }
    strong {
      font: var(--type-number);

      &.unknown {
        font: var(--type-small);
        color: var(--text-quiet-on-lit);
      }
    }
    p {
      grid-column: 1 / -1;
      margin: 0;
      font: var(--type-small);
      color: var(--text-quiet-on-lit);
      overflow-wrap: anywhere;
    }
    p b {
      display: block;
      min-height: 1.2em;
      font: var(--type-title);
      font-size: 24px;
      color: var(--text-on-lit);
    }
    guide-card b {
      color: var(--surface-lit);
    }
    /* Wraps instead of being cut off with a large font. */
    time {
      display: flex;
      flex-wrap: wrap;
    }
    ui-load-more {
      margin-top: var(--space-4);
    }
  `,
})
export class ChannelProgramsPage {
  readonly channel = input.required<ChannelCard>();
  readonly box = input.required<SetTopBox>();

  private readonly ds = inject(DataService).background;
  private readonly say = inject(Say);
  private readonly close = modalCloser();
  protected readonly open = airingOpener();
  /**
   * The component provides the tuner itself, so this instance belongs to this modal and goes away
   * with it.
   */
  private readonly tuner = inject(SetTopBoxTuner);
  protected readonly playIcon = play;
  protected readonly titleOf = titleOf;

  /**
   * The time as a signal: whatever is computed from it follows the clock.
   */
  private readonly now = currentTime();
  /**
   * However often the clock changes, this value stays the same until the date does. A computed
   * signal only notifies its readers of a different value, so the effect in the constructor does
   * not reload at each tick.
   */
  private readonly today = computed(() => startOfDay(this.now()));

  /**
   * The loader and onPage use this field themselves, so neither may run before it is assigned. The
   * reload that the effect in the constructor calls comes later than that, when the required
   * inputs can be read too.
   */
  protected readonly airings = pagedData<Airing>(
    (limit, offset, ok, err) => {
      // The cloud's list starts with the current airing: offsets shift by those that have ended.
      const ended = this.airings.items().filter(({ endtime }) => endtime <= Date.now()).length;
      // For an offset of 20 with 3 loaded airings that have ended, the request asks from 17;
      // asking from 20 would skip three airings. The lower limit of 0 matters for the first page
      // of a reload, where ended airings would make the offset negative.
      const { channelid } = this.channel();
      this.ds.getChannelPrograms(limit, Math.max(0, offset - ended), channelid, false, ok, err);
    },
    {
      pageSize: 20,
      // The test for an empty page has to come first, as at(-1) finds nothing there. Otherwise the
      // page's last airing decides, which relies on the cloud's order by time: if today is 31
      // January, one that starts on 4 February at 0:00 or later ends the paging.
      isLastPage: (page) => !page.length || isAfterLastDay(page.at(-1)!, Date.now()),
      // Looks at the whole list, not at the page: an empty page after earlier ones leaves the
      // modal open, and only a list without a single airing closes it.
      onPage: () => this.airings.items().length || this.closeWithoutData(),
    },
  );
  /**
   * Has four entries even when nothing is loaded, which is why the code below can read the first
   * one without a check.
   */
  protected readonly days = computed(() => groupAiringsByDay(this.airings.items(), this.now()));
  /**
   * Ended airings are gone from the days and one that began yesterday stands under today, so the
   * first that has started is the one on now. At 21:00 that is an airing from 20:00 to 22:00, but
   * not one from 22:00; in a gap it is undefined. The objects are those of the list itself, so the
   * template can compare them by identity.
   */
  protected readonly currentAiring = computed(() =>
    this.days()[0]!.airings.find(({ starttime }) => starttime <= this.now()),
  );

  constructor() {
    const records = inject(HomeRecords);
    closeModalWhenGone(() => {
      // A box without an id has no record that could disappear, so it never closes the modal. For
      // the others, the returned key is the reason for closing, and undefined keeps the modal
      // open.
      const { id } = this.box();
      return id && records.isGone('remotes', id) ? 'Gone.remote' : undefined;
    });
    // Reloads at midnight, when another day comes into view.
    effect(() => {
      // Read only to make the date a dependency. The effect also runs once at the start, which
      // requests the first page.
      this.today();
      // Without untracked, signals that the reload reads, such as the list or the channel, would
      // become dependencies, and each loaded page could start the list again.
      untracked(() => this.airings.reload());
    });
  }

  /**
   * The alert is not awaited, so the modal begins to close while the message is shown.
   */
  private closeWithoutData() {
    this.say.alert('common.sorry', 'ChannelProgramsPage.noData');
    void this.close();
  }

  protected readonly watch = exclusiveAction(async () => {
    // While a page is loading, an empty day proves nothing, so a tap then goes on to the tuner.
    const isEmpty = this.airings.status() !== 'loading' && !this.days()[0]!.airings.length;
    // Only a box with a codeset is stopped here. Without one the tuner is still asked, even when
    // today has no airings.
    if (isEmpty && this.box().codeset())
      return this.say.alert('EpgMainPage.cannotChange', 'ChannelProgramsPage.noProgramme');
    const { channelid, channel_name } = this.channel();
    // The toast depends on the tuner's result; when that is falsy, nothing more is said here.
    if (await this.tuner.tuneToChannel(this.box(), channelid))
      this.say.toast('ChannelProgramsPage.tuned', { name: channel_name });
  });
}
