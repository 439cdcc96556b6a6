import { Component, input } from '@angular/core';
import { IonFab } from '@ionic/angular/ion-fab';
import { IonFabButton } from '@ionic/angular/ion-fab-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { add } from 'ionicons/icons';

/** The floating button of a page; unless it carries another icon it adds one more of what the page lists. */
@Component({
  selector: 'ui-add-button',
  imports: [IonFab, IonFabButton, IonIcon],
  template: `
    <ion-fab vertical="bottom" horizontal="end">
      <!-- It keeps the name that it begins with: another language, or the first one, makes another button. -->
      @for (name of [label()]; track name) {
        <ion-fab-button [attr.aria-label]="name" [color]="kind() === 'main' ? 'primary' : 'light'">
          @if (glyph()) {
            <i class="glyph" [style.--glyph]="glyph()"></i>
          } @else {
            <ion-icon aria-hidden="true" [icon]="icon()" />
          }
        </ion-fab-button>
      }
    </ion-fab>
  `,
  styles: `
    :host {
      position: absolute;
      inset-block-end: 0;
      inset-inline-end: 0;
    }
    ion-fab {
      margin: 0 6px 10px;
    }
    ion-fab-button {
      --box-shadow: none;
    }
    .glyph {
      font-size: 28px;
    }
  `,
})
export class AddButton {
  readonly label = input('');
  readonly icon = input(add);
  readonly kind = input<'main' | 'other'>('main');
  /** One of the theme in place of the icon, as "var(--glyph-fan)". */
  readonly glyph = input('');
}
