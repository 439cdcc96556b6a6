import { Service } from '@angular/core';
import type { CapacitorBarcodeScannerPlugin } from '@capacitor/barcode-scanner';
import { registerPlugin } from '@capacitor/core';
import { BarcodeScanner } from './barcode-scanner';

/** Not by way of the package's own module, which brings a scanner for browsers that is larger than this application's start. */
const scanner = registerPlugin<CapacitorBarcodeScannerPlugin>('CapacitorBarcodeScanner');
const [allKinds, backCamera, anyOrientation] = [17, 1, 3] as const;
const cancelledCode = 'OS-PLUG-BARC-0006';

@Service()
export class PhoneBarcodeScanner implements BarcodeScanner {
  async scan(prompt: string) {
    try {
      const { ScanResult } = await scanner.scanBarcode({
        hint: allKinds,
        scanInstructions: prompt,
        scanButton: false,
        cameraDirection: backCamera,
        scanOrientation: anyOrientation,
      });
      return ScanResult;
    } catch (error) {
      if ((error as { code?: string }).code === cancelledCode) return '';
      throw error;
    }
  }
}
