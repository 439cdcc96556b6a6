import { inject, Service } from '@angular/core';
import {
  encryptText,
  fromBase64,
  deriveKey,
  toBase64,
  decryptText,
} from '../../platform/encryption';
import { Secrets } from './secrets';
import { JsonTable, SqlService } from './sql.service';

/**
 * JSON texts in the database that outlive their user's session. Without his id, which then is no longer
 * on the phone, they can neither be found nor read.
 */
@Service()
export class SealedRows {
  private readonly secrets = inject(Secrets);
  private readonly sql = inject(SqlService);

  async readJson<Content>(row: JsonTable): Promise<Content | undefined> {
    const { hiddenId: hidden, key } = await this.sealOf(row);
    const text = await this.sql.readJson<string>({ ...row, id: hidden });
    return text ? (JSON.parse(await decryptText(key, fromBase64(text))) as Content) : undefined;
  }

  async replaceJson(row: JsonTable, content: unknown): Promise<void> {
    const { hiddenId: hidden, key } = await this.sealOf(row);
    const sealed = await encryptText(key, JSON.stringify(content));
    await this.sql.replaceJson({ ...row, id: hidden }, toBase64(sealed));
  }

  private async sealOf({ id }: JsonTable) {
    await this.secrets.loaded;
    if (!this.secrets.get('wubo_rowKey'))
      this.secrets.set('wubo_rowKey', toBase64(crypto.getRandomValues(new Uint8Array(32))));
    return deriveKey(id, this.secrets.get('wubo_rowKey')!);
  }
}
