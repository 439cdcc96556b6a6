/*
 * Opens the native scanner with fixed settings and returns the text it read. The plugin signals
 * cancelling as an error, which becomes an empty string here, while other errors reach the caller.
 */
import { Service } from '@angular/core';
import type { CapacitorBarcodeScannerPlugin } from '@capacitor/barcode-scanner';
import { registerPlugin } from '@capacitor/core';
import { BarcodeScanner } from './barcode-scanner';

/** Registered here, as the package's own module contains a large scanner for browsers. */
const scanner = registerPlugin<CapacitorBarcodeScannerPlugin>('CapacitorBarcodeScanner');
/**
 * The settings are plain numbers because the package is imported for its types alone; using its
 * enums would load its module.
 */
const allFormats = 17;
const backCamera = 1;
const anyOrientation = 3;
const cancelledCode = 'OS-PLUG-BARC-0006';

@Service()
export class PhoneBarcodeScanner implements BarcodeScanner {
  async scan(prompt: string) {
    try {
      const { ScanResult } = await scanner.scanBarcode({
        hint: allFormats,
        scanInstructions: prompt,
        scanButton: false,
        cameraDirection: backCamera,
        scanOrientation: anyOrientation,
      });
      return ScanResult;
    } catch (error) {
      // An error with another code, or with none, does not match and is thrown again, so an empty
      // result means that the user cancelled or that the scanner returned no text.
      if ((error as { code?: string }).code === cancelledCode) return '';
      throw error;
    }
  }
}
