/*
 * Checks which codeset the loader returns when version 2 is cached: an equal version yields the
 * cached codes without a request, a newer one yields the remote's own codes and requests the full
 * codeset by its id.
 */
import { TestBed } from '@angular/core/testing';
import { Codeset } from '../../core/model/infrared';
import { DataService } from '../../core/rest/data.service';
import { CacheStoreService } from '../../core/storage/cache-store.service';
import { CustomRemoteLoader } from './custom-remote-loader';

const codeset = (version: number, power: string): Codeset => ({
  _id: 'c',
  version,
  keys: [{ POWER: power }],
});

// After the title come the version that the remote carries, the expected code and the ids expected
// to be requested.
it.each([
  ['the cached codes, which are complete', 2, 'cached', []],
  ['corrected codes, and replaces the cached ones', 3, 'from the remote', ['c']],
])('sends %s', async (_what, version, power, replaced) => {
  const requested: unknown[] = [];
  const getFullCodeSets = (id: string) => requested.push(id);
  // Answers the same for any cache key, so the key that the loader builds is not checked.
  const getPlainData = async () => codeset(2, 'cached');
  TestBed.configureTestingModule({
    providers: [
      { provide: DataService, useValue: { background: { getFullCodeSets } } },
      { provide: CacheStoreService, useValue: { getPlainData } },
    ],
  });
  // `LocalService` is not replaced: the second case relies on the real one not reporting
  // 'offline', or nothing would be requested.
  const loader = TestBed.inject(CustomRemoteLoader);
  const full = await loader.loadFullCodeset(codeset(version, 'from the remote'));
  expect(full.keys).toEqual([{ POWER: power }]);
  expect(requested).toEqual(replaced);
});
