import { Component, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { PageHeader } from './page-header';
import { Row } from './row';

/** A name, a dictionary key, and what it is. */
export interface DetailRow {
  label: string;
  value: string | number | undefined;
}

/**
 * The whole of a page that shows one record: its header with "Edit", what is known of the record, and
 * under it what stands in the control. Rows of another kind stand in it as `ui-row` and join the first.
 */
@Component({
  selector: 'ui-details-page',
  imports: [IonButton, IonContent, IonList, IonListHeader, PageHeader, Row, TranslatePipe],
  host: { style: 'display: contents' },
  template: `
    <ui-page-header [title]="title()" [back]="back()" [backTo]="backTo()">
      @if (edit(); as edit) {
        <ion-button class="text" (click)="edit()">{{ 'common.edit' | translate }}</ion-button>
      }
    </ui-page-header>
    <ion-content [class.narrow]="narrow()">
      <ion-list>
        <ion-list-header>{{ heading() | translate }}</ion-list-header>
        @for (row of rows(); track row.label) {
          <ui-row [label]="row.label | translate" [value]="row.value" />
        }
        <ng-content select="ui-row, ui-data-status-row" />
      </ion-list>
      <ng-content />
    </ion-content>
  `,
})
export class DetailsPage {
  readonly title = input('');
  readonly back = input(true);
  /** Where Back leads after a reload, when nothing lies under the page. */
  readonly backTo = input<string>();
  /** Stands over the rows; a dictionary key. */
  readonly heading = input.required<string>();
  readonly rows = input.required<readonly DetailRow[]>();
  /** What "Edit" does; without it there is no such button. */
  readonly edit = input<() => unknown>();
  readonly narrow = input(false);
}
