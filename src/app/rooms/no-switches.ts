import { Component, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { addCircle, settings } from 'ionicons/icons';

/** Says how the first switches come into a home. */
@Component({
  selector: 'rooms-no-switches',
  imports: [IonIcon, TranslatePipe],
  template: `
    <img src="assets/img/box.svg" width="138" height="98" alt="" />
    <h2>{{ 'RoomsPage.noSwitches' | translate }}</h2>
    <p class="quiet">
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
    </p>
  `,
  styles: `
    :host {
      display: block;
      padding: 34px var(--space-4);
      border-radius: var(--radius-tile);
      background: var(--item-bg);
      text-align: center;
    }
    h2 {
      margin: var(--space-4) 0 var(--space-1);
      font: var(--type-page);
    }
    p {
      margin: 0;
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
