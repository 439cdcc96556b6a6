import { inject, Service } from '@angular/core';
import { SecureStorage } from '@aparajita/capacitor-secure-storage';
import { KEY_VALUE_FILES } from '../key-value-file';
import { ProtectedStorage } from './protected-storage';

/** Uses the Keychain on iOS and the Keystore on Android. */
@Service()
export class PhoneProtectedStorage implements ProtectedStorage {
  /** The keys that exist: iPhones report a failed reading as a missing text. */
  private readonly keys = inject(KEY_VALUE_FILES)('wubo_protected_keys');

  async read(key: string) {
    const [text, isStored] = await Promise.all([SecureStorage.getItem(key), this.checkForKey(key)]);
    if (text === null && isStored) throw new Error('The stored text is missing');
    // Stored by an older version.
    if (text !== null && !isStored) await this.setStored(key, true);
    return text;
  }

  async write(key: string, text: string) {
    await SecureStorage.setItem(key, text);
    await this.setStored(key, true);
  }

  async remove(key: string) {
    await this.setStored(key, false);
    await SecureStorage.removeItem(key);
  }

  private checkForKey = (key: string) =>
    this.keys.read(key).then(
      ({ length }) => length > 0,
      () => false,
    );

  private setStored = (key: string, isStored: boolean) =>
    this.keys
      .write(isStored ? { put: [[key, true]] } : { drop: [key] })
      .catch((error: unknown) => console.error(`The key ${key} could not be stored`, error));
}
