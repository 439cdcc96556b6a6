import { Component, computed, inject, input, OnInit, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonList } from '@ionic/angular/ion-list';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { flash } from 'ionicons/icons';
import { timeText } from '../core/language/localized-time';
import { Err, Ok } from '../core/model/http-error';
import { latestOnly } from '../core/pages/attempts';
import { cloudData } from '../core/pages/cloud-data';
import { onRefreshDue } from '../core/pages/refresh';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { LineChart } from '../ui/line-chart';
import { ModalHeader } from '../ui/modal-header';
import { DataStatusRow } from '../ui/data-status-row';
import {
  EnergyMonth,
  energyMonth,
  monthAt,
  ordinalEnding,
  totalOf,
  weekdayAverages,
} from './energy-months';
import { MarkedText } from '../ui/marked-text';
import { WeekBars } from './week-bars';

const MAX_MONTHS = 3;

/** The energy that some devices took on each day of this month and of the two before. */
@Component({
  selector: 'page-power-stats',
  imports: [
    IonContent,
    IonIcon,
    IonList,
    IonSegment,
    IonSegmentButton,
    IonSpinner,
    LineChart,
    MarkedText,
    ModalHeader,
    DataStatusRow,
    TranslatePipe,
    WeekBars,
  ],
  template: `
    <ui-modal-header [title]="'PowerStatsPage.title' | translate" [result]="0" />
    <ion-content>
      <ion-segment [value]="chosen()" (ionChange)="chosen.set(+$event.detail.value!)">
        @for (month of all_months(); track $index) {
          <ion-segment-button [value]="$index" [disabled]="!month">
            @if (month || newest.status() !== 'loading') {
              {{ nameOf(month) }}
            } @else {
              <ion-spinner [attr.aria-label]="nameOf(month)" />
            }
          </ion-segment-button>
        }
      </ion-segment>
      @if (newest.status() === 'failed') {
        <ion-list><ui-reading-row [data]="newest" /></ion-list>
      }
      @if (total(); as total) {
        <div class="total">
          <ui-marked-text
            [text]="'PowerStatsPage.energyConsumed' | translate: { month: nameOf(shown()) }"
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
        } @else if (newest.status() === 'loading') {
          <p class="empty"><ion-spinner [attr.aria-label]="'common.loading' | translate" /></p>
        } @else if (newest.status() !== 'failed') {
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
  readonly scope = input<'home' | 'room' | 'device'>('home');

  protected readonly flash = flash;
  protected readonly ordinalEnding = ordinalEnding;
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private now = new Date();
  private readonly walk = latestOnly();

  protected readonly newest = cloudData<EnergyMonth>(
    (ok, err) => this.read(0, ok, err),
    (month) => {
      const known = this.newest.value();
      // What it took before it will never take again.
      if (known?.days.length && +known.first === +month.first) return;
      this.earlier.set([]);
      if (month.days.length) this.readBefore(1);
    },
  );
  private readonly earlier = signal<EnergyMonth[]>([]);
  /** The newest first; that one has its place before it is read. */
  protected readonly all_months = computed(() => [this.newest.value(), ...this.earlier()]);
  protected readonly chosen = signal(0);
  protected readonly shown = computed(() => this.all_months()[this.chosen()]);
  protected readonly days = computed(() => this.shown()?.days ?? []);
  protected readonly total = computed(() => this.shown() && totalOf(this.shown()!));
  protected readonly trends = computed(() => (this.shown() ? weekdayAverages(this.shown()!) : []));
  protected readonly values = computed(() => this.days().map(({ energy_kwh }) => energy_kwh));
  protected readonly labels = computed(() => this.days().map(({ date }) => String(date)));

  constructor() {
    onRefreshDue(() => {
      this.now = new Date();
      this.newest.load();
    });
  }

  ngOnInit() {
    this.newest.load();
  }

  protected nameOf = (month?: EnergyMonth) => timeText(month?.first ?? this.now, 'month');

  /** Goes back month by month, as far as there is something. */
  private readBefore(back: number) {
    if (back === MAX_MONTHS) return;
    const take = this.walk((month: EnergyMonth) => {
      if (!month.days.length) return;
      this.earlier.update((months) => [...months, month]);
      this.readBefore(back + 1);
    });
    this.read(back, take, (failure) => console.info('An earlier month was not read', failure));
  }

  private read(back: number, ok: Ok<EnergyMonth>, err: Err) {
    const { first, timefrom, timeto } = monthAt(this.now, back);
    const hone_id = this.local.getCurrentHome() ?? '';
    this.ds.postGetEnergyData(
      { device_id: this.devices(), timeto, timefrom, interval: 'month', hone_id },
      (points) => ok(energyMonth(points, first, timeto)),
      err,
    );
  }
}
