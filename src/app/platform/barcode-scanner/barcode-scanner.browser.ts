/*
 * Lets codes from the simulator answer scans, whichever of the two comes first. A code either
 * resolves the open scan or is kept for the next one, so a resolver and a kept code are not held
 * at the same time.
 */
import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { BarcodeScanner } from './barcode-scanner';

@Service()
export class BrowserBarcodeScanner implements BarcodeScanner {
  private readonly simulator = inject(SimulatorLink);
  private resolveScan: ((code: string) => void) | undefined;
  /** A code that was presented before the scanner opened. */
  private pendingCode: string | undefined;

  constructor() {
    this.simulator.on<string>('scan', (code) => {
      if (this.resolveScan) this.resolveScan(code);
      else this.pendingCode = code;
      // Cleared after each code, so that the next one is kept instead of going to a finished scan.
      this.resolveScan = undefined;
    });
  }

  scan(prompt: string) {
    this.simulator.report('scan', { prompt });
    const { pendingCode } = this;
    this.pendingCode = undefined;
    // Compared with undefined, so an empty code counts too. If "123" came early, this scan returns
    // it at once and the following scan waits.
    if (pendingCode !== undefined) return Promise.resolve(pendingCode);
    // End a previous scan that is still open.
    this.resolveScan?.('');
    return new Promise<string>((resolve) => (this.resolveScan = resolve));
  }
}
