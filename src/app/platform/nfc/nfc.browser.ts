import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { Nfc, NfcStatus, NfcTag } from './nfc';

@Service()
export class BrowserNfc implements Nfc {
  private readonly simulator = inject(SimulatorLink);

  /** A tag comes as the record that is written on it. */
  onTag(handler: (event: { tag: NfcTag }) => void) {
    this.simulator.on<object>('nfc', (record) => {
      const payload = [...new TextEncoder().encode(JSON.stringify(record))];
      handler({ tag: { ndefMessage: [{ payload }] } });
    });
  }

  read = () => Promise.resolve();
  status = () => Promise.resolve(this.simulator.get<NfcStatus>('nfcStatus') ?? 'NFC_OK');
  showSettings = async () => this.simulator.report('nfc-settings');
  write = (mediaType: string, text: string) =>
    this.simulator.request<void>('writeTag', { mediaType, record: JSON.parse(text) as object });
}
