import { inject, Service } from '@angular/core';
import { CacheStoreService } from './cache-store.service';
import { EncryptedRows } from './encrypted-rows';
import { LocalService } from './local.service';
import { OutboxKey, outboxKeys, Secrets } from './secrets';
import { JsonCell } from './sql.service';

/** The lists of `persistentList` in the cache. */
const listKeys = [
  'joined_devices',
  'pending_credentials',
  'unfinished_enrolments',
  'unregistered_gateways',
  'unregistered_locks',
] as const;
export type PersistentListKey = (typeof listKeys)[number];

interface Copy {
  atMs: number;
  outboxes: Partial<Record<OutboxKey, Record<string, unknown> | null>>;
  lists: Partial<Record<PersistentListKey, unknown[] | undefined>>;
}

/** Others may have reset a device since, and its secret would replace the new one in the cloud. */
const deviceSecretLifetimeMs = 60 * 60_000;

/**
 * Keeps outboxes and persistent lists while their user is signed out: nobody else knows of a passcode that a lock
 * still accepts, or has a lock's new access data.
 */
@Service()
export class UnfinishedWork {
  private readonly cache = inject(CacheStoreService);
  private readonly local = inject(LocalService);
  private readonly rows = inject(EncryptedRows);
  private readonly secrets = inject(Secrets);

  /** Call just before the user's data is deleted: everything is read at once, and stored afterwards. */
  async keep(): Promise<void> {
    const user = this.local.getUser()._id;
    if (!user) return;
    const outboxes = outboxKeys.map((key) => [key, this.secrets.get(key)] as const);
    const lists = listKeys.map(async (key) => [key, await this.readList(key)] as const);
    const copy: Copy = {
      atMs: Date.now(),
      outboxes: Object.fromEntries(outboxes),
      lists: Object.fromEntries(await Promise.all(lists)),
    };
    await this.rows.replaceJson(rowOf(user), copy);
  }

  /** Call when the user has signed in again. */
  async restore(): Promise<void> {
    const user = this.local.getUser()._id;
    if (!user) return;
    const copy = await this.rows.readJson<Copy | null>(rowOf(user));
    if (!copy || this.local.getUser()._id !== user) return;
    const { atMs, outboxes, lists } = copy;
    if (Date.now() - atMs > deviceSecretLifetimeMs) {
      delete outboxes.wubo_untoldSecrets;
      delete lists.joined_devices;
    }
    for (const key of outboxKeys)
      if (outboxes[key]) this.secrets.set(key, { ...outboxes[key], ...this.secrets.get(key) });
    for (const key of listKeys)
      if (lists[key]?.length)
        await this.cache.setPlainData(key, [...lists[key], ...((await this.readList(key)) ?? [])]);
    await this.secrets.whenSaved;
    await this.rows.replaceJson(rowOf(user), null);
  }

  private readList = (key: PersistentListKey) =>
    this.cache.getPlainData<unknown[]>(key).catch(() => undefined);
}

const rowOf = (user: string): JsonCell => ({
  table: 'WUBO_UNFINISHED',
  columns: 'id TEXT, work_str TEXT',
  column: 'work_str',
  id: `wubo_unfinished_${user}`,
});
