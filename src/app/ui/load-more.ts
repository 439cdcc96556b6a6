import { Component, computed, input } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { PagedData } from '../core/pages/paged-data';
import { ListEnd } from './scroll-rows';
import { DataStatusRow } from './data-status-row';

/**
 * Stands below the rows of a list that is read page by page: reads on before the user reaches its end,
 * and says when it is loading, has failed or is empty. Who scrolls back to a failure tries again.
 */
@Component({
  selector: 'ui-load-more',
  imports: [IonList, ListEnd, DataStatusRow],
  template: `
    @if (!itemCount() || data().status() !== 'read') {
      <ion-list>
        <ui-data-status-row [data]="rowData()" [itemCount]="itemCount()" [emptyText]="emptyText()" />
      </ion-list>
      @if (data().status() === 'failed') {
        <ui-list-end [onlyOnReturn]="true" (approached)="data().loadMore(false)" />
      }
    } @else if (!data().isAtEnd()) {
      <!-- Made anew after each page: it may not have filled the screen. -->
      <ui-list-end (approached)="data().loadMore(false)" />
    }
  `,
  styles: `
    :host {
      display: block;
    }
    /* Pages cost a request each: only who comes near the end is read to. */
    ui-list-end {
      height: 30vh;
      margin-top: -30vh;
    }
  `,
})
export class LoadMore {
  readonly data = input.required<Omit<PagedData<unknown>, 'startWith'>>();
  /** What is said when there is nothing. */
  readonly emptyText = input('');

  protected readonly itemCount = computed(() => this.data().items().length);
  protected readonly rowData = computed(() => {
    const { status, items, loadMore } = this.data();
    return { status, value: items, load: () => loadMore() };
  });
}
