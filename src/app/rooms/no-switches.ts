import { Component, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { addCircle, settings } from 'ionicons/icons';
import { EmptyState } from '../ui/empty-state';

/** Says how the first switches come into a home. */
@Component({
  selector: 'rooms-no-switches',
  imports: [EmptyState, IonIcon, TranslatePipe],
  template: `
    <ui-empty-state [head]="'RoomsPage.noSwitches' | translate">
      {{ 'RoomsPage.getSwitches' | translate }}<br />
      {{ 'RoomsPage.goTo' | translate }}
      <ion-icon aria-hidden="true" [icon]="icons.settings" />
      <button type="button" class="link" (click)="goToSettings.emit()">
        {{ 'RoomsPage.settings' | translate }}
      </button>
      {{ 'RoomsPage.tab' | translate }}<br />
      {{ 'RoomsPage.tapOn' | translate }} <b>{{ 'RoomsPage.devices' | translate }}</b>
      {{ 'RoomsPage.menuList' | translate }}<br />
      {{ 'RoomsPage.thenTapOn' | translate }}
      <ion-icon aria-hidden="true" [icon]="icons.addCircle" />
      {{ 'RoomsPage.buttonPlacement' | translate }}
    </ui-empty-state>
  `,
  styles: `
    ui-empty-state {
      line-height: 1.6;
    }
    b {
      color: var(--text);
    }
    ion-icon {
      margin-inline-end: 4px;
      vertical-align: -2px;
    }
  `,
})
export class NoSwitches {
  readonly goToSettings = output();
  protected readonly icons = { addCircle, settings };
}
