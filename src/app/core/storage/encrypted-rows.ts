/*
 * Stores JSON in the SQL table under an id and a key that are both derived from the user's id and
 * a random secret of the phone. Reading derives the same pair again, so that a different user id
 * leads to no row.
 */
import { inject, Service } from '@angular/core';
import {
  encryptText,
  fromBase64,
  deriveKey,
  toBase64,
  decryptText,
} from '../../platform/encryption';
import { Secrets } from './secrets';
import { JsonCell, SqlService } from './sql.service';

/**
 * Encrypted JSON rows that survive a sign-out. Finding and reading them takes the user's id, which
 * is no longer on the phone then.
 */
@Service()
export class EncryptedRows {
  private readonly secrets = inject(Secrets);
  private readonly sql = inject(SqlService);

  async readJson<Content>(row: JsonCell): Promise<Content | undefined> {
    const { hiddenId, key } = await this.deriveRowKey(row);
    const text = await this.sql.readJson<string>({ ...row, id: hiddenId });
    // No row gives undefined, whereas a row that cannot be decrypted rejects.
    return text ? (JSON.parse(await decryptText(key, fromBase64(text))) as Content) : undefined;
  }

  async replaceJson(row: JsonCell, content: unknown): Promise<void> {
    const { hiddenId, key } = await this.deriveRowKey(row);
    const encrypted = await encryptText(key, JSON.stringify(content));
    await this.sql.replaceJson({ ...row, id: hiddenId }, toBase64(encrypted));
  }

  private async deriveRowKey({ id }: JsonCell) {
    await this.secrets.readAgain();
    // Going on would risk replacing a key that is merely unreadable for now, and no row stored
    // with it could be found again.
    if (this.secrets.isUnread('wubo_rowKey'))
      throw new Error('The key of the rows is not readable');
    if (!this.secrets.get('wubo_rowKey'))
      this.secrets.set('wubo_rowKey', toBase64(crypto.getRandomValues(new Uint8Array(32))));
    return deriveKey(id, this.secrets.get('wubo_rowKey')!);
  }
}
