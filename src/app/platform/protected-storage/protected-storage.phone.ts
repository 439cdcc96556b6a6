import { Service } from '@angular/core';
import { SecureStorage } from '@aparajita/capacitor-secure-storage';
import { ProtectedStorage } from './protected-storage';

/** Uses the Keychain on iOS and the Keystore on Android. */
@Service()
export class PhoneProtectedStorage implements ProtectedStorage {
  read(key: string) {
    return SecureStorage.getItem(key);
  }

  write(key: string, text: string) {
    return SecureStorage.setItem(key, text);
  }

  remove(key: string) {
    return SecureStorage.removeItem(key);
  }
}
