import { Component, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { PageHeader } from './page-header';
import { Row } from './row';

/** `label` is a dictionary key. */
export interface DetailRow {
  label: string;
  value: string | number | undefined;
}

/**
 * A complete page that shows one record: header with "Edit", and a list of its values. Projected
 * `ui-row` elements join that list, other content follows it.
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
  /** Target of the back button after a reload, when there is no page to return to. */
  readonly backTo = input<string>();
  /** Above the rows; a dictionary key. */
  readonly heading = input.required<string>();
  readonly rows = input.required<readonly DetailRow[]>();
  /** Runs on "Edit"; without it there is no such button. */
  readonly edit = input<() => unknown>();
  readonly narrow = input(false);
}
