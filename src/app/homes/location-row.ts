/*
 * Holds no state of its own: the inputs decide what the row shows, and a tap is only reported. The
 * parent has to find the location, set busy meanwhile and set hasLocation afterwards.
 */
import { Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonItem } from '@ionic/angular/ion-item';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';

/**
 * A row with a button that determines the location. Once there is one, the content replaces the
 * button.
 */
@Component({
  selector: 'location-row',
  imports: [IonButton, IonItem, IonSpinner, TranslatePipe],
  template: `
    <ion-item>
      {{ label() }}
      @if (hasLocation()) {
        <span slot="end"><ng-content /></span>
      } @else {
        <ion-button
          slot="end"
          color="light"
          size="default"
          [disabled]="busy()"
          (click)="locateTapped.emit()"
        >
          @if (busy()) {
            <ion-spinner name="dots" />
          } @else {
            {{ 'CreateHomePage.grab' | translate }}
          }
        </ion-button>
      }
    </ion-item>
  `,
  styles: `
    :host {
      display: block;
    }
    :host ::ng-deep ion-icon {
      display: block;
      font-size: 24px;
    }
    ion-button {
      min-width: 88px;
      min-height: var(--touch);
      margin-inline-end: 0;
    }
  `,
})
export class LocationRow {
  readonly label = input('');
  /**
   * Disables the button and replaces its label with a spinner, so no second tap is reported
   * meanwhile.
   */
  readonly busy = input(false);
  /**
   * Checked before busy, so the projected content appears even if busy is still set.
   */
  readonly hasLocation = input(false);
  readonly locateTapped = output();
}
