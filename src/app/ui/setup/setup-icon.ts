/*
 * Draws a given icon in a large circle and expresses the status through a class on the host: green
 * when done, red after a failure, a turning ring while busy. With reduced motion the ring stays
 * but stands still.
 */
import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';

/** The state of a setup step as a large icon, for use as the illustration of `ui-setup-view`. */
@Component({
  selector: 'ui-setup-icon',
  imports: [IonIcon],
  host: { '[class]': 'status()' },
  template: `<ion-icon aria-hidden="true" [icon]="icon()" />`,
  styles: `
    :host {
      position: relative;
      display: grid;
      place-items: center;
      width: 120px;
      height: 120px;
      margin: var(--space-2) auto;
      border-radius: 50%;
      background: var(--surface-key);
      font-size: 52px;
      color: var(--text-quiet);
    }
    :host(.done) {
      color: var(--good);
    }
    :host(.failed) {
      color: var(--danger);
    }
    :host(.busy)::after {
      content: '';
      position: absolute;
      inset: -8px;
      border: 4px solid var(--surface-key);
      border-top-color: var(--text);
      border-radius: 50%;
      animation: turn 1.2s linear infinite;
    }
    @keyframes turn {
      to {
        rotate: 1turn;
      }
    }
    @media (prefers-reduced-motion: reduce) {
      :host(.busy)::after {
        animation: none;
      }
    }
  `,
})
export class SetupIcon {
  /** An icon from ionicons, as imported. */
  readonly icon = input.required<string>();
  /**
   * Each value is a class name used by the styles, so renaming one means changing both. "idle" has
   * no rule of its own and leaves the quiet base look without a ring.
   */
  readonly status = input<'busy' | 'done' | 'failed' | 'idle'>('busy');
}
