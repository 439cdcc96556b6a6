/*
 * Wraps Ionic's text area so that a parent binds only a label, a limit and a text. Each input
 * event writes the text to `value`, with an empty string in place of null.
 */
import { Component, input, model } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonTextarea } from '@ionic/angular/ion-textarea';

/** A list row for text of several lines, with a counter and a limit. */
@Component({
  selector: 'ui-text-area',
  imports: [IonItem, IonTextarea],
  template: `
    <ion-item>
      <ion-textarea
        labelPlacement="stacked"
        autocapitalize="sentences"
        [label]="label()"
        [rows]="6"
        [counter]="true"
        [counterFormatter]="formatCounter"
        [maxlength]="maxLength()"
        [value]="value()"
        (ionInput)="value.set($event.detail.value ?? '')"
      />
    </ion-item>
  `,
  styles: `
    :host {
      display: block;
    }
    ion-textarea {
      --border-width: 0;
    }
  `,
})
export class TextArea {
  readonly label = input('');
  /**
   * Limits what the user types; a longer text set by the parent is not cut.
   */
  readonly maxLength = input(300);
  readonly value = model('');

  /**
   * 12 typed characters give "12/300".
   */
  protected readonly formatCounter = (typed: number, longest: number) => `${typed}/${longest}`;
}
