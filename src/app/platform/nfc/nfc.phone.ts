import { Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Nfc, NfcTag } from './nfc';

const plugin = async () => (await import('@capgo/capacitor-nfc')).CapacitorNfc;

@Service()
export class PhoneNfc implements Nfc {
  onTag(handler: (event: { tag: NfcTag }) => void) {
    void plugin().then((nfc) => nfc.addListener('nfcEvent', handler));
  }

  async read() {
    // An iPhone would ask the user to hold a tag to it now.
    if (Capacitor.getPlatform() === 'android') await (await plugin()).startScanning();
  }
}
