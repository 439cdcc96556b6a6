/*
 * Shows a paged list of runs under day headings and reports a tapped run to the parent. The runs
 * gathered by `pagedData` go through `groupByDay` in a computed signal, and the template draws one
 * list per group. The first page is requested after the first render; the same `runs` object is
 * then handed to `ui-load-more` below the lists.
 */
import { NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  Component,
  computed,
  contentChild,
  input,
  output,
  TemplateRef,
} from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { TimePipe } from '../core/language/localized-time';
import { pagedData, LoadPage } from '../core/pages/paged-data';
import { LoadMore } from './load-more';

export interface RunDay<Run> {
  /** Midnight, as a timestamp. */
  day: number;
  /**
   * Never empty, as a group is created together with its first run; keeps the order of the input.
   */
  runs: Run[];
}

/**
 * `setHours` returns the changed timestamp, or NaN for a time that cannot be parsed, by which
 * `groupByDay` recognizes the runs to drop.
 */
const startOfDay = (time: string) => new Date(time).setHours(0, 0, 0, 0);

/** Groups runs, newest first, by local day; drops those without a valid time. */
export function groupByDay<Run>(runs: readonly Run[], timeOf: (run: Run) => string): RunDay<Run>[] {
  const days: RunDay<Run>[] = [];
  for (const run of runs) {
    const day = startOfDay(timeOf(run));
    if (Number.isNaN(day)) continue;
    // Comparing with the last group is enough while runs of a day are adjacent. Days 10, 9, 10
    // would give three groups, two with the same `day`, which the template uses as its track key.
    if (days.at(-1)?.day === day) days.at(-1)!.runs.push(run);
    else days.push({ day, runs: [run] });
  }
  return days;
}

/** Past runs by day, newest first, loaded while scrolling. The projected template renders one run. */
@Component({
  selector: 'ui-run-history',
  imports: [IonItem, IonList, IonListHeader, LoadMore, NgTemplateOutlet, TimePipe, TranslatePipe],
  template: `
    <h2>{{ heading() }}</h2>
    <p class="quiet">{{ description() }}</p>
    @for (day of days(); track day.day) {
      <ion-list>
        <ion-list-header>
          {{ day.day === today ? ('RunHistory.today' | translate) : (day.day | time: 'date') }}
        </ion-list-header>
        @for (run of day.runs; track $index) {
          <ion-item button [detail]="true" (click)="runTapped.emit(run)">
            <ng-container
              [ngTemplateOutlet]="runTemplate()"
              [ngTemplateOutletContext]="{ $implicit: run }"
            />
          </ion-item>
        }
      </ion-list>
    }
    <ui-load-more [data]="runs" />
  `,
  styles: `
    :host {
      display: block;
    }
    h2 {
      margin: var(--space-2) 0 var(--space-1);
      font: var(--type-page);
    }
    p {
      margin: 0 0 var(--space-4);
    }
  `,
})
export class RunHistory<Run> {
  readonly heading = input.required<string>();
  readonly description = input.required<string>();
  readonly loadPage = input.required<LoadPage<Run>>();
  readonly timeOf = input.required<(run: Run) => string>();
  readonly runTapped = output<Run>();

  protected readonly runTemplate =
    contentChild.required<TemplateRef<{ $implicit: Run }>>(TemplateRef);
  protected readonly today = new Date().setHours(0, 0, 0, 0);
  /**
   * The arrow function reads the input at each request; a required input has no value yet while
   * fields are initialized, and reading it here directly would throw.
   */
  protected readonly runs = pagedData<Run>((...asked) => this.loadPage()(...asked), {
    pageSize: 20,
  });
  protected readonly days = computed(() => groupByDay(this.runs.items(), this.timeOf()));

  constructor() {
    afterNextRender(() => this.runs.load());
  }
}
