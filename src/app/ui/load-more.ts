import { Component, computed, input } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { PagedData } from '../core/pages/paged-data';
import { ListEnd } from './scroll-rows';
import { DataStatusRow } from './data-status-row';

/**
 * Stands below the rows of a paged list: loads the next page before the user reaches the end, and
 * shows loading, failure or "no data". Scrolling back to a failure retries.
 */
@Component({
  selector: 'ui-load-more',
  imports: [IonList, ListEnd, DataStatusRow],
  template: `
    @if (!itemCount() || data().status() !== 'loaded') {
      <ion-list>
        <ui-data-status-row
          [data]="rowData()"
          [itemCount]="itemCount()"
          [emptyText]="emptyText()"
        />
      </ion-list>
      @if (data().status() === 'failed') {
        <ui-list-end [onlyOnReturn]="true" (approached)="data().loadMore(false)" />
      }
    } @else if (!data().isAtEnd()) {
      <!-- Created anew for each page, since one page may not fill the screen. -->
      <ui-list-end (approached)="data().loadMore(false)" />
    }
  `,
  styles: `
    :host {
      display: block;
    }
    /* Each page costs a request: loads only close to the end. */
    ui-list-end {
      height: 30vh;
      margin-top: -30vh;
    }
  `,
})
export class LoadMore {
  readonly data = input.required<Omit<PagedData<unknown>, 'startWith'>>();
  /** Shown when there are no items. */
  readonly emptyText = input('');

  protected readonly itemCount = computed(() => this.data().items().length);
  protected readonly rowData = computed(() => {
    const { status, items, loadMore } = this.data();
    return { status, value: items, load: () => loadMore() };
  });
}
