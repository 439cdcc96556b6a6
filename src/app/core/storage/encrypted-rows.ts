import { inject, Service } from '@angular/core';
import { seal, sealedIn, sealingKeyFor, textOf, unseal } from '../../platform/encryption';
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
    const { hidden, key } = await this.sealOf(row);
    const text = await this.sql.readJson<string>({ ...row, id: hidden });
    return text ? (JSON.parse(await unseal(key, sealedIn(text))) as Content) : undefined;
  }

  async replaceJson(row: JsonTable, content: unknown): Promise<void> {
    const { hidden, key } = await this.sealOf(row);
    const sealed = await seal(key, JSON.stringify(content));
    await this.sql.replaceJson({ ...row, id: hidden }, textOf(sealed));
  }

  private async sealOf({ id }: JsonTable) {
    await this.secrets.loaded;
    if (!this.secrets.get('wubo_rowKey'))
      this.secrets.set('wubo_rowKey', textOf(crypto.getRandomValues(new Uint8Array(32))));
    return sealingKeyFor(id, this.secrets.get('wubo_rowKey')!);
  }
}
