import { Component, input, output } from '@angular/core';
import { ActionButton } from './action-button';

/** A form with its submit button. Enter submits it as well, but only while `canSubmit`. */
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
  readonly submitLabel = input('');
  /** For screen readers, where no heading describes the form. */
  readonly ariaLabel = input('');
  readonly canSubmit = input(true);
  readonly busy = input(false);
  readonly submitted = output();
}
