import { Service } from '@angular/core';
import { Capacitor, PluginListenerHandle, registerPlugin } from '@capacitor/core';
import { Nfc, NfcStatus, TagEvent } from './nfc';

/**
 * Resolves to the module, not to the plugin: plugins answer any method name, so a promise would
 * call their `then`.
 */
const loadPlugin = () => import('@capgo/capacitor-nfc');
/** See LaunchTagPlugin.java. */
const launchTag = registerPlugin<{
  addListener(
    event: 'tag',
    handler: (tag: { text: string }) => void,
  ): Promise<PluginListenerHandle>;
}>('LaunchTag');
const toBytes = (text: string) => [...new TextEncoder().encode(text)];
/** Type name format of a record whose type is a media type. */
const mediaTypeTnf = 2;

@Service()
export class PhoneNfc implements Nfc {
  onTag(handler: (event: TagEvent) => void) {
    if (Capacitor.getPlatform() === 'android')
      void launchTag.addListener('tag', ({ text }) =>
        handler({ tag: { ndefMessage: [{ payload: toBytes(text) }] }, launched: true }),
      );
    void loadPlugin().then(({ CapacitorNfc }) => CapacitorNfc.addListener('nfcEvent', handler));
  }

  async read() {
    // iOS would open its scan dialog.
    if (Capacitor.getPlatform() === 'android')
      await (await loadPlugin()).CapacitorNfc.startScanning();
  }

  async status(): Promise<NfcStatus> {
    const { status } = await (await loadPlugin()).CapacitorNfc.getStatus();
    // Only concerns sending data to other phones.
    return status === 'NDEF_PUSH_DISABLED' ? 'NFC_OK' : status;
  }

  showSettings = async () => (await loadPlugin()).CapacitorNfc.showSettings();

  async write(mediaType: string, text: string) {
    const record = { tnf: mediaTypeTnf, type: toBytes(mediaType), id: [], payload: toBytes(text) };
    await (await loadPlugin()).CapacitorNfc.write({ records: [record] });
  }
}
