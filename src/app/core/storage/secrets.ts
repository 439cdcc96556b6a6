import { inject, Service } from '@angular/core';
import { ProtectedStorage } from '../../platform/protected-storage/protected-storage';
import { UserLoginObject } from '../model/user';
import { taskQueue } from '../task-queue';

/** Data of devices that still has to be sent to the cloud, by device id. */
export type OutboxKey = 'wubo_untoldSecrets' | 'wubo_untoldAccess' | 'wubo_untoldPassage';

interface SecretValues extends Record<OutboxKey, Record<string, unknown>> {
  wubo_UserLoginObject: UserLoginObject | '';
  wubo_temp: string;
  wubo_deviceMap: Record<string, string>;
  wubo_cacheKey: JsonWebKey;
  wubo_rowKey: string;
  /** Wi-Fi passwords by SSID. */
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

/** Values of the protected storage, cached in memory for synchronous reads. */
@Service()
export class Secrets {
  private readonly storage = inject(ProtectedStorage);
  private readonly values = new Map<SecretName, unknown>();
  private readonly unsaved = new Set<SecretName>();
  private readonly runSave = taskQueue();
  private lastSave = Promise.resolve();

  /** Resolves when all values have been loaded. */
  readonly whenLoaded = Promise.all(allSecrets.map((name) => this.load(name)));

  /** Resolves when all changes have been stored. */
  get whenSaved() {
    return this.lastSave;
  }

  get<N extends SecretName>(name: N) {
    return (this.values.get(name) as SecretValues[N] | undefined) ?? null;
  }

  set<N extends SecretName>(name: N, value: SecretValues[N]) {
    this.values.set(name, value);
    this.save(name);
  }

  /** Deletes all values that belong to the user. */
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
      console.error(`Reading ${name} failed`, error);
    }
  }

  /** Queues a write. Further changes of the same value before its turn are written together. */
  private save(name: SecretName) {
    if (this.unsaved.has(name)) return;
    this.unsaved.add(name);
    this.lastSave = this.runSave(async () => {
      this.unsaved.delete(name);
      try {
        if (this.values.has(name))
          await this.storage.write(name, JSON.stringify(this.values.get(name)));
        else await this.storage.remove(name);
      } catch (error) {
        console.error(`Storing ${name} failed`, error);
      }
    });
  }
}
