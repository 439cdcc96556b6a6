/*
 * Imitates NFC tags with JSON records: those from the simulator reach the handler in the shape of
 * a scanned tag, and written ones go to the simulator as objects.
 */
import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { Nfc, NfcStatus, TagEvent } from './nfc';

@Service()
export class BrowserNfc implements Nfc {
  private readonly simulator = inject(SimulatorLink);

  /** The simulator sends the record that is on the tag. */
  onTag(handler: (event: TagEvent) => void) {
    this.simulator.on<object>('nfc', (record) => {
      // Tags hold bytes, so the record becomes UTF-8 JSON: {} gives [123, 125].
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
