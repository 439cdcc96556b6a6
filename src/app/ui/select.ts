/*
 * Wraps Ionic's select in a list item and opens the choices as an action sheet. Choices and the
 * current value come in through inputs, and a selection goes out through `chosen`; the component
 * stores nothing itself.
 */
import { booleanAttribute, Component, input, output } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';
import { Choice } from './prompts/pick-one';

/** A list row with a select. */
@Component({
  selector: 'ui-select',
  imports: [IonItem, IonSelect, IonSelectOption, TranslatePipe],
  template: `
    <ion-item [lines]="lines()">
      <ion-select
        interface="action-sheet"
        [interfaceOptions]="{ htmlAttributes: { 'aria-label': label() } }"
        [cancelText]="'common.cancel' | translate"
        [placeholder]="placeholder()"
        [disabled]="disabled()"
        [value]="value()"
        (ionChange)="chosen.emit($event.detail.value)"
      >
        <div slot="label">{{ label() }}</div>
        @for (choice of choices(); track choice.value) {
          <ion-select-option [value]="choice.value">{{
            translateLabels() ? (choice.label | translate) : choice.label
          }}</ion-select-option>
        }
      </ion-select>
    </ion-item>
  `,
  styles: `
    :host {
      display: block;
    }
    ion-select::part(text) {
      font-weight: var(--value-weight, inherit);
    }
  `,
})
export class Select<Value> {
  readonly label = input('');
  /**
   * The values serve as track keys, so they should be unique within the list.
   */
  readonly choices = input.required<readonly Choice<Value>[]>();
  /** The labels are dictionary keys. */
  readonly translateLabels = input(false, { transform: booleanAttribute });
  /**
   * Ionic matches it to the options by strict equality here, so an object must be the same
   * instance as in `choices`; undefined leaves the placeholder visible.
   */
  readonly value = input<Value>();
  readonly placeholder = input('');
  readonly disabled = input(false);
  readonly lines = input<'full' | 'inset' | 'none'>();
  /**
   * The `value` input is not changed by a selection; the parent has to store what is emitted.
   */
  readonly chosen = output<Value>();
}
