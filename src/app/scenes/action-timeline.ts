/*
 * Turns scene actions into rows of time, badge and target, computed again when a signal they read
 * changes. A routine gets a time column and is sorted; a scene keeps the order it was given. A
 * target whose name is undefined shows a placeholder, while one that is gone shows a note in place
 * of its room. The layout places badges with grid column -3, which is the first column of two and
 * the second of three, so they stay aligned in both forms.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonSkeletonText } from '@ionic/angular/ion-skeleton-text';
import { TranslatePipe } from '@ngx-translate/core';
import { HomeRecords } from '../core/homes/home-records';
import { splitTimeOfDay } from '../core/language/localized-time';
import { SceneAction } from '../core/model/scene';
import { badgeOf } from './badge';
import { timeOf } from './scene-items';
import { formatStartTime } from './format-start-time';
import { targetInfoOf } from './target-info';

/** The actions of a scene as a list; those of a routine are sorted by time. */
@Component({
  selector: 'scenes-action-timeline',
  imports: [IonSkeletonText, TranslatePipe],
  host: { '[class.timed]': 'isRoutine()' },
  template: `
    <p>
      <b class="count">{{ count() }}</b>
      <span class="quiet">{{ 'SceneDetailsPage.appliances' | translate }}</span>
    </p>
    <ol>
      @for (row of rows(); track $index) {
        <li>
          @if (isRoutine()) {
            <time
              ><bdi>{{ row.time.digits }}</bdi>
              <small>{{ row.time.before || row.time.after }}</small></time
            >
          }
          <b
            class="bead"
            [class.lit]="row.badge.isOn"
            [style.--ring.px]="row.badge.ring?.widthPx"
            [style.--ring-colour]="row.badge.ring?.colour"
            >{{ row.badge.text | translate: row.badge }}</b
          >
          <span class="target">
            @if (row.target.name === undefined) {
              <ion-skeleton-text /> <small>(..)</small>
            } @else {
              {{ row.target.name }}
              @if (row.target.isGone) {
                <small>({{ 'SceneDetailsPage.gone' | translate }})</small>
              } @else if (row.target.room) {
                <small>({{ row.target.room }})</small>
              }
            }
          </span>
        </li>
      }
    </ol>
  `,
  styles: `
    :host {
      display: block;
      margin: var(--space-6) 0;
      --columns: 54px 1fr;
    }
    :host(.timed) {
      --columns: max(52px, 5ch) 54px 1fr;
    }
    ol {
      margin: 0;
      padding: 0;
      list-style: none;
    }
    p,
    li {
      display: grid;
      grid-template-columns: var(--columns);
      align-items: center;
      gap: 0 var(--space-4);
      margin: 0;
    }
    /* The line between the badges. */
    li::before {
      content: '';
      grid-column: -3;
      justify-self: center;
      width: 2px;
      height: 16px;
      margin: 4px 0;
      background: var(--hairline);
    }
    li > * {
      grid-row: 2;
    }
    .count {
      grid-column: -3;
      justify-self: center;
      font: 600 34px/1.2 var(--font);
      white-space: nowrap;
    }
    time {
      font: var(--type-label);
      text-align: end;
      white-space: nowrap;
    }
    small {
      display: block;
      font: var(--type-small);
      color: var(--text-quiet);
    }
    .bead {
      display: grid;
      place-items: center;
      width: 54px;
      height: 54px;
      border: 2px solid var(--text-quiet);
      border-radius: 50%;
      box-shadow: 0 0 0 var(--ring, 0) var(--ring-colour, transparent);
      font: var(--type-tiny);
      font-weight: 700;
      color: var(--text-quiet);
    }
    .lit {
      border-color: var(--surface-lit);
      background: var(--surface-lit);
      color: var(--text-on-lit);
    }
    .target {
      min-width: 0;
      font: var(--type-label);
      overflow-wrap: anywhere;
    }
    ion-skeleton-text {
      width: 60%;
      height: 14px;
      border-radius: var(--radius-round);
    }
  `,
})
export class ActionTimeline {
  readonly actions = input.required<readonly SceneAction[]>();
  /**
   * The heading shows this number and not the number of rows, so the owner has to keep it in step
   * with actions.
   */
  readonly count = input(0);
  /**
   * Switches three things together: the sorting, the time in each row and the host class that adds
   * a grid column for it. Changing just one of them would shift the badges out of their column.
   */
  readonly isRoutine = input(false);

  private readonly records = inject(HomeRecords);
  /**
   * The time is taken from each action first and carried along with it, so that sorting and
   * display use the same value.
   */
  protected readonly rows = computed(() => {
    const timed = this.actions().map((action) => ({ action, time: timeOf(action) }));
    // Sorts the plain time before it is formatted for display. Text comparison follows the clock
    // only with padded hours: '07:05' comes before '18:30', but '7:05' would come after it.
    // toSorted returns a new array and keeps the order of equal times.
    const ordered = this.isRoutine()
      ? timed.toSorted((a, b) => a.time.localeCompare(b.time))
      : timed;
    // targetInfoOf receives the records inside the computed, so the signals it reads there also
    // refresh the rows, for example when a name arrives after the placeholder was shown.
    return ordered.map(({ action, time }) => ({
      time: splitTimeOfDay(formatStartTime(time)),
      badge: badgeOf(action),
      target: targetInfoOf(action, this.records),
    }));
  });
}
