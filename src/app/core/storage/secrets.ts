import { inject, Service } from '@angular/core';
import { KEY_VALUE_FILES } from '../../platform/key-value-file';
import { ProtectedStorage } from '../../platform/protected-storage/protected-storage';
import { UserLoginObject } from '../model/user';
import { delay } from '../delay';
import { taskQueue } from '../task-queue';

/** Data of devices that still has to be sent to the cloud, by device id. */
export const outboxKeys = [
  'wubo_untoldSecrets',
  'wubo_untoldAccess',
  'wubo_untoldPassage',
] as const;
export type OutboxKey = (typeof outboxKeys)[number];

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
  ...outboxKeys,
];
const allSecrets: SecretName[] = [...userSecrets, 'wubo_rowKey'];

/** Failures of the phone's storage mostly last only a moment. */
const startAttempts = 4;
const attemptIntervalMs = 300;

/** Values of the protected storage, cached in memory for synchronous reads. */
@Service()
export class Secrets {
  private readonly openFile = inject(KEY_VALUE_FILES);
  private readonly storage = inject(ProtectedStorage);
  private readonly values = new Map<SecretName, unknown>();
  /** Not read yet, or not readable for now: nothing is stored or deleted under these names. */
  private readonly unread = new Set<SecretName>(allSecrets);
  private readonly unsaved = new Set<SecretName>();
  private readonly runSave = taskQueue();
  private lastSave = Promise.resolve();
  private loading: Promise<void> | undefined;

  /** Resolves when all values have been loaded, or still cannot be read after some attempts. */
  readonly whenLoaded = this.loadAtStart();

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
      this.unread.delete(name);
      this.values.delete(name);
      this.save(name);
    }
  }

  isUnread = (name: SecretName) => this.unread.has(name);

  /**
   * Reads what could not be read before. If that includes the session's key, there is no session for now, and only
   * `retryStart` of `LocalService` reads again.
   */
  async readAgain(): Promise<void> {
    await this.whenLoaded;
    if (!this.isUnread('wubo_cacheKey')) await this.load();
  }

  /** Reads everything that is unread, also the session's key. */
  load(): Promise<void> {
    this.loading ??= this.loadUnread().finally(() => (this.loading = undefined));
    return this.loading;
  }

  /** From now on, values that cannot be read are replaced by new ones. */
  giveUpUnread() {
    this.unread.clear();
  }

  private async loadAtStart() {
    await this.load();
    for (let attempt = 1; attempt < startAttempts && this.unread.size; attempt++) {
      await delay(attemptIntervalMs);
      await this.load();
    }
  }

  private async loadUnread() {
    const found = await Promise.all(
      [...this.unread].map(async (name) => [name, await this.read(name)] as const),
    );
    // Without its key the cache could not have entries: an iPhone reports a failure as missing values.
    const isKeyMissing = found.some(([name, value]) => name === 'wubo_cacheKey' && value === null);
    const haveFailed = isKeyMissing && (await this.checkForCacheEntries());
    for (const [name, stored] of found) {
      const isRead = stored !== undefined && !(haveFailed && stored === null);
      // `delete` returns false if the user has signed out meanwhile.
      if (isRead && this.unread.delete(name)) this.merge(name, stored);
    }
  }

  /** Null if there is none, undefined if it cannot be read. */
  private async read(name: SecretName): Promise<unknown> {
    try {
      return JSON.parse((await this.storage.read(name)) ?? 'null');
    } catch (error) {
      console.error(`Reading ${name} failed`, error);
      return undefined;
    }
  }

  private checkForCacheEntries = () =>
    this.openFile('wubo_cache')
      .read({ from: '', below: '\uffff' })
      .then(
        ({ length }) => length > 0,
        () => false,
      );

  /** Adds a stored value to what was set before it could be read. */
  private merge(name: SecretName, stored: unknown) {
    if (!this.values.has(name)) {
      if (stored !== null) this.values.set(name, stored);
      return;
    }
    const current = this.values.get(name);
    if (stored instanceof Object && current instanceof Object)
      this.values.set(name, { ...stored, ...current });
    this.save(name);
  }

  /** Queues a write. Further changes of the same value before its turn are written together. */
  private save(name: SecretName) {
    if (this.unread.has(name) || this.unsaved.has(name)) return;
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
