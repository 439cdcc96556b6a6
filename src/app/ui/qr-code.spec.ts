/*
 * Tests the QR code by reading it: the rendered SVG is painted into pixels, and jsQR must get the
 * original text back. The samples cover short, long and non-ASCII text.
 */
import { TestBed } from '@angular/core/testing';
import jsQR from 'jsqr';
import { QrCode } from './qr-code';

/** Renders the component's SVG into an RGBA image. */
function paint(svg: Element, scale = 4) {
  // The third number of the viewBox is its width in modules, border included: 29 modules at scale
  // 4 give 116 pixels.
  const side = Number(svg.getAttribute('viewBox')!.split(' ')[2]) * scale;
  const pixels = new Uint8ClampedArray(4 * side * side).fill(255);
  for (const [, x, y] of svg
    .querySelector('path')!
    .getAttribute('d')!
    .matchAll(/M(\d+) (\d+)/g))
    for (let row = 0; row < scale; row++) {
      // Four bytes per pixel: at side 116, module (1, 2) starts at 4 * (8 * 116 + 4) = 3728.
      const start = 4 * ((Number(y) * scale + row) * side + Number(x) * scale);
      pixels.fill(0, start, start + 4 * scale);
    }
  return { pixels, side };
}

it.each([
  ['a short text', 'Lake House'],
  ['the data for a camera', '{"s":"Zoë’s Wi-Fi","p":"open-sesame!","t":"AY0123456789abcdef"}'],
  ['a long text', 'Lake House, open-sesame! '.repeat(8)],
])('shows %s to a QR reader', (_name, text) => {
  const fixture = TestBed.createComponent(QrCode);
  fixture.componentRef.setInput('text', text);
  fixture.detectChanges();
  const { pixels, side } = paint((fixture.nativeElement as Element).querySelector('svg')!);
  expect(jsQR(pixels, side, side)?.data).toBe(text);
});
