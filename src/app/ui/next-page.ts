import { Component, computed, input } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { PagedData } from '../core/pages/paged-data';
import { ListEnd } from './drawn-part';
import { ReadingRow } from './reading-row';

/**
 * Stands below the rows of a list that is read page by page: reads on before the user reaches its end,
 * and says when it is loading, has failed or is empty. Who scrolls back to a failure tries again.
 */
@Component({
  selector: 'ui-next-page',
  imports: [IonList, ListEnd, ReadingRow],
  template: `
    @if (!count() || of().status() !== 'read') {
      <ion-list>
        <ui-reading-row [of]="reading()" [count]="count()" [empty]="empty()" />
      </ion-list>
      @if (of().status() === 'failed') {
        <ui-list-end [again]="true" (near)="of().loadMore(false)" />
      }
    } @else if (!of().isAtEnd()) {
      <!-- Made anew after each page: it may not have filled the screen. -->
      <ui-list-end (near)="of().loadMore(false)" />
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
export class NextPage {
  readonly of = input.required<Omit<PagedData<unknown>, 'begin'>>();
  /** What is said when there is nothing. */
  readonly empty = input('');

  protected readonly count = computed(() => this.of().items().length);
  protected readonly reading = computed(() => {
    const { status: state, items, loadMore: readOn } = this.of();
    return { state, value: items, load: () => readOn() };
  });
}
