export interface NfcTag {
  ndefMessage?: { payload?: number[] }[] | null;
}

/** Reads NFC tags held to the phone. */
export abstract class Nfc {
  abstract onTag(handler: (event: { tag: NfcTag }) => void): void;
  /** Begins to read, also where it was not possible before; rejects while the phone cannot. */
  abstract read(): Promise<void>;
}
