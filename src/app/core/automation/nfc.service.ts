import { inject, Service } from '@angular/core';
import { Nfc, NfcStatus } from '../../platform/nfc/nfc';
import { AppIdentity } from '../brand/app-identity';

/** What a tag shall stand for. */
export type TagContent =
  | { text: 'scene'; sceneId: string }
  | { text: 'switch'; switch_id: string; room_id: string | null; switch_status: 0 | 1 };

/** What the reader and the writer of this application's NFC tags must agree on. */
@Service()
export class NfcService {
  readonly SCENE = 'scene';
  readonly SWITCH = 'switch';
  private readonly nfc = inject(Nfc);
  /** While a screen waits to write a tag, none is read. */
  private writing = false;
  private change?: ReturnType<typeof setTimeout>;

  getWriteFlag = () => this.writing;

  /** Whatever was to follow later no longer does. */
  setWriteFlag(writing: boolean, inMs = 0) {
    clearTimeout(this.change);
    if (inMs) this.change = setTimeout(() => (this.writing = writing), inMs);
    else this.writing = writing;
  }

  /** Stands in every tag that this application wrote. */
  getAppScheme = () => AppIdentity.prod.name.android.split(' ')[0]!.toLowerCase();

  nfccheck(enabled: () => void, disabled: (reason: NfcStatus) => void) {
    const failed = (error: unknown) => {
      console.info('Nobody knows whether tags can be read', error);
      return 'NO_NFC' as const;
    };
    void this.nfc
      .status()
      .catch(failed)
      .then((status) => (status === 'NFC_OK' ? enabled() : disabled(status)));
  }

  showSettings = () => this.nfc.showSettings();

  /** Reading may have become possible since it was tried last. */
  fixListeners() {
    this.nfc.read().catch((error: unknown) => console.info('No tags are read', error));
  }

  /** Resolves when the tag that is held to the phone has taken it. */
  writeNFC({ text: _kind, ...content }: TagContent): Promise<void> {
    const app = this.getAppScheme();
    return this.nfc.write(`application/${app}`, JSON.stringify({ ...content, app }));
  }
}
