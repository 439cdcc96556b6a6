import { Component, input, output } from '@angular/core';
import { ActionButton } from './action-button';

/** A form with the button at its end. It is sent by that button or by the keyboard, and only while it is ready. */
@Component({
  selector: 'ui-form',
  imports: [ActionButton],
  template: `
    <form
      novalidate
      [attr.aria-label]="ariaLabel() || null"
      (submit)="$event.preventDefault(); canSubmit() && submitted.emit()"
    >
      <ng-content />
      <ui-action-button
        type="submit"
        [label]="submitLabel()"
        [disabled]="!canSubmit()"
        [busy]="busy()"
      />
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
  readonly submitLabel = input('');
  /** For screen readers, where no heading says what the form is about. */
  readonly ariaLabel = input('');
  readonly canSubmit = input(true);
  readonly busy = input(false);
  readonly submitted = output();
}
