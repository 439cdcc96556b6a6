import { inject, Service } from '@angular/core';
import { Surroundings } from '../simulator-link';
import { Nfc, NfcStatus, NfcTag } from './nfc';

@Service()
export class BrowserNfc implements Nfc {
  private readonly surroundings = inject(Surroundings);

  /** A tag comes as the record that is written on it. */
  onTag(handler: (event: { tag: NfcTag }) => void) {
    this.surroundings.on<object>('nfc', (record) => {
      const payload = [...new TextEncoder().encode(JSON.stringify(record))];
      handler({ tag: { ndefMessage: [{ payload }] } });
    });
  }

  read = () => Promise.resolve();
  status = () => Promise.resolve(this.surroundings.get<NfcStatus>('nfcStatus') ?? 'NFC_OK');
  showSettings = async () => this.surroundings.did('nfc-settings');
  write = (mediaType: string, text: string) =>
    this.surroundings.ask<void>('writeTag', { mediaType, record: JSON.parse(text) as object });
}
