import { inject, Service } from '@angular/core';
import { AcStep, Codeset } from '../../core/model/infrared';
import { AcCode, AcCodeRow, DATABASE, JsonTable, SqlService } from '../../core/storage/sql.service';
import { Wanted } from './ac-steps';

/** The states that the codesets of air conditioners have codes for, in the phone's database. */
@Service()
export class AcTable {
  private readonly sql = inject(SqlService);

  /** Takes over a codeset's states once for each version of it, and counts them in `progress[0]`. */
  async fill(appliance: string, id: string, codeset: Codeset, progress: number[]): Promise<void> {
    const rows = (codeset.keys ?? []) as unknown as AcStep[];
    const keys = rows.map((row) => ({ ...row, temp_set: String(row.temp_set) }) as AcCode);
    await this.sql.openDb(DATABASE);
    await this.sql.moveRemoteToDb();
    const version: JsonTable = {
      table: 'AC_REMOTE_VERSION',
      columns: 'version TEXT, id TEXT',
      column: 'version',
      id,
    };
    const { version: current = 0 } = codeset;
    const isOther = (await this.sql.readJson<number>(version)) !== current;
    await this.sql.insertDataInTable(appliance, [{ keys }], id, progress, isOther);
    // Only now: a copy that breaks off is made again.
    if (isOther) await this.sql.replaceJson(version, current);
  }

  async modes(id: string): Promise<string[]> {
    const modes = "WHERE codeset = ? AND func LIKE 'MODE%'";
    const rows = await this.sql.getModes('AC_REMOTE', modes, [id]);
    return rows.map(({ func }) => func.slice('MODE '.length));
  }

  /** The first rows that hold what is wanted, by the first wish that any row fulfils. */
  async find(id: string, wishes: Wanted[], count = 1): Promise<AcCodeRow[]> {
    for (const wish of wishes) {
      const columns = Object.keys({ codeset: id, ...wish }).map((column) => `${column} = ?`);
      const tail = `WHERE ${columns.join(' AND ')} ORDER BY rowid LIMIT ${count}`;
      const values = [id, ...Object.values(wish)];
      const rows = await this.sql.getATuple<AcCodeRow>('AC_REMOTE', tail, values);
      if (rows.length) return rows;
    }
    return [];
  }
}
