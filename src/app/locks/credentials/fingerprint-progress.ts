import { Component, input } from '@angular/core';

/** From the centre outwards. */
const ridges = [
  'M60 64v20q0 16-6 28',
  'M50 98q2-8 2-16V64a8 8 0 0 1 16 0v18q0 22-8 38',
  'M38 102q4-10 4-20V64a18 18 0 0 1 36 0v18q0 20-6 34',
  'M29 92q3-6 3-14V64a28 28 0 0 1 56 0v16q0 16-4 26',
  'M22 78V64a38 38 0 0 1 76 0v16q0 8-2 14',
  'M16 46a48 48 0 0 1 88 0',
];

/** A fingerprint that is drawn line by line. */
@Component({
  selector: 'locks-fingerprint-progress',
  template: `
    <svg aria-hidden="true" viewBox="0 0 120 130" width="168" height="182">
      @for (ridge of ridges; track ridge) {
        <path pathLength="1" [attr.d]="ridge" />
        <path
          class="read"
          pathLength="1"
          [attr.d]="ridge"
          [style.stroke-dashoffset]="dashOffset($index)"
        />
      }
    </svg>
  `,
  styles: `
    :host {
      display: block;
    }
    path {
      fill: none;
      stroke: var(--surface-pressed);
      stroke-width: 5;
      stroke-linecap: round;
    }
    .read {
      stroke: var(--text);
      stroke-dasharray: 1 2;
      transition: stroke-dashoffset var(--time-ring);
    }
    @media (prefers-reduced-motion: reduce) {
      .read {
        transition: none;
      }
    }
  `,
})
export class FingerprintProgress {
  /** From 0 to 1. */
  readonly progress = input.required<number>();
  protected readonly ridges = ridges;

  /** Slightly more than 1, to hide the round line cap. */
  protected dashOffset = (index: number) =>
    1.1 * (1 - Math.min(1, Math.max(0, this.progress() * ridges.length - index)));
}
