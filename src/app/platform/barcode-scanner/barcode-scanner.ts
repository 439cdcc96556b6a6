/** Reads bar codes and QR codes with the phone's camera. */
export abstract class BarcodeScanner {
  /** Answers the text of a code, or an empty one when the user left without any. */
  abstract scan(prompt: string): Promise<string>;
}
