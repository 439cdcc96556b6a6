/*
 * Draws a padlock inside a ring, with icon and colour following one input. The host's class sets
 * the text colour, and the ring's stroke takes it over through currentColor. The circle's path
 * length is declared as 1, so a single dash of length 1 covers it whole; animating the offset from
 * 1 to 0 draws the ring, from the top because the drawing is turned by -90 degrees. Where reduced
 * motion is preferred, the finished ring appears at once.
 */
import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { lockClosed, lockOpen } from 'ionicons/icons';

/** A padlock, red when locked and green when open. An illustration for `ui-setup-view`. */
@Component({
  selector: 'locks-padlock',
  imports: [IonIcon],
  host: { '[class.open]': '!locked()' },
  template: `
    <svg viewBox="0 0 200 200" aria-hidden="true">
      <circle cx="100" cy="100" r="96" pathLength="1" />
    </svg>
    <ion-icon aria-hidden="true" [icon]="locked() ? icons.lockClosed : icons.lockOpen" />
  `,
  styles: `
    :host {
      position: relative;
      display: grid;
      place-items: center;
      width: min(200px, 40vh);
      aspect-ratio: 1;
      margin: min(var(--space-8), 4vh) auto;
      border-radius: 50%;
      background: var(--surface-key);
      font-size: min(92px, 18vh);
      color: var(--danger);
    }
    :host(.open) {
      color: var(--good);
    }
    svg {
      position: absolute;
      inset: 0;
      rotate: -90deg;
    }
    circle {
      fill: none;
      stroke: currentColor;
      stroke-width: 6;
      stroke-dasharray: 1;
    }
    @media (prefers-reduced-motion: no-preference) {
      circle {
        animation: close var(--time-ring) var(--ease);
      }
      ion-icon {
        animation: settle var(--time-ring) var(--ease);
      }
    }
    @keyframes close {
      from {
        stroke-dashoffset: 1;
      }
    }
    @keyframes settle {
      from {
        scale: 0.85;
      }
    }
  `,
})
export class PadlockDrawing {
  /**
   * A later change swaps icon and colour but does not replay the animations, as the elements stay
   * in place.
   */
  readonly locked = input.required<boolean>();
  protected readonly icons = { lockClosed, lockOpen };
}
