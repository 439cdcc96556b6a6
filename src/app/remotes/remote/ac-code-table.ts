import { inject, Service } from '@angular/core';
import { CodeFilter, rowsOf } from '../../core/infrared/ac-states';
import { Codeset } from '../../core/model/infrared';
import {
  AcCode,
  StoredAcCode,
  DATABASE,
  JsonCell,
  SqlService,
} from '../../core/storage/sql.service';

/** The codes of air conditioners, each with the state it sets, in the local database. */
@Service()
export class AcCodeTable {
  private readonly sql = inject(SqlService);
  /** Codes could not be stored, probably because the phone's storage is full. */
  private isInMemory = false;

  /** Imports each version of a codeset once. */
  async importCodeset(
    applianceId: string,
    codesetId: string,
    codeset: Codeset,
    onProgress: (rowCount: number) => void,
  ): Promise<void> {
    const keys = rowsOf(codeset).map(
      (row) => ({ ...row, temp_set: String(row.temp_set) }) as AcCode,
    );
    // `SqlService` counts in the first element.
    const progress = new Proxy([0], {
      set(list, index, rowCount: number) {
        onProgress(rowCount);
        return Reflect.set(list, index, rowCount);
      },
    });
    await this.sql.openDb(DATABASE);
    if (!this.isInMemory)
      try {
        await this.sql.moveRemoteToDb();
        return await this.importVersion(applianceId, codesetId, codeset, keys, progress);
      } catch (error) {
        console.info('The codes of air conditioners are only kept in memory', error);
        this.isInMemory = true;
      }
    await this.sql.moveRemoteToDb('TEMP');
    await this.sql.insertDataInTable(applianceId, [{ keys }], codesetId, progress, true);
  }

  private async importVersion(
    applianceId: string,
    codesetId: string,
    { version: codesetVersion = 0 }: Codeset,
    keys: AcCode[],
    progress: number[],
  ) {
    const version: JsonCell = {
      table: 'AC_REMOTE_VERSION',
      columns: 'version TEXT, id TEXT',
      column: 'version',
      id: codesetId,
    };
    const isNewVersion = (await this.sql.readJson<number>(version)) !== codesetVersion;
    await this.sql.insertDataInTable(applianceId, [{ keys }], codesetId, progress, isNewVersion);
    // Stored last, so that an interrupted import is repeated.
    if (isNewVersion) await this.sql.replaceJson(version, codesetVersion);
  }

  async listModes(codesetId: string): Promise<string[]> {
    const clause = "WHERE codeset = ? AND func LIKE 'MODE%'";
    const rows = await this.sql.getModes('AC_REMOTE', clause, [codesetId]);
    return rows.map(({ func }) => func.slice('MODE '.length));
  }

  /** Returns the rows for the first filter that matches any. */
  async find(codesetId: string, filters: CodeFilter[], limit = 1): Promise<StoredAcCode[]> {
    for (const filter of filters) {
      const columns = Object.keys({ codeset: codesetId, ...filter }).map(
        (column) => `${column} = ?`,
      );
      const clause = `WHERE ${columns.join(' AND ')} ORDER BY rowid LIMIT ${limit}`;
      const values = [codesetId, ...Object.values(filter)];
      const rows = await this.sql.getATuple<StoredAcCode>('AC_REMOTE', clause, values);
      if (rows.length) return rows;
    }
    return [];
  }
}
