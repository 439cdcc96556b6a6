import { Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Nfc, NfcStatus, NfcTag } from './nfc';

const plugin = async () => (await import('@capgo/capacitor-nfc')).CapacitorNfc;
const bytes = (text: string) => [...new TextEncoder().encode(text)];
/** The type of a record says that its own type is that of a medium. */
const mediaRecord = 2;

@Service()
export class PhoneNfc implements Nfc {
  onTag(handler: (event: { tag: NfcTag }) => void) {
    void plugin().then((nfc) => nfc.addListener('nfcEvent', handler));
  }

  async read() {
    // An iPhone would ask the user to hold a tag to it now.
    if (Capacitor.getPlatform() === 'android') await (await plugin()).startScanning();
  }

  async status(): Promise<NfcStatus> {
    const { status } = await (await plugin()).getStatus();
    // Sending to other phones is no concern of tags.
    return status === 'NDEF_PUSH_DISABLED' ? 'NFC_OK' : status;
  }

  showSettings = async () => (await plugin()).showSettings();

  async write(mediaType: string, text: string) {
    const record = { tnf: mediaRecord, type: bytes(mediaType), id: [], payload: bytes(text) };
    await (await plugin()).write({ records: [record] });
  }
}
