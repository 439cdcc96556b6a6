import { Component, input, output } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';
import { Choice } from './pick-one';

/** A row whose value is one of several. */
@Component({
  selector: 'ui-select',
  imports: [IonItem, IonSelect, IonSelectOption, TranslatePipe],
  template: `
    <ion-item>
      <ion-select
        interface="action-sheet"
        [label]="label()"
        [cancelText]="'common.cancel' | translate"
        [disabled]="disabled()"
        [value]="value()"
        (ionChange)="chosen.emit($event.detail.value)"
      >
        @for (choice of choices(); track choice.value) {
          <ion-select-option [value]="choice.value">{{ choice.label }}</ion-select-option>
        }
      </ion-select>
    </ion-item>
  `,
  styles: `
    :host {
      display: block;
    }
  `,
})
export class Select<Value> {
  readonly label = input('');
  readonly choices = input.required<Choice<Value>[]>();
  readonly value = input<Value>();
  readonly disabled = input(false);
  readonly chosen = output<Value>();
}
