/*
 * Loads one day's events of a switch and lists its on and off entries under a date field. The day
 * lives in `choice` and the answer in `entries`, whose loader reads the day and the live switch at
 * the moment of the request. Entering the page, a refresh falling due and a new date all end in
 * `getHistory`, which asks for nothing while there is no switch.
 */
import { Component, computed, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { stripCachePrefix } from '../core/utils/record-ids';
import { ToggleValuePipe } from '../core/language/toggle-value.pipe';
import { TimePipe } from '../core/language/localized-time';
import { SwitchAppliance } from '../core/model/device';
import { onPageEnter } from '../core/pages/on-page-enter';
import { cloudData } from '../core/pages/cloud-data';
import { dayChoice } from '../core/pages/day-choice';
import { onRefreshDue } from '../core/pages/refresh';
import { DataService } from '../core/rest/data.service';
import { SwitchHistoryEntry } from '../core/rest/switches.calls';
import { DateField } from '../ui/date-field';
import { PageHeader } from '../ui/page-header';
import { DataStatusRow } from '../ui/data-status-row';
import { renderInBatches } from '../ui/render-in-batches';
import { shownSwitch } from './shown-switch';

/** When a switch was turned on and off on one of the last days, and by whom. */
@Component({
  selector: 'page-switch-history',
  imports: [
    DataStatusRow,
    DateField,
    IonContent,
    IonItem,
    IonList,
    IonListHeader,
    PageHeader,
    TimePipe,
    ToggleValuePipe,
    TranslatePipe,
  ],
  template: `
    <ui-page-header [title]="'SwitchHistoryPage.title' | translate" />
    <ion-content>
      @if (liveSwitch()?.record(); as record) {
        <ion-list>
          <ion-item>
            {{ 'SwitchHistoryPage.date' | translate }}
            <ui-date-field
              slot="end"
              [label]="'SwitchHistoryPage.date' | translate"
              [min]="choice.daysAgo(7)"
              [max]="choice.daysAgo(0)"
              [value]="choice.day()"
              (valueChange)="getChartData($event)"
            />
          </ion-item>
        </ion-list>
        <ion-list>
          <ion-list-header>
            <div>
              {{ 'SwitchHistoryPage.switchHistory' | translate: { name: record.name } }}
              <p>
                {{
                  'SwitchHistoryPage.totalHours' | translate: { time: formatRunningTime(record) }
                }}
              </p>
            </div>
          </ion-list-header>
          @for (entry of renderedEntries(); track $index) {
            @let state = entry.event_type | toggleValue;
            <ion-item>
              <time slot="start"
                ><bdi>{{ entry.timestamp | time: 'time' }}</bdi></time
              >
              <span class="who">{{
                entry.username || ('SwitchHistoryPage.manual' | translate)
              }}</span>
              <b slot="end" [class]="state">{{
                (state === 'ON' ? 'SwitchTile.on' : 'SwitchTile.off') | translate
              }}</b>
            </ion-item>
          }
          <ui-data-status-row [data]="entries" />
        </ion-list>
      }
    </ion-content>
  `,
  styles: `
    p {
      margin: var(--space-1) 0 0;
    }
    time {
      min-width: 76px;
      color: var(--text-quiet);
    }
    .who {
      min-width: 0;
      overflow-wrap: anywhere;
    }
    .ON {
      color: var(--surface-lit);
    }
    .OFF {
      font-weight: 400;
      color: var(--text-quiet);
    }
  `,
})
export class SwitchHistoryPage {
  protected readonly liveSwitch = shownSwitch('SwitchHistoryPage');
  /**
   * Takes hours and minutes and ignores the third number: `[5, 7, 30]` gives `5:07`. A record
   * without `runn_hr` gives `0:00`.
   */
  protected formatRunningTime = ({ runn_hr: [hours, minutes] = [0, 0, 0] }: SwitchAppliance) =>
    `${hours}:${String(minutes).padStart(2, '0')}`;
  protected readonly choice = dayChoice();
  private readonly ds = inject(DataService);
  protected readonly entries = cloudData<SwitchHistoryEntry[]>((ok, err) => {
    // The `!` relies on `getHistory`, which calls `load` only when there is a live switch.
    const { device, switchNo, record } = this.liveSwitch()!;
    // The request takes the record's id without its cache prefix, and the device's own id and the
    // switch number beside it.
    const id = stripCachePrefix(record()?._id ?? '');
    // The cloud identifies a day by its midnight in UTC, whatever the phone's time zone.
    const time = Date.parse(this.choice.day());
    // The template string lets the number 1 and the text `1` count as the same. Events of other
    // types are left out of the list.
    const isToggle = ({ event_type }: SwitchHistoryEntry) => ['0', '1'].includes(`${event_type}`);
    // Turns the order of the cloud's answer around. `reverse` works in place, but on the new array
    // that `filter` made, so the answer itself keeps its order.
    const onAnswer = (entries: SwitchHistoryEntry[]) => ok(entries.filter(isToggle).reverse());
    this.ds.getSwitchHistory(id, time, switchNo, device.id, onAnswer, err, false);
  });
  /**
   * Gets an empty array while there is no answer, so the batching has a list to work on from the
   * start.
   */
  protected readonly renderedEntries = renderInBatches(
    computed(() => this.entries.value() ?? []),
    20,
  );

  constructor() {
    onPageEnter(() => this.refresh());
    onRefreshDue(() => this.refresh());
  }

  protected getChartData(day: string) {
    // The day must be chosen before the load, as the loader reads it to build the request. The
    // reset in between keeps the former day's entries from standing under the new date.
    this.choice.choose(day);
    this.entries.reset();
    this.getHistory();
  }

  private refresh() {
    // The entries are reset only when `update` returns true. Otherwise the new load runs with the
    // present entries still in place, so a refresh of the same day need not empty the list.
    if (this.choice.update()) this.entries.reset();
    this.getHistory();
  }

  private getHistory() {
    // The switch can be absent, for instance before its device is known. The next page entry or
    // due refresh then tries again.
    if (this.liveSwitch()) this.entries.load();
  }
}
