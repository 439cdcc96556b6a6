import { Component, input, model } from '@angular/core';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';

/** The check box that shows the text of the password fields above it. */
@Component({
  selector: 'ui-show-password',
  imports: [IonCheckbox],
  template: `
    <ion-checkbox
      labelPlacement="end"
      justify="start"
      [checked]="shown()"
      (ionChange)="shown.set($event.detail.checked)"
      >{{ label() }}</ion-checkbox
    >
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      min-height: var(--touch);
    }
    ion-checkbox {
      height: var(--touch);
    }
  `,
})
export class ShowPassword {
  readonly label = input('');
  readonly shown = model(false);
}
