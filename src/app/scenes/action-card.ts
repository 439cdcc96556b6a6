/*
 * Wraps projected content and, while selected, lays two buttons over the whole of it. The card
 * keeps no state: it reports taps through its outputs, and the owner decides when isSelected
 * changes. For the first 400 ms the overlay takes no taps, which is why it has to be created anew
 * at each selection instead of being hidden.
 */
import { Component, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

/** A card that shows two buttons once selected: one for its action, one for its details. */
@Component({
  selector: 'scenes-action-card',
  imports: [TranslatePipe],
  template: `
    <ng-content />
    @if (isSelected()) {
      <div role="group" [attr.aria-label]="name()">
        <button type="button" class="act" (click)="actionClick.emit()">{{ actionLabel() }}</button>
        <button type="button" (click)="detailsClick.emit()">
          {{ 'ScenesPage.view' | translate }}
        </button>
      </div>
    }
  `,
  styles: `
    :host {
      position: relative;
      display: grid;
      min-width: 0;
    }
    div {
      position: absolute;
      inset: 0;
      display: grid;
      grid-auto-flow: var(--keys, row);
      grid-auto-columns: minmax(0, 1fr);
      gap: 4px;
      background: var(--body-bg);
      /* Ignores the second tap of a double tap on the card. */
      animation: arm 400ms step-end;
    }
    @keyframes arm {
      from {
        pointer-events: none;
      }
    }
    button {
      min-width: 0;
      padding: 4px;
      border-radius: 28px;
      background: var(--surface-key);
      font: var(--type-label);
      color: var(--text);
    }
    .act {
      background: var(--action);
      color: var(--action-text);
    }
  `,
})
export class ActionCard {
  readonly name = input('');
  /**
   * Emitting an action does not clear this, so the buttons stay until the owner sets it to false.
   */
  readonly isSelected = input(false);
  /**
   * Shown as it is, so the owner passes translated text and not a key.
   */
  readonly actionLabel = input('');
  readonly actionClick = output();
  readonly detailsClick = output();
}
