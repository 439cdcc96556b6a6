/*
 * Builds the daily history of one sensor from its key and the list of devices that can be shown.
 * Whether the key is 'door' decides the grouping asked of the cloud, the converter for the answer
 * and the parts of the template that appear. A chosen day or device is first stored and
 * `getChartData` then loads with it. The answer is held in `dayData`, from which the computed
 * lists for the rows and the chart are derived.
 */
import { Component, computed, inject, input, OnInit, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { cloudData } from '../core/pages/cloud-data';
import { dayChoice } from '../core/pages/day-choice';
import { onRefreshDue } from '../core/pages/refresh';
import { DataService } from '../core/rest/data.service';
import { SensorDayEntry } from '../core/rest/devices.calls';
import { DateField } from '../ui/date-field';
import { LineChart } from '../ui/line-chart';
import { ModalHeader } from '../ui/modal-header';
import { DataStatusRow } from '../ui/data-status-row';
import { Select } from '../ui/select';
import { MarkedText } from '../ui/marked-text';
import { toDoorEvents, toHourValues } from './sensor-day';

/** A sensor's values on one day: the events of a door, or hourly averages. */
@Component({
  selector: 'page-sensor-stats',
  imports: [
    DataStatusRow,
    DateField,
    IonContent,
    IonItem,
    IonList,
    LineChart,
    MarkedText,
    ModalHeader,
    Select,
    TranslatePipe,
  ],
  template: `
    <ui-modal-header
      [title]="
        'SensorStatsPage.title'
          | translate: { name: name() || ('SensorStatsPage.sensor' | translate) }
      "
      [result]="0"
    />
    <ion-content>
      <ion-list>
        <ion-item>
          {{ 'SensorStatsPage.date' | translate }}
          <ui-date-field
            slot="end"
            [label]="'SensorStatsPage.date' | translate"
            [value]="choice.day()"
            (valueChange)="choice.choose($event); getChartData()"
          />
        </ion-item>
        @if (devices().length > 1) {
          <ui-select
            [label]="'SensorStatsPage.device' | translate"
            [choices]="devices()"
            [value]="wd_id()"
            (chosen)="wd_id.set($event); getChartData()"
          />
        }
      </ion-list>
      @if (!isDoor()) {
        <section>
          <h2>
            <ui-marked-text [text]="'SensorStatsPage.dayWiseValues' | translate" />
          </h2>
          @if (dayData.value()?.length) {
            <ui-line-chart
              [label]="name()"
              [values]="values()"
              [labels]="labels()"
              [maxXLabels]="6"
              [maxYLabels]="4"
            />
          } @else if (dayData.value()) {
            <p class="quiet">{{ 'SensorStatsPage.noData' | translate }}</p>
          }
        </section>
      }
      <ion-list>
        <ion-item class="heads">
          {{ 'SensorStatsPage.time' | translate }}
          <span slot="end">{{
            (isDoor() ? 'SensorStatsPage.status' : 'SensorStatsPage.avgValue') | translate
          }}</span>
        </ion-item>
        @for (event of events(); track $index) {
          <ion-item>
            <bdi>{{ event.time }}</bdi>
            <b slot="end" [class.closed]="event.closed">{{
              (event.closed ? 'SensorStatsPage.closed' : 'SensorStatsPage.opened') | translate
            }}</b>
          </ion-item>
        }
        @for (hour of hours(); track hour.time) {
          <ion-item>
            <bdi>{{ hour.time }}</bdi>
            <span slot="end">{{ hour.value }}</span>
          </ion-item>
        }
        <ui-data-status-row [data]="dayData" [itemCount]="1" />
      </ion-list>
    </ion-content>
  `,
  styles: `
    section {
      min-height: 178px;
      margin-bottom: var(--space-4);
      padding: var(--space-4);
      border-radius: var(--radius-tile);
      background: var(--item-bg);
    }
    h2 {
      margin: 0 0 var(--space-2);
      font: var(--type-heading);
    }
    p {
      margin: var(--space-8) 0;
      text-align: center;
    }
    .heads {
      font: var(--type-label);
      color: var(--text-quiet);
    }
    b {
      color: var(--danger);
    }
    .closed {
      color: var(--good);
    }
  `,
})
export class SensorStatsPage implements OnInit {
  /**
   * While this is empty, the title uses the general word for a sensor from the dictionary.
   */
  readonly name = input('');
  /** "door", or the key of another sensor. */
  readonly sensor_name = input('');
  /**
   * The first entry is shown at the start. The device choice appears from two entries on.
   */
  readonly device_ids = input<{ wd_id: string; device_name?: string }[]>([]);

  private readonly ds = inject(DataService).background;
  /**
   * The switch between the two forms of the page: single events for a door, or one average per
   * hour with a chart for other sensors.
   */
  protected readonly isDoor = computed(() => this.sensor_name() === 'door');
  /**
   * Choices for the select field; a device without a name is listed by its id.
   */
  protected readonly devices = computed(() =>
    this.device_ids().map(({ wd_id, device_name }) => ({
      value: wd_id,
      label: device_name ?? wd_id,
    })),
  );
  /**
   * Stays empty until `ngOnInit`, because the inputs have no values yet when the fields are
   * initialized.
   */
  protected readonly wd_id = signal('');
  protected readonly choice = dayChoice();

  /**
   * The day, device and sensor are read when the request is made, so a new choice must be stored
   * before `load` is called.
   */
  protected readonly dayData = cloudData<SensorDayEntry[]>((ok, err) => {
    // The day is text with the year first: '2024-03-05' gives 2024, 3 and 5, and is sent with
    // month 2.
    const [year, month, date] = this.choice.day().split('-').map(Number);
    this.ds.postGetSensorDataOfADay(
      {
        year: year!,
        // The cloud counts months from 0.
        month: month! - 1,
        date: date!,
        wd_id: this.wd_id(),
        sensor: this.sensor_name(),
        group_by: this.isDoor() ? 'all' : 'hour',
      },
      ok,
      err,
    );
  });
  /**
   * Empty for other sensors, as `hours` is for a door. The template can therefore loop over both
   * lists, and at most one of them adds rows.
   */
  protected readonly events = computed(() =>
    this.isDoor() ? toDoorEvents(this.dayData.value() ?? []) : [],
  );
  /**
   * The sensor's key is passed on because lux values are converted to a percentage. Before an
   * answer is there, the list is empty.
   */
  protected readonly hours = computed(() =>
    this.isDoor() ? [] : toHourValues(this.dayData.value() ?? [], this.sensor_name()),
  );
  /**
   * Values and labels both come from `hours` in the same order, newest first, so the label at an
   * index belongs to the value at that index.
   */
  protected readonly values = computed(() => this.hours().map(({ value }) => value));
  protected readonly labels = computed(() => this.hours().map(({ time }) => time));

  constructor() {
    onRefreshDue(() => {
      // The held data is reset before loading if `update` reports a change; otherwise the load
      // runs without a reset.
      if (this.choice.update()) this.dayData.reset();
      this.dayData.load();
    });
  }

  /**
   * The first load has to wait for this hook, since the device list is an input and not yet set in
   * the constructor. An empty list leaves the id empty.
   */
  ngOnInit() {
    this.wd_id.set(this.device_ids()[0]?.wd_id ?? '');
    this.getChartData();
  }

  /** Loads the data for the chosen day and device. */
  protected getChartData() {
    // Resetting first keeps the rows of the former day or device from standing under the new
    // choice.
    this.dayData.reset();
    this.dayData.load();
  }
}
