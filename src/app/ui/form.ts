import { Component, input, output } from '@angular/core';
import { ActionButton } from './action-button';

/** A form with the button at its end. It is sent by that button or by the keyboard, and only while it is ready. */
@Component({
  selector: 'ui-form',
  imports: [ActionButton],
  template: `
    <form
      novalidate
      [attr.aria-label]="label() || null"
      (submit)="$event.preventDefault(); ready() && send.emit()"
    >
      <ng-content />
      <ui-action-button type="submit" [label]="action()" [disabled]="!ready()" [busy]="busy()" />
    </form>
  `,
  styles: `
    :host {
      display: block;
    }
  `,
})
export class Form {
  /** What the button says. */
  readonly action = input('');
  /** For screen readers, where no heading says what the form is about. */
  readonly label = input('');
  readonly ready = input(true);
  readonly busy = input(false);
  readonly send = output();
}
