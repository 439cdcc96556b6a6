import { DatePipe, NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  Component,
  contentChild,
  input,
  output,
  signal,
  TemplateRef,
  viewChild,
} from '@angular/core';
import { IonInfiniteScroll } from '@ionic/angular/ion-infinite-scroll';
import { IonInfiniteScrollContent } from '@ionic/angular/ion-infinite-scroll-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { Err, Ok } from '../core/model/http-error';
import { whenOnline } from '../core/pages/when-online';
import { ReadingRow } from './reading-row';

const pageLength = 20;

export interface RunDay<Run> {
  /** Midnight. */
  day: number;
  runs: Run[];
}

const dayOf = (time: string) => new Date(time).setHours(0, 0, 0, 0);

/** Adds runs, newest first, to their local days; those without a valid time are left out. */
export function byDay<Run>(
  known: readonly RunDay<Run>[],
  runs: readonly Run[],
  timeOf: (run: Run) => string,
): RunDay<Run>[] {
  const days = [...known];
  for (const run of runs) {
    const day = dayOf(timeOf(run));
    if (Number.isNaN(day)) continue;
    const last = days.at(-1);
    if (last?.day === day) days[days.length - 1] = { day, runs: [...last.runs, run] };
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
  imports: [
    DatePipe,
    IonInfiniteScroll,
    IonInfiniteScrollContent,
    IonItem,
    IonList,
    IonListHeader,
    NgTemplateOutlet,
    ReadingRow,
    TranslatePipe,
  ],
  template: `
    @for (day of days(); track day.day) {
      <ion-list>
        <ion-list-header>
          {{
            day.day === today ? ('RunHistory.today' | translate) : (day.day | date: 'mediumDate')
          }}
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
    @if (!days().length || reading.state() === 'failed') {
      <ion-list><ui-reading-row [of]="reading" [count]="days().length" /></ion-list>
    }
    <ion-infinite-scroll [disabled]="isWhole() || !days().length" (ionInfinite)="readOn(false)">
      <ion-infinite-scroll-content />
    </ion-infinite-scroll>
  `,
  styles: `
    :host {
      display: block;
    }
  `,
})
export class RunHistory<Run> {
  readonly read =
    input.required<
      (limit: number, offset: number, ok: Ok<Run[]>, err: Err, loader: boolean) => void
    >();
  readonly timeOf = input.required<(run: Run) => string>();
  readonly choose = output<Run>();

  protected readonly row = contentChild.required<TemplateRef<{ $implicit: Run }>>(TemplateRef);
  private readonly scroll = viewChild.required(IonInfiniteScroll);
  protected readonly today = new Date().setHours(0, 0, 0, 0);
  protected readonly days = signal<RunDay<Run>[]>([]);
  protected readonly isWhole = signal(false);
  private readonly state = signal<'loading' | 'failed' | 'read'>('loading');
  protected readonly reading = { state: this.state, value: this.days, load: () => this.readOn() };
  private offset = 0;

  constructor() {
    afterNextRender(() => this.readOn());
    whenOnline(() => this.state() === 'failed' && this.readOn());
  }

  protected readOn(loader = true) {
    this.state.set('loading');
    this.read()(
      pageLength,
      this.offset,
      (runs) => {
        this.end('read');
        this.isWhole.set(!runs.length);
        if (runs.length) this.offset += pageLength;
        this.days.update((days) => byDay(days, runs, this.timeOf()));
        // Nothing is there yet in which one could scroll on.
        if (runs.length && !this.days().length) this.readOn(false);
      },
      () => this.end('failed'),
      loader,
    );
  }

  private end(state: 'failed' | 'read') {
    this.state.set(state);
    void this.scroll().complete();
  }
}
