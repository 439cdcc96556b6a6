/*
 * Keeps texts encrypted in a key-value file, next to the key that encrypts them. Texts lie under
 * `text ` plus their name and the key under `key`, so no text can overwrite it. Encrypting and
 * decrypting wait for the one key promise that construction starts.
 */
import { inject, Service } from '@angular/core';
import { KEY_VALUE_FILES } from '../key-value-file';
import { createEncryptionKey, encryptText, decryptText } from '../encryption';
import { ProtectedStorage } from './protected-storage';

/** Encrypted with a key that cannot be exported from the browser. */
@Service()
export class BrowserProtectedStorage implements ProtectedStorage {
  private readonly file = inject(KEY_VALUE_FILES)('wubo_protected');
  /**
   * Must stay below `file`, which this initialiser already uses. If it rejects, writing and
   * reading stored texts fail for the life of this instance.
   */
  private readonly encryptionKey = this.loadOrCreateKey();

  async read(key: string) {
    const [encrypted] = await this.file.read(`text ${key}`);
    return encrypted
      ? decryptText(await this.encryptionKey, encrypted as Uint8Array<ArrayBuffer>)
      : null;
  }

  async write(key: string, text: string) {
    await this.file.write({
      put: [[`text ${key}`, await encryptText(await this.encryptionKey, text)]],
    });
  }

  remove(key: string) {
    return this.file.write({ drop: [`text ${key}`] });
  }

  private async loadOrCreateKey() {
    const [stored] = await this.file.read('key');
    if (stored) return stored as CryptoKey;
    const created = await createEncryptionKey(false);
    // Awaited before the key is handed out, so no text is encrypted under a key that could not be
    // stored.
    await this.file.write({ put: [['key', created]] });
    return created;
  }
}
