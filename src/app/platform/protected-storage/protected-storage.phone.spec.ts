/*
 * Checks that `read` rejects when a text vanishes from the plugin's storage although its key was
 * recorded, and that a text removed through the class reads as null.
 */
import { TestBed } from '@angular/core/testing';
import { PhoneProtectedStorage } from './protected-storage.phone';

describe('PhoneProtectedStorage', () => {
  it('rejects if a stored text reads as missing, as on an iPhone that is locked', async () => {
    localStorage.clear();
    // The plugin uses `localStorage` here.
    const name = 'capacitor-storage_key';
    localStorage.setItem(name, 'of an older version');
    const storage = TestBed.inject(PhoneProtectedStorage);
    // This reading also records the key, which is why the next one rejects instead of returning
    // null.
    expect(await storage.read('key')).toBe('of an older version');
    localStorage.removeItem(name);
    await expect(storage.read('key')).rejects.toThrow();

    await storage.write('key', 'new');
    expect(await storage.read('key')).toBe('new');
    localStorage.removeItem(name);
    await expect(storage.read('key')).rejects.toThrow();

    await storage.remove('key');
    expect(await storage.read('key')).toBeNull();
  });
});
