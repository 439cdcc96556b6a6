import { Component, computed, input } from '@angular/core';
import { encodeQrCode } from '../core/utils/encode-qr-code';

/** Readers want so many light modules around a code. */
const margin = 4;

/** A text as a QR code, for another device to read from the screen. */
@Component({
  selector: 'ui-qr-code',
  template: `
    @let code = drawing();
    <svg role="img" [attr.aria-label]="ariaLabel()" [attr.viewBox]="code.box">
      <path [attr.d]="code.path" />
    </svg>
  `,
  styles: `
    svg {
      display: block;
      width: 100%;
      /* Whole between the header and the button also when the phone lies on its side. */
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

  protected readonly drawing = computed(() => {
    const rows = encodeQrCode(this.text());
    const size = rows.length + 2 * margin;
    const path = rows
      .flatMap((row, y) => row.map((isDark, x) => (isDark ? `M${x} ${y}h1v1h-1z` : '')))
      .join('');
    return { path, box: `${-margin} ${-margin} ${size} ${size}` };
  });
}
