import { inject, Service } from '@angular/core';
import { Surroundings } from '../simulator-link';
import { BarcodeScanner } from './barcode-scanner';

@Service()
export class BrowserBarcodeScanner implements BarcodeScanner {
  private readonly surroundings = inject(Surroundings);
  private read: ((code: string) => void) | undefined;
  /** A code may lie before the camera before it is opened. */
  private held: string | undefined;

  constructor() {
    this.surroundings.on<string>('scan', (code) => {
      if (this.read) this.read(code);
      else this.held = code;
      this.read = undefined;
    });
  }

  scan(prompt: string) {
    this.surroundings.did('scan', { prompt });
    const { held } = this;
    this.held = undefined;
    if (held !== undefined) return Promise.resolve(held);
    // The scanner before it was left.
    this.read?.('');
    return new Promise<string>((resolve) => (this.read = resolve));
  }
}
