export interface NfcTag {
  ndefMessage?: { payload?: number[] }[] | null;
}

/** Whether the phone can read tags now: "NFC_DISABLED" when that is only switched off. */
export type NfcStatus = 'NFC_OK' | 'NFC_DISABLED' | 'NO_NFC';

/** Reads and writes the NFC tags that are held to the phone. */
export abstract class Nfc {
  abstract onTag(handler: (event: { tag: NfcTag }) => void): void;
  /** Begins to read, also where it was not possible before; rejects while the phone cannot. */
  abstract read(): Promise<void>;
  abstract status(): Promise<NfcStatus>;
  /** Opens the phone's own settings of it. */
  abstract showSettings(): Promise<void>;
  /** Puts one record in place of all that is on the tag that was held to the phone last. */
  abstract write(mediaType: string, text: string): Promise<void>;
}
