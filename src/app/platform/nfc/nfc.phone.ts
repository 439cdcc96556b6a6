import { Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Nfc, NfcStatus, NfcTag } from './nfc';

/** A promise must answer the module: a plugin answers every name, `then` too, and would never settle. */
const loadPlugin = () => import('@capgo/capacitor-nfc');
const toBytes = (text: string) => [...new TextEncoder().encode(text)];
/** The type of a record says that its own type is that of a medium. */
const mediaTypeTnf = 2;

@Service()
export class PhoneNfc implements Nfc {
  onTag(handler: (event: { tag: NfcTag }) => void) {
    void loadPlugin().then(({ CapacitorNfc }) => CapacitorNfc.addListener('nfcEvent', handler));
  }

  async read() {
    // An iPhone would ask the user to hold a tag to it now.
    if (Capacitor.getPlatform() === 'android')
      await (await loadPlugin()).CapacitorNfc.startScanning();
  }

  async status(): Promise<NfcStatus> {
    const { status } = await (await loadPlugin()).CapacitorNfc.getStatus();
    // Sending to other phones is no concern of tags.
    return status === 'NDEF_PUSH_DISABLED' ? 'NFC_OK' : status;
  }

  showSettings = async () => (await loadPlugin()).CapacitorNfc.showSettings();

  async write(mediaType: string, text: string) {
    const record = { tnf: mediaTypeTnf, type: toBytes(mediaType), id: [], payload: toBytes(text) };
    await (await loadPlugin()).CapacitorNfc.write({ records: [record] });
  }
}
