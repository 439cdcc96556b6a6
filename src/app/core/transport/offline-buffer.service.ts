import { inject, Service } from '@angular/core';
import { SwitchCommand } from '../model/command';
import { Err, Ok } from '../model/http-error';
import { LocalService } from '../storage/local.service';
import { EncryptedRows } from '../storage/encrypted-rows';
import { JsonCell } from '../storage/sql.service';

const maxActions = 121;

type Post = (body: { actions: SwitchCommand[] }, ok: Ok, err: Err) => void;

/**
 * Switch actions that the cloud has not heard of yet, oldest first. They belong to the user who made
 * them and wait for this user's next upload, also when somebody else signs in meanwhile.
 */
@Service()
export class OfflineBuffer {
  private readonly rows = inject(EncryptedRows);
  private readonly local = inject(LocalService);
  private lastChange: Promise<unknown> = Promise.resolve();
  private lastUpload: Promise<unknown> = Promise.resolve();

  /** Rejects when the action could not be kept. */
  append(action: SwitchCommand, user = this.local.getUser()._id): Promise<void> {
    return this.update(bufferRow(user), (actions) => {
      if (actions.length >= maxActions) throw new Error('Too many actions wait for the cloud');
      return [...actions, action];
    });
  }

  /** Hands all actions to `post` and forgets those that it took; one upload after another. */
  upload(post: Post): Promise<void> {
    const upload = this.lastUpload.then(() => this.send(post));
    this.lastUpload = upload.catch(() => undefined);
    return upload;
  }

  private async send(post: Post): Promise<void> {
    const user = this.local.getUser()._id;
    if (!user) return;
    const row = bufferRow(user);
    await this.lastChange;
    const actions = await this.rows.readJson<SwitchCommand[]>(row);
    if (!actions?.length || this.local.getUser()._id !== user) return;
    await new Promise<unknown>((ok, err) => post({ actions }, ok, err));
    // Others may have come meanwhile.
    await this.update(row, (all) => all.slice(actions.length));
  }

  /** One change after another, so that none is lost between reading and writing. */
  private update(row: JsonCell, change: (actions: SwitchCommand[]) => SwitchCommand[]) {
    const result = this.lastChange.then(async () =>
      this.rows.replaceJson(row, change((await this.rows.readJson<SwitchCommand[]>(row)) ?? [])),
    );
    this.lastChange = result.catch(() => undefined);
    return result;
  }
}

const bufferRow = (user?: string): JsonCell => ({
  table: 'WUBO_BUFFER',
  columns: 'id TEXT, buf_str TEXT',
  column: 'buf_str',
  id: `wubo_buffer_${user}`,
});
