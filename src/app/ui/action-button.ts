import { Component, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';

/** A full-width button, maybe with an icon behind its label; while busy it shows dots instead and takes no tap. */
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
    /* Not taller than the label, which would be seen to move. */
    ion-spinner {
      margin-block: -6px;
    }
    /* A tap on a disabled button would still reach the control around it. */
    :host(.idle) {
      pointer-events: none;
    }
  `,
})
export class ActionButton {
  readonly label = input('');
  /** What screen readers call it, where several have the same label. */
  readonly ariaLabel = input<string>();
  readonly kind = input<'main' | 'other' | 'danger'>('main');
  readonly type = input<'button' | 'submit'>('button');
  readonly disabled = input(false);
  readonly busy = input(false);

  protected colour = () => ({ main: 'primary', other: 'light', danger: 'danger' })[this.kind()];
}
