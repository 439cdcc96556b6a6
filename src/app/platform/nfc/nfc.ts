export interface NfcTag {
  ndefMessage?: { payload?: number[] }[] | null;
}

export interface TagEvent {
  tag: NfcTag;
  /** The tag opened the application. It cannot be written, and is reported again while it is held there. */
  launched?: boolean;
}

/** "NFC_DISABLED": supported, but switched off. */
export type NfcStatus = 'NFC_OK' | 'NFC_DISABLED' | 'NO_NFC';

/** Reads and writes NFC tags. */
export abstract class Nfc {
  abstract onTag(handler: (event: TagEvent) => void): void;
  /** Starts reading tags, or restarts it. Rejects if NFC is not available. */
  abstract read(): Promise<void>;
  abstract status(): Promise<NfcStatus>;
  /** Opens the phone's NFC settings. */
  abstract showSettings(): Promise<void>;
  /** Replaces the content of the last scanned tag by one record. */
  abstract write(mediaType: string, text: string): Promise<void>;
}
