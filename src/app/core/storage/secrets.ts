import { inject, Service } from '@angular/core';
import { ProtectedStorage } from '../../platform/protected-storage/protected-storage';
import { UserLoginObject } from '../model/user';

/** What the cloud has yet to hear of devices, by their ids. */
export type OutboxKey = 'wubo_untoldSecrets' | 'wubo_untoldAccess' | 'wubo_untoldPassage';

interface SecretValues extends Record<OutboxKey, Record<string, unknown>> {
  wubo_UserLoginObject: UserLoginObject | '';
  wubo_temp: string;
  wubo_deviceMap: Record<string, string>;
  wubo_cacheKey: JsonWebKey;
  wubo_rowKey: string;
  /** The password of each Wi-Fi, by the network's name. */
  wirelessfidelity: Record<string, string>;
}
type SecretName = keyof SecretValues;

const userSecrets: SecretName[] = [
  'wubo_UserLoginObject',
  'wubo_temp',
  'wubo_deviceMap',
  'wubo_cacheKey',
  'wirelessfidelity',
  'wubo_untoldSecrets',
  'wubo_untoldAccess',
  'wubo_untoldPassage',
];
const allSecrets: SecretName[] = [...userSecrets, 'wubo_rowKey'];

/** What lies in the protected storage, held in memory as well so that it can be read at once. */
@Service()
export class Secrets {
  private readonly storage = inject(ProtectedStorage);
  private readonly values = new Map<SecretName, unknown>();
  private readonly unsaved = new Set<SecretName>();
  private saving: Promise<void> = Promise.resolve();

  /** Resolves when everything can be read. */
  readonly whenLoaded = Promise.all(allSecrets.map((name) => this.load(name)));

  /** Resolves when everything set so far is in the storage. */
  get whenSaved() {
    return this.saving;
  }

  get<N extends SecretName>(name: N) {
    return (this.values.get(name) as SecretValues[N] | undefined) ?? null;
  }

  set<N extends SecretName>(name: N, value: SecretValues[N]) {
    this.values.set(name, value);
    this.save(name);
  }

  /** Forgets all that is the user's. */
  clear() {
    for (const name of userSecrets) {
      this.values.delete(name);
      this.save(name);
    }
  }

  private async load(name: SecretName) {
    try {
      const text = await this.storage.read(name);
      if (text !== null && !this.values.has(name)) this.values.set(name, JSON.parse(text));
    } catch (error) {
      console.error(`${name} cannot be read`, error);
    }
  }

  /** Writes one after the other; a value that changes again before its turn is written once. */
  private save(name: SecretName) {
    if (this.unsaved.has(name)) return;
    this.unsaved.add(name);
    this.saving = this.saving.then(async () => {
      this.unsaved.delete(name);
      try {
        if (this.values.has(name))
          await this.storage.write(name, JSON.stringify(this.values.get(name)));
        else await this.storage.remove(name);
      } catch (error) {
        console.error(`${name} cannot be stored`, error);
      }
    });
  }
}
