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
import { NextPage } from './next-page';

export interface RunDay<Run> {
  /** Midnight. */
  day: number;
  runs: Run[];
}

const dayOf = (time: string) => new Date(time).setHours(0, 0, 0, 0);

/** Puts runs, newest first, under their local days; those without a valid time are left out. */
export function byDay<Run>(runs: readonly Run[], timeOf: (run: Run) => string): RunDay<Run>[] {
  const days: RunDay<Run>[] = [];
  for (const run of runs) {
    const day = dayOf(timeOf(run));
    if (Number.isNaN(day)) continue;
    if (days.at(-1)?.day === day) days.at(-1)!.runs.push(run);
    else days.push({ day, runs: [run] });
  }
  return days;
}

/**
 * What was carried out when, by days and newest first, read from the cloud as the user scrolls. The
 * template inside it draws one run.
 */
@Component({
  selector: 'ui-run-history',
  imports: [IonItem, IonList, IonListHeader, NextPage, NgTemplateOutlet, TimePipe, TranslatePipe],
  template: `
    <h2>{{ head() }}</h2>
    <p class="quiet">{{ text() }}</p>
    @for (day of days(); track day.day) {
      <ion-list>
        <ion-list-header>
          {{ day.day === today ? ('RunHistory.today' | translate) : (day.day | time: 'date') }}
        </ion-list-header>
        @for (run of day.runs; track $index) {
          <ion-item button [detail]="true" (click)="choose.emit(run)">
            <ng-container
              [ngTemplateOutlet]="row()"
              [ngTemplateOutletContext]="{ $implicit: run }"
            />
          </ion-item>
        }
      </ion-list>
    }
    <ui-next-page [of]="runs" />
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
  readonly head = input.required<string>();
  readonly text = input.required<string>();
  readonly read = input.required<LoadPage<Run>>();
  readonly timeOf = input.required<(run: Run) => string>();
  readonly choose = output<Run>();

  protected readonly row = contentChild.required<TemplateRef<{ $implicit: Run }>>(TemplateRef);
  protected readonly today = new Date().setHours(0, 0, 0, 0);
  protected readonly runs = pagedData<Run>((...asked) => this.read()(...asked), { length: 20 });
  protected readonly days = computed(() => byDay(this.runs.items(), this.timeOf()));

  constructor() {
    afterNextRender(() => this.runs.load());
  }
}
