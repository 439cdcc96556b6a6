/*
 * Wraps an Ionic button and maps a few inputs to its colour, fill and content. Being busy and
 * being disabled both put the idle class on the host, which stops taps, but only disabled is
 * passed on to the inner button.
 */
import { Component, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';

/** A full-width button with an optional icon; while busy it shows a spinner and ignores taps. */
@Component({
  selector: 'ui-action-button',
  imports: [IonButton, IonSpinner],
  host: { '[class.idle]': 'busy() || disabled()' },
  template: `
    <ion-button
      expand="block"
      [color]="colour()"
      [fill]="kind() === 'danger' && !disabled() ? 'outline' : 'solid'"
      [disabled]="disabled()"
      [type]="type()"
      [attr.aria-label]="ariaLabel()"
    >
      @if (busy()) {
        <ion-spinner name="dots" role="img" [attr.aria-label]="label()" />
      } @else {
        {{ label() }}
        <ng-content />
      }
    </ion-button>
  `,
  styles: `
    :host {
      display: block;
    }
    /* No taller than the label, so that the button keeps its height. */
    ion-spinner {
      margin-block: -6px;
    }
    /* A tap on a disabled button would otherwise reach the element around it. */
    :host(.idle) {
      pointer-events: none;
    }
  `,
})
export class ActionButton {
  /**
   * While busy, the spinner takes the place of this text and carries it as its accessible name.
   */
  readonly label = input('');
  /** For screen readers, where several buttons have the same label. */
  readonly ariaLabel = input<string>();
  readonly kind = input<'primary' | 'secondary' | 'danger'>('primary');
  /**
   * A form is submitted only where the caller asks for 'submit'.
   */
  readonly type = input<'button' | 'submit'>('button');
  readonly disabled = input(false);
  readonly busy = input(false);

  /**
   * Reads the kind at each call, so the colour follows the input. For example, 'secondary' becomes
   * Ionic's 'light'.
   */
  protected colour = () =>
    ({ primary: 'primary', secondary: 'light', danger: 'danger' })[this.kind()];
}
