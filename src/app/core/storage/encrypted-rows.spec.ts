/*
 * Stores rows for one user, signs out and looks at the table both directly and through `readJson`.
 * The second write for the same id has to win, and another id must find nothing.
 */
import { TestBed } from '@angular/core/testing';
import { LocalService } from './local.service';
import { EncryptedRows } from './encrypted-rows';
import { SqlService } from './sql.service';

describe('EncryptedRows', () => {
  const rowOf = (id: string) => ({ table: 'T', columns: 'id TEXT, text TEXT', column: 'text', id });

  it("keeps a user's rows after sign-out, unreadable for others", async () => {
    const rows = TestBed.inject(EncryptedRows);
    await rows.replaceJson(rowOf('anna'), ['old']);
    await rows.replaceJson(rowOf('anna'), ['lamp']);
    await TestBed.inject(LocalService).logout();

    const stored = JSON.stringify(await TestBed.inject(SqlService).getATuple('T'));
    // At least one row must be left, or the next check would pass on an empty table.
    expect(stored).toMatch(/^\[\{.*\}\]$/);
    expect(stored).not.toMatch(/anna|lamp/);
    expect(await rows.readJson(rowOf('ben'))).toBeUndefined();
    expect(await rows.readJson(rowOf('anna'))).toEqual(['lamp']);
  });
});
