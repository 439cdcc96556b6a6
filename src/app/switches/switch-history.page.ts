import { DatePipe, formatDate } from '@angular/common';
import { Component, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { ownId } from '../core/help/own-id';
import { TimeFormatterPipe } from '../core/language/time-formatter.pipe';
import { ToggleValuePipe } from '../core/language/toggle-value.pipe';
import { SwitchAppliance } from '../core/model/device';
import { newestOnly } from '../core/pages/attempts';
import { visitOf } from '../core/pages/visit';
import { DataService } from '../core/rest/data.service';
import { SwitchHistoryEntry } from '../core/rest/switches.calls';
import { DateField } from '../ui/date-field';
import { PageHeader } from '../ui/page-header';
import { Row } from '../ui/row';
import { screenfuls } from '../ui/screenfuls';

declare module '../core/pages/page-records' {
  interface PageRecords {
    SwitchHistoryPage: { switch: SwitchAppliance };
  }
}

/** The phone's own date, so many days ago. */
function dayBefore(days: number) {
  const date = new Date();
  date.setDate(date.getDate() - days);
  return formatDate(date, 'yyyy-MM-dd', 'en');
}

/** When a switch was turned on and off during one of the last days, and by whom. */
@Component({
  selector: 'page-switch-history',
  imports: [
    DateField,
    DatePipe,
    IonContent,
    IonItem,
    IonList,
    IonListHeader,
    PageHeader,
    Row,
    TimeFormatterPipe,
    ToggleValuePipe,
    TranslatePipe,
  ],
  template: `
    <ui-page-header [title]="'SwitchHistoryPage.title' | translate" />
    <ion-content>
      @if (visit()?.switch; as record) {
        <ion-list>
          <ion-item>
            {{ 'SwitchHistoryPage.date' | translate }}
            <ui-date-field
              slot="end"
              [label]="'SwitchHistoryPage.date' | translate"
              [min]="earliest"
              [max]="latest"
              [value]="day()"
              (valueChange)="getChartData($event)"
            />
          </ion-item>
        </ion-list>
        <ion-list>
          <ion-list-header>
            <div>
              {{ record.name }}{{ 'SwitchHistoryPage.switchHistory' | translate }}
              <p>
                {{ 'SwitchHistoryPage.totalHours' | translate }}: {{ record.runn_hr?.[0] ?? 0 }}:{{
                  record.runn_hr?.[1] ?? 0 | timeFormatter
                }}{{ 'SwitchHistoryPage.hours' | translate }}
              </p>
            </div>
          </ion-list-header>
          @for (entry of shown(); track $index) {
            @let state = entry.event_type | toggleValue;
            <ion-item>
              <time slot="start"
                ><bdi>{{ entry.timestamp | date: 'shortTime' }}</bdi></time
              >
              <span class="who">{{
                entry.username || ('SwitchHistoryPage.manual' | translate)
              }}</span>
              <b slot="end" [class]="state">{{ state }}</b>
            </ion-item>
          }
          @if (state() === 'failed') {
            <ui-row
              opens="action"
              [label]="'common.notLoaded' | translate"
              (click)="getHistory()"
            />
          } @else if (state() === 'loaded' && !entries().length) {
            <ui-row [label]="'common.noData' | translate" />
          }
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
  protected readonly visit = visitOf('SwitchHistoryPage', 'RoomsPage');
  protected readonly earliest = dayBefore(7);
  protected readonly latest = dayBefore(0);
  protected readonly day = signal(this.latest);
  protected readonly entries = signal<SwitchHistoryEntry[]>([]);
  protected readonly shown = screenfuls(this.entries, 20);
  protected readonly state = signal<'loading' | 'loaded' | 'failed'>('loading');
  private readonly ds = inject(DataService);
  private readonly newest = newestOnly();

  ionViewWillEnter = () => this.getHistory();

  protected getChartData(day: string) {
    this.day.set(day);
    this.getHistory();
  }

  protected getHistory() {
    const record = this.visit()?.switch;
    if (!record) return;
    this.entries.set([]);
    this.state.set('loading');
    const show = this.newest((answer?: SwitchHistoryEntry[]) => this.show(answer));
    this.ds.getSwitchHistory(
      ownId(record._id),
      // The cloud knows a day by its midnight in UTC, whatever the phone's time zone.
      Date.parse(this.day()),
      record.switch_no,
      record.device_id ?? '',
      show,
      () => show(),
    );
  }

  private show(answer?: SwitchHistoryEntry[]) {
    this.state.set(answer ? 'loaded' : 'failed');
    const toggles = answer?.filter(({ event_type }) => ['0', '1'].includes(String(event_type)));
    this.entries.set(toggles?.reverse() ?? []);
  }
}
