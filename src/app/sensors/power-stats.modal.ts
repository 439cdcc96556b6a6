/*
 * Loads daily energy month by month and shows the selected month as a total, weekday bars, a chart
 * and a table. The current month is loaded first; once it has days, the earlier months follow one
 * after another, each request starting from the answer before it. `all_months` joins both sources,
 * and everything on screen is computed from the month that `selectedIndex` points to. The ranges
 * are all counted back from the shared `now`, so when a refresh finds that a new month has begun,
 * the lists must be moved along before loading again.
 */
import { Component, computed, inject, input, OnInit, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonList } from '@ionic/angular/ion-list';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { flash } from 'ionicons/icons';
import { formatTime } from '../core/language/localized-time';
import { Err, Ok } from '../core/model/http-error';
import { latestOnly } from '../core/pages/exclusive-request';
import { cloudData } from '../core/pages/cloud-data';
import { onRefreshDue } from '../core/pages/refresh';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { LineChart } from '../ui/line-chart';
import { ModalHeader } from '../ui/modal-header';
import { DataStatusRow } from '../ui/data-status-row';
import {
  EnergyMonth,
  monthRange,
  ordinalSuffix,
  toEnergyMonth,
  totalEnergy,
  weekdayAverages,
} from './energy-months';
import { MarkedText } from '../ui/marked-text';
import { WeekBars } from './week-bars';

/**
 * Includes the current month, so at most two earlier ones are kept.
 */
const maxMonths = 3;

/** The energy of some devices by day, for the current month and the two before. */
@Component({
  selector: 'page-power-stats',
  imports: [
    DataStatusRow,
    IonContent,
    IonIcon,
    IonList,
    IonSegment,
    IonSegmentButton,
    IonSpinner,
    LineChart,
    MarkedText,
    ModalHeader,
    TranslatePipe,
    WeekBars,
  ],
  template: `
    <ui-modal-header [title]="'PowerStatsPage.title' | translate" [result]="0" />
    <ion-content>
      <ion-segment [value]="selectedIndex()" (ionChange)="select(+$event.detail.value!)">
        @for (month of all_months(); track $index) {
          <ion-segment-button [value]="$index" [disabled]="!month">
            @if (month || currentMonth.status() !== 'loading') {
              {{ nameOf(month) }}
            } @else {
              <ion-spinner [attr.aria-label]="nameOf(month)" />
            }
          </ion-segment-button>
        }
      </ion-segment>
      @if (currentMonth.status() === 'failed') {
        <ion-list><ui-data-status-row [data]="currentMonth" /></ion-list>
      }
      @if (total(); as total) {
        <div class="total">
          <ui-marked-text
            [text]="'PowerStatsPage.energyConsumed' | translate: { month: nameOf(selectedMonth()) }"
          />
          <p>
            <ion-icon aria-hidden="true" [icon]="flash" /><strong>{{ total }}</strong>
            {{ 'EnergyCard.units' | translate }}
          </p>
        </div>
      }
      @if (scope() !== 'device' && days().length) {
        <section><sensors-week-bars [values]="trends()" /></section>
      }
      <section>
        <h2>
          <ui-marked-text [text]="'PowerStatsPage.dayWiseUsage' | translate" />
        </h2>
        @if (days().length) {
          <ui-line-chart
            [label]="'PowerStatsPage.usage' | translate"
            [values]="values()"
            [labels]="labels()"
            [maxXLabels]="6"
            [maxYLabels]="4"
            [unit]="'EnergyCard.units' | translate"
          />
        } @else if (currentMonth.status() === 'loading') {
          <p class="empty"><ion-spinner [attr.aria-label]="'common.loading' | translate" /></p>
        } @else if (currentMonth.status() !== 'failed') {
          <p class="empty quiet">{{ 'common.noData' | translate }}</p>
        }
      </section>
      @if (days().length) {
        <section>
          <table>
            <thead>
              <tr>
                <th>{{ 'PowerStatsPage.date' | translate }}</th>
                <th>{{ 'PowerStatsPage.totalEnergy' | translate }}</th>
              </tr>
            </thead>
            <tbody>
              @for (day of days().toReversed(); track day.date) {
                <tr>
                  <td>
                    {{ day.date }}<sup>{{ ordinalEnding(day.date) }}</sup>
                  </td>
                  <td>
                    @if (day.energy_kwh) {
                      {{ day.energy_kwh.toFixed(3) }}
                      <small>{{ 'EnergyCard.units' | translate }}</small>
                    } @else {
                      -
                    }
                  </td>
                </tr>
              }
            </tbody>
          </table>
        </section>
      }
    </ion-content>
  `,
  styleUrl: './power-stats.scss',
})
export class PowerStatsPage implements OnInit {
  readonly devices = input<string[]>([]);
  /**
   * With `device`, the weekday bars are left out.
   */
  readonly scope = input<'home' | 'room' | 'device'>('home');

  protected readonly flash = flash;
  protected readonly ordinalEnding = ordinalSuffix;
  private readonly ds = inject(DataService).background;
  private readonly local = inject(LocalService);
  /**
   * The moment from which `loadMonth` counts back. It moves on only when a refresh is due, so
   * `monthsAgo` means the same month for the requests in between.
   */
  private now = new Date();
  private readonly latestOnly = latestOnly();

  /**
   * The check depends on `value()` still holding the previous answer while the new one is passed
   * in. Earlier months are requested when the current month goes from no days to some, which
   * happens on the first load and again after `endMonth` has reset it. While the current month is
   * empty they wait for a later refresh.
   */
  protected readonly currentMonth = cloudData<EnergyMonth>(
    (ok, err) => this.loadMonth(0, ok, err),
    (month) => {
      // Earlier months do not change, so they are loaded only once.
      if (this.currentMonth.value()?.days.length || !month.days.length) return;
      this.loadEarlierMonths(1);
    },
  );
  /**
   * Newest first and without gaps: the month `monthsAgo` back sits at index `monthsAgo - 1`.
   */
  private readonly earlierMonths = signal<readonly EnergyMonth[]>([]);
  /** Newest first. The current month has its place before it is loaded. */
  protected readonly all_months = computed(() => [
    this.currentMonth.value(),
    ...this.earlierMonths(),
  ]);
  /** The first day of the month that the user has chosen; before that the current month is shown. */
  private readonly chosenMonth = signal<number | undefined>(undefined);
  /**
   * Looks the choice up by date because positions shift: May moves from index 1 to 2 when July
   * begins. If nothing is chosen, or the chosen month has dropped out of the list, `findIndex`
   * gives -1 and `Math.max` turns it into the current month.
   */
  protected readonly selectedIndex = computed(() =>
    Math.max(
      0,
      this.all_months().findIndex((month) => month && +month.first === this.chosenMonth()),
    ),
  );
  /**
   * Undefined while the current month is selected but not yet loaded.
   */
  protected readonly selectedMonth = computed(() => this.all_months()[this.selectedIndex()]);
  protected readonly days = computed(() => this.selectedMonth()?.days ?? []);
  /**
   * The template hides the whole block for a total of 0 as well as for a missing month.
   */
  protected readonly total = computed(
    () => this.selectedMonth() && totalEnergy(this.selectedMonth()!),
  );
  protected readonly trends = computed(() =>
    this.selectedMonth() ? weekdayAverages(this.selectedMonth()!) : [],
  );
  protected readonly values = computed(() => this.days().map(({ energy_kwh }) => energy_kwh));
  protected readonly labels = computed(() => this.days().map(({ date }) => String(date)));

  constructor() {
    // The order matters: the months are compared before `now` is overwritten, the ended month is
    // put away before its successor is loaded, and `now` is set before `load`, which takes its
    // range from it.
    onRefreshDue(() => {
      const now = new Date();
      if (now.getMonth() !== this.now.getMonth()) this.endMonth();
      this.now = now;
      this.currentMonth.load();
    });
  }

  ngOnInit() {
    // Not in the constructor, where the `devices` input has not been set yet and the request would
    // go out with the empty default list.
    this.currentMonth.load();
  }

  protected select(index: number) {
    const month = this.all_months()[index];
    // A month that is not loaded cannot be chosen. The start time is stored rather than the index,
    // which would point to another month after a month change.
    if (month) this.chosenMonth.set(+month.first);
  }

  /** Its last days are loaded together with the earlier months. */
  private endMonth() {
    const ended = this.currentMonth.value();
    // Keeps the ended month on display at once: with June ended, `[May, April]` becomes `[June,
    // May]`.
    if (ended?.days.length)
      this.earlierMonths.update((months) => [ended, ...months].slice(0, maxMonths - 1));
    // Without the reset, the days of the ended month would still be in `value()` and
    // `currentMonth` would not load the earlier months again.
    this.currentMonth.reset();
  }

  /**
   * Only the current month can be missing from the list, so `now` gives the right name for it.
   */
  protected nameOf = (month?: EnergyMonth) => formatTime(month?.first ?? this.now, 'month');

  /** Loads earlier months one by one, until one has no data. */
  private loadEarlierMonths(monthsAgo: number) {
    // With three months, 1 and 2 are loaded and 3 ends the chain.
    if (monthsAgo === maxMonths) return;
    const onAnswer = this.latestOnly((month: EnergyMonth) => {
      if (!month.days.length) return;
      // Appends when the place is still free and replaces the month otherwise, as with the ended
      // month that was put there before its last days were known. The next month is requested only
      // afterwards, so no place is skipped.
      this.earlierMonths.update((months) => months.toSpliced(monthsAgo - 1, 1, month));
      this.loadEarlierMonths(monthsAgo + 1);
    });
    // A failure ends the chain and is only logged; the months already in the list stay.
    this.loadMonth(monthsAgo, onAnswer, (failure) =>
      console.info('Could not load an earlier month', failure),
    );
  }

  private loadMonth(monthsAgo: number, ok: Ok<EnergyMonth>, err: Err) {
    // `first` and `timeto` are kept for the answer, so a late one is still converted for the month
    // it was requested for, even if `now` has moved on.
    const { first, timefrom, timeto } = monthRange(this.now, monthsAgo);
    const hone_id = this.local.getCurrentHome() ?? '';
    this.ds.postGetEnergyData(
      { device_id: this.devices(), timeto, timefrom, interval: 'month', hone_id },
      (points) => ok(toEnergyMonth(points, first, timeto)),
      err,
    );
  }
}
