import { Component, computed, input } from '@angular/core';
import { encode } from 'uqr';

/** A text as a QR code, for another device to scan from the screen. */
@Component({
  selector: 'ui-qr-code',
  template: `
    @let size = code().size;
    <svg role="img" [attr.aria-label]="ariaLabel()" [attr.viewBox]="'0 0 ' + size + ' ' + size">
      <path [attr.d]="path()" />
    </svg>
  `,
  styles: `
    svg {
      display: block;
      width: 100%;
      /* Fits between the header and the button in landscape, too. */
      max-width: clamp(160px, 100vh - 172px, 360px);
      margin: 0 auto;
      border-radius: var(--radius-tile);
      background: #fff;
      fill: #000;
      shape-rendering: crispEdges;
    }
  `,
})
export class QrCode {
  readonly text = input.required<string>();
  readonly ariaLabel = input('');

  /** Readers need a border of four light modules. */
  protected readonly code = computed(() => encode(this.text(), { ecc: 'M', border: 4 }));
  protected readonly path = computed(() =>
    this.code()
      .data.flatMap((row, y) => row.map((isDark, x) => (isDark ? `M${x} ${y}h1v1h-1z` : '')))
      .join(''),
  );
}
