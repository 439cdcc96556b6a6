/*
 * Shows a total and a line chart for whatever its data signal holds at the moment. `energy`
 * replaces a missing value by an empty record, so the template can read values and labels without
 * checks, and `total` decides whether a number is known at all. An unknown total is drawn
 * invisibly as 0.00, which keeps its space so that the heading does not jump once the number
 * arrives. The card has no output for the tap: the click of its inner button bubbles up to whoever
 * listens on the card.
 */
import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { noEnergy, TodaysEnergy } from '../core/devices/energy';
import { CloudData } from '../core/pages/cloud-data';
import { flash } from './startup-icons';
import { LineChart } from './line-chart';

/** Today's energy: total and chart. A tap opens the statistics. */
@Component({
  selector: 'ui-energy-card',
  imports: [IonIcon, LineChart, TranslatePipe],
  host: { '[class.large]': 'isLarge()' },
  template: `
    <header>
      <h2>{{ title() }}</h2>
      <p>
        <span [class.unknown]="total() === undefined">
          <ion-icon aria-hidden="true" [icon]="flash" />
          <b>{{ (total() ?? 0).toFixed(2) }}</b> {{ 'EnergyCard.units' | translate }}
        </span>
      </p>
    </header>
    <button type="button" [attr.aria-label]="title()">
      @if (energy().values.length) {
        <ui-line-chart
          [values]="energy().values"
          [labels]="energy().labels"
          [maxXLabels]="isLarge() ? 5 : 6"
          [maxYLabels]="isLarge() ? 3 : 4"
        />
      } @else if (data().status() !== 'loading') {
        <span class="quiet">{{ 'common.noData' | translate }}</span>
      }
    </button>
  `,
  styles: `
    :host {
      display: block;
      padding: 16px 16px 8px;
      border-radius: var(--radius-tile);
      background: var(--item-bg);
    }
    header {
      display: flex;
      flex-wrap: wrap;
      align-items: baseline;
      justify-content: space-between;
    }
    h2,
    p {
      margin: 0;
    }
    h2 {
      font: var(--type-label);
    }
    p {
      flex: 1 0 auto;
      font: var(--type-small);
      text-align: end;
      color: var(--text-quiet);
    }
    ion-icon {
      font-size: 17px;
      margin-inline-end: 2px;
      vertical-align: -1px;
      color: var(--accent, var(--orange));
    }
    .unknown {
      visibility: hidden;
    }
    b {
      font-size: 20px;
      font-weight: 600;
      color: var(--text);
    }
    button {
      display: grid;
      width: 100%;
      min-height: 118px;
      padding: 0;
      background: none;
      color: inherit;
      font: inherit;
      text-align: start;
    }
    .quiet {
      place-self: center;
    }
    ui-line-chart {
      animation: appear 0.4s;
    }
    @keyframes appear {
      from {
        opacity: 0;
      }
    }

    :host(.large) header {
      display: block;
    }
    :host(.large) h2 {
      font: var(--type-small);
      color: var(--text-quiet);
    }
    :host(.large) p {
      font: var(--type-body);
      text-align: start;
    }
    :host(.large) b {
      font: var(--type-number);
    }
    :host(.large) ion-icon {
      font-size: 24px;
    }
  `,
})
export class EnergyCard {
  /**
   * Also the label of the button, whose content is otherwise just a chart or a short notice.
   */
  readonly title = input('');
  /**
   * The values are looked at before the status, so a chart that has values stays visible during
   * another load. With no values, the space is blank while loading and says "no data" in every
   * other status, a failure included.
   */
  readonly data = input.required<Pick<CloudData<TodaysEnergy>, 'status' | 'value'>>();
  /** On the dashboard: the total stands below the title in large type. */
  readonly isLarge = input(false);

  /**
   * Makes the imported icon available to the template.
   */
  protected readonly flash = flash;
  /**
   * After this fallback, data that has not arrived can no longer be told from data that has. That
   * is why `total` looks at `data().value()` once more: on the large card, a loaded record without
   * a total gives 0 and shows "0.00", whereas a missing record does not get that 0. The small card
   * does not get it in either case.
   */
  protected readonly energy = computed(() => this.data().value() ?? noEnergy);
  /** Only the dashboard shows 0 when there was no consumption. */
  protected readonly total = computed(
    () => this.energy().total ?? (this.isLarge() && this.data().value() ? 0 : undefined),
  );
}
