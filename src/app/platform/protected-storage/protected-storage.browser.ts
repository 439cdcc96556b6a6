import { inject, Service } from '@angular/core';
import { KEY_VALUE_FILES } from '../key-value-file';
import { createEncryptionKey, encryptText, decryptText } from '../encryption';
import { ProtectedStorage } from './protected-storage';

/** Sealed under a key that the browser uses but never gives away. */
@Service()
export class BrowserProtectedStorage implements ProtectedStorage {
  private readonly file = inject(KEY_VALUE_FILES)('wubo_protected');
  private readonly sealingKey = this.findSealingKey();

  async read(key: string) {
    const [sealed] = await this.file.read(`text ${key}`);
    return sealed ? decryptText(await this.sealingKey, sealed as Uint8Array<ArrayBuffer>) : null;
  }

  async write(key: string, text: string) {
    await this.file.write({
      put: [[`text ${key}`, await encryptText(await this.sealingKey, text)]],
    });
  }

  remove(key: string) {
    return this.file.write({ drop: [`text ${key}`] });
  }

  private async findSealingKey() {
    const [known] = await this.file.read('key');
    if (known) return known as CryptoKey;
    const fresh = await createEncryptionKey(false);
    await this.file.write({ put: [['key', fresh]] });
    return fresh;
  }
}
