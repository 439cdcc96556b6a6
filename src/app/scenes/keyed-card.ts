/*
 * Lays two keys over the projected card while `chosen` is true and reports which one was tapped.
 * The component holds no state: a tap only emits, and the keys stay until the parent changes
 * `chosen`. For the first 400 ms the overlay takes no taps, because `step-end` holds the starting
 * `pointer-events: none` until the animation is over; other timings would let go of it earlier.
 */
import { Component, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

/** A card in whose place two keys appear once it is chosen: one acts, the other opens its details. */
@Component({
  selector: 'scenes-keyed-card',
  imports: [TranslatePipe],
  template: `
    <ng-content />
    @if (chosen()) {
      <div role="group" [attr.aria-label]="name()">
        <button type="button" class="act" (click)="act.emit()">{{ label() }}</button>
        <button type="button" (click)="view.emit()">{{ 'ScenesPage.view' | translate }}</button>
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
      /* The second tap of two was meant for the card. */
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
export class KeyedCard {
  /**
   * Becomes the accessible name of the key group, which ties the two keys to their card for a
   * screen reader.
   */
  readonly name = input('');
  readonly chosen = input(false);
  /** What the first key says. */
  readonly label = input('');
  readonly act = output();
  readonly view = output();
}
