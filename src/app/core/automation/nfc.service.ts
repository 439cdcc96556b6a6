import { inject, Service } from '@angular/core';
import { Nfc, NfcStatus } from '../../platform/nfc/nfc';
import { AppIdentity } from '../brand/app-identity';

/** The scene or the switch command that a tag starts. */
export type TagContent =
  | { text: 'scene'; sceneId: string }
  | { text: 'switch'; switch_id: string; room_id: string | null; switch_status: 0 | 1 };

/** Reads and writes this application's NFC tags. */
@Service()
export class NfcService {
  readonly SCENE = 'scene';
  readonly SWITCH = 'switch';
  private readonly nfc = inject(Nfc);
  /** While a screen is waiting to write a tag, tags are not read. */
  private writing = false;
  private flagTimer?: ReturnType<typeof setTimeout>;

  getWriteFlag = () => this.writing;

  /** Cancels an earlier delayed change. */
  setWriteFlag(writing: boolean, inMs = 0) {
    clearTimeout(this.flagTimer);
    if (inMs) this.flagTimer = setTimeout(() => (this.writing = writing), inMs);
    else this.writing = writing;
  }

  /** Identifies the tags of this application. */
  getAppScheme = () => AppIdentity.prod.name.android.split(' ')[0]!.toLowerCase();

  nfccheck(enabled: () => void, disabled: (reason: NfcStatus) => void) {
    const failed = (error: unknown) => {
      console.info('The NFC status is not available', error);
      return 'NO_NFC' as const;
    };
    void this.nfc
      .status()
      .catch(failed)
      .then((status) => (status === 'NFC_OK' ? enabled() : disabled(status)));
  }

  showSettings = () => this.nfc.showSettings();

  /** Starts reading again, for example after NFC was switched on. */
  fixListeners() {
    this.nfc.read().catch((error: unknown) => console.info('NFC tags cannot be read', error));
  }

  /** Resolves when a tag has been written. */
  writeNFC({ text: _kind, ...content }: TagContent): Promise<void> {
    const app = this.getAppScheme();
    return this.nfc.write(`application/${app}`, JSON.stringify({ ...content, app }));
  }
}
