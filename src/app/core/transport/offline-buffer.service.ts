import { inject, Service } from '@angular/core';
import { SwitchCommand } from '../model/command';
import { Err, Ok } from '../model/http-error';
import { LocalService } from '../storage/local.service';
import { EncryptedRows } from '../storage/encrypted-rows';
import { JsonCell } from '../storage/sql.service';
import { taskQueue } from '../task-queue';

const maxActions = 121;

type Post = (body: { actions: SwitchCommand[] }, ok: Ok, err: Err) => void;

/**
 * Switch actions to be uploaded to the cloud, oldest first. They are stored per user and wait for
 * that user's next upload, even if somebody else signs in.
 */
@Service()
export class OfflineBuffer {
  private readonly rows = inject(EncryptedRows);
  private readonly local = inject(LocalService);
  private readonly runOnDatabase = taskQueue();
  private readonly runUpload = taskQueue();

  /** Rejects if the action could not be stored. */
  append(action: SwitchCommand, user = this.local.getUser()._id): Promise<void> {
    return this.update(bufferRow(user), (actions) => {
      if (actions.length >= maxActions) throw new Error('The offline buffer is full');
      return [...actions, action];
    });
  }

  /**
   * Passes all actions to `post` and deletes them once it has succeeded. Uploads run one at a time.
   */
  upload(post: Post): Promise<void> {
    return this.runUpload(() => this.send(post));
  }

  private async send(post: Post): Promise<void> {
    const user = this.local.getUser()._id;
    if (!user) return;
    const row = bufferRow(user);
    const actions = await this.runOnDatabase(() => this.rows.readJson<SwitchCommand[]>(row));
    if (!actions?.length || this.local.getUser()._id !== user) return;
    await new Promise<unknown>((ok, err) => post({ actions }, ok, err));
    // Keep actions that were added during the upload.
    await this.update(row, (all) => all.slice(actions.length));
  }

  /** Runs in sequence, so that no action is lost between reading and writing. */
  private update(row: JsonCell, change: (actions: SwitchCommand[]) => SwitchCommand[]) {
    return this.runOnDatabase(async () => {
      const actions = (await this.rows.readJson<SwitchCommand[]>(row)) ?? [];
      await this.rows.replaceJson(row, change(actions));
    });
  }
}

const bufferRow = (user?: string): JsonCell => ({
  table: 'WUBO_BUFFER',
  columns: 'id TEXT, buf_str TEXT',
  column: 'buf_str',
  id: `wubo_buffer_${user}`,
});
