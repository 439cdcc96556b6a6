/** Reads barcodes and QR codes with the phone's camera. */
export abstract class BarcodeScanner {
  /** Returns the text of the code; empty if the user cancelled. */
  abstract scan(prompt: string): Promise<string>;
}
