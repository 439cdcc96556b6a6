import { Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Nfc, NfcStatus, NfcTag } from './nfc';

/** A promise must answer the module: a plugin answers every name, `then` too, and would never settle. */
const load = () => import('@capgo/capacitor-nfc');
const bytes = (text: string) => [...new TextEncoder().encode(text)];
/** The type of a record says that its own type is that of a medium. */
const mediaRecord = 2;

@Service()
export class PhoneNfc implements Nfc {
  onTag(handler: (event: { tag: NfcTag }) => void) {
    void load().then(({ CapacitorNfc }) => CapacitorNfc.addListener('nfcEvent', handler));
  }

  async read() {
    // An iPhone would ask the user to hold a tag to it now.
    if (Capacitor.getPlatform() === 'android') await (await load()).CapacitorNfc.startScanning();
  }

  async status(): Promise<NfcStatus> {
    const { status } = await (await load()).CapacitorNfc.getStatus();
    // Sending to other phones is no concern of tags.
    return status === 'NDEF_PUSH_DISABLED' ? 'NFC_OK' : status;
  }

  showSettings = async () => (await load()).CapacitorNfc.showSettings();

  async write(mediaType: string, text: string) {
    const record = { tnf: mediaRecord, type: bytes(mediaType), id: [], payload: bytes(text) };
    await (await load()).CapacitorNfc.write({ records: [record] });
  }
}
