/*
 * Renders a round 56 px button in the bottom end corner of its positioned container. It declares
 * no output, so a tap reaches the page as the native click that bubbles up from the inner button.
 * A non-empty `glyph` takes the place of `icon`, and `kind` becomes the button's CSS class.
 */
import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { add } from './startup-icons';

/** The floating action button of a page; by default it adds an item. */
@Component({
  selector: 'ui-floating-button',
  imports: [IonIcon],
  template: `
    <button type="button" [class]="kind()" [attr.aria-label]="label()">
      @if (glyph()) {
        <i class="glyph" [style.--glyph]="glyph()"></i>
      } @else {
        <ion-icon aria-hidden="true" [icon]="icon()" />
      }
    </button>
  `,
  styles: `
    :host {
      position: absolute;
      inset-block-end: 0;
      inset-inline-end: 0;
      margin: 0 calc(16px + env(safe-area-inset-right)) 20px calc(16px + env(safe-area-inset-left));
    }
    button {
      display: grid;
      place-items: center;
      width: 56px;
      height: 56px;
      border-radius: 50%;
      background: var(--ion-color-primary);
      color: var(--ion-color-primary-contrast);
      font-size: 28px;
      transition: scale 0.2s var(--ease);

      &:active {
        scale: 1.1;
      }
    }
    .secondary {
      background: var(--ion-color-light);
      color: var(--ion-color-light-contrast);
    }
  `,
})
export class FloatingButton {
  /**
   * The button's only accessible name, since its content is just a drawing.
   */
  readonly label = input('');
  readonly icon = input(add);
  /**
   * `primary` has no rule of its own: the plain button style is the primary look.
   */
  readonly kind = input<'primary' | 'secondary'>('primary');
  /** A CSS icon of the theme instead, such as "var(--glyph-fan)". */
  readonly glyph = input('');
}
