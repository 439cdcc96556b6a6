/*
 * Draws a whole page from data. The parent passes a title, an optional heading and the rows, and a
 * click on a row runs that row's own `action`, so the component itself never navigates from a row.
 * Title, heading and labels go through the translate pipe here, so callers pass dictionary keys.
 */
import { Component, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { PageHeader } from './page-header';
import { Row } from './row';

/** `label` is a dictionary key. */
export interface MenuRow {
  /**
   * Also tracks the row in the template's loop, so two rows of one menu should not share a label.
   */
  label: string;
  /** An icon from ionicons, as imported. */
  icon: string;
  /** A page, by default. */
  opens?: 'page' | 'action';
  action: () => unknown;
}

/** A complete page with nothing but a menu. */
@Component({
  selector: 'ui-menu-page',
  imports: [IonContent, IonList, IonListHeader, PageHeader, Row, TranslatePipe],
  template: `
    <ui-page-header [title]="title() | translate" [backTo]="backTo()" />
    <ion-content>
      <ion-list>
        @if (heading()) {
          <ion-list-header>{{ heading() | translate }}</ion-list-header>
        }
        @for (row of rows(); track row.label) {
          <ui-row
            [opens]="row.opens ?? 'page'"
            [icon]="row.icon"
            [label]="row.label | translate"
            (click)="row.action()"
          />
        }
      </ion-list>
    </ion-content>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class MenuPage {
  readonly title = input.required<string>();
  /** Above the rows. */
  readonly heading = input('');
  /**
   * `opens` is only handed on to the drawn row; it does not change what a click does.
   */
  readonly rows = input.required<readonly MenuRow[]>();
  readonly backTo = input('/app/settings');
}
