/*
 * Adds the look and the pressed state to a native button, which keeps its own focus and keyboard
 * handling. One flag drives everything: it sets `aria-pressed`, from which the styles take the
 * gold border, and it draws the check mark. The tile does not change the flag on a click; its
 * parent does that and passes the new value in.
 */
import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { checkmark } from 'ionicons/icons';

/** Turns a button into a selectable tile with a picture and a name. */
@Component({
  selector: 'button[uiChoiceTile]',
  imports: [IonIcon],
  host: { type: 'button', '[attr.aria-pressed]': 'isSelected()' },
  template: `
    <ng-content />
    @if (isSelected()) {
      <ion-icon aria-hidden="true" [icon]="checkmark" />
    }
  `,
  styles: `
    :host {
      position: relative;
      display: flex;
      flex-direction: column;
      align-items: center;
      border: 2px solid transparent;
      border-radius: var(--radius-tile);
      background: var(--item-bg);
      font: var(--type-small);
      font-weight: 600;
      color: var(--text);
      overflow-wrap: anywhere;
    }
    :host([aria-pressed='true']) {
      border-color: var(--gold);
    }
    ion-icon {
      position: absolute;
      inset-block-start: 4px;
      inset-inline-end: 4px;
      padding: 4px;
      border-radius: 50%;
      background: var(--action);
      font-size: 16px;
      color: var(--action-text);
    }
  `,
})
export class ChoiceTile {
  /**
   * The alias equals the attribute in the selector, so a single binding both picks this component
   * and passes its state.
   */
  readonly isSelected = input(false, { alias: 'uiChoiceTile' });
  protected readonly checkmark = checkmark;
}
