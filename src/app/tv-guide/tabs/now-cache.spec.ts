/*
 * Checks which cached airings NowCache returns for a section's languages, with a store that
 * already holds one row.
 */
import { TestBed } from '@angular/core/testing';
import { Airing } from '../../core/model/guide';
import { CacheStoreService } from '../../core/storage/cache-store.service';
import { NowCache } from './now-cache';

/**
 * Infinity never passes, so only the third film counts as ended.
 */
const films = [
  { language: 'Hindi', endtime: Infinity },
  { language: 'Tamil', endtime: Infinity },
  // Has ended since the guide was last open.
  { language: 'Tamil', endtime: Date.now() - 1 },
].map(({ language, endtime }) => ({ endtime, program: { language } }) as Airing);

// No languages means no language filter. The second case gives one Tamil film, since the other has
// ended. When nothing is left the result is undefined, not an empty list.
it.each([
  ['', ['Hindi', 'Tamil']],
  ['Tamil,Telugu', ['Tamil']],
  ['Telugu', undefined],
])('returns for languages "%s" the cached airings in %j', async (languages, expected) => {
  const store = { getCacheData: () => Promise.resolve({ Movie: films }) };
  TestBed.configureTestingModule({
    providers: [{ provide: CacheStoreService, useValue: store }],
  });
  const section = { key: 'Movie', type: { key: 'Movie', value: '' }, languages };
  const cached = await TestBed.inject(NowCache).load(section);
  expect(cached?.map(({ program }) => program.language)).toEqual(expected);
});
