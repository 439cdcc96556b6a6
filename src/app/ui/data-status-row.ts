/*
 * Chooses what to draw from the status of the data it is given. While loading it shows three
 * placeholder rows of different widths, and after a failure a row whose tap calls `load()` on the
 * same data. In any other status it asks `isEmpty()`, and draws nothing at all if there are items.
 */
import { Component, input, Signal } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonSkeletonText } from '@ionic/angular/ion-skeleton-text';
import { TranslatePipe } from '@ngx-translate/core';
import { CloudData } from '../core/pages/cloud-data';
import { Row } from './row';

/** The row below a list's data: a skeleton while loading, "tap to retry" after a failure, or "no data". */
@Component({
  selector: 'ui-data-status-row',
  imports: [IonItem, IonSkeletonText, Row, TranslatePipe],
  template: `
    @switch (data().status()) {
      @case ('loading') {
        <div role="status" [attr.aria-label]="'common.loading' | translate">
          @for (row of [60, 45, 70]; track row) {
            <ion-item><ion-skeleton-text [style.width.%]="row" /></ion-item>
          }
        </div>
      }
      @case ('failed') {
        <ui-row
          opens="action"
          lines="none"
          [label]="'common.notLoaded' | translate"
          (click)="data().load()"
        />
      }
      @default {
        @if (isEmpty()) {
          <ui-row lines="none" [label]="emptyText() || ('common.noData' | translate)" />
        }
      }
    }
  `,
  styles: `
    :host {
      display: block;
    }
    div > ion-item:not(:first-child) {
      --row-top: 0;
    }
    div > ion-item:not(:last-child) {
      --row-bottom: 0;
    }
    div > ion-item:last-child {
      --inner-border-width: 0;
    }
    ion-skeleton-text {
      height: 14px;
      border-radius: var(--radius-round);
    }
  `,
})
export class DataStatusRow {
  /**
   * Asks only for the three members used here, with a value of unknown type, so data of any kind
   * fits.
   */
  readonly data = input.required<
    Pick<CloudData<unknown>, 'status' | 'load'> & { value: Signal<unknown> }
  >();
  /** Shown when there are no items. */
  readonly emptyText = input('');
  /** Number of items, where the value itself is no array. */
  readonly itemCount = input<number>();

  protected isEmpty() {
    const value = this.data().value();
    // An explicit count wins, even over an array, and `??` lets a count of 0 through. Without one,
    // an array counts by its length, and anything else counts as 1: [] is empty, while an object
    // or undefined is not and brings no "no data" row.
    return (this.itemCount() ?? (Array.isArray(value) ? value.length : 1)) === 0;
  }
}
