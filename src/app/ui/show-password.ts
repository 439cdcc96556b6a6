/*
 * Keeps the checked state in a two-way model and touches no password field itself, so the form has
 * to bind `shown` and switch the type of its inputs accordingly.
 */
import { Component, input, model } from '@angular/core';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';

/** Check box that reveals the password fields of a form. */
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
