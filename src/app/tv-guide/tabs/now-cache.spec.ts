import { TestBed } from '@angular/core/testing';
import { Airing } from '../../core/model/guide';
import { CacheStoreService } from '../../core/storage/cache-store.service';
import { NowCache } from './now-cache';

const films = [
  { language: 'Hindi', endtime: Infinity },
  { language: 'Tamil', endtime: Infinity },
  // Over since the guide was last open.
  { language: 'Tamil', endtime: Date.now() - 1 },
].map(({ language, endtime }) => ({ endtime, program: { language } }) as Airing);

it.each([
  ['', ['Hindi', 'Tamil']],
  ['Tamil,Telugu', ['Tamil']],
  ['Telugu', undefined],
])('knows of the languages "%s" what was on in %j', async (languages, expected) => {
  const store = { getCacheData: () => Promise.resolve({ Movie: films }) };
  TestBed.configureTestingModule({
    providers: [{ provide: CacheStoreService, useValue: store }],
  });
  const row = { key: 'Movie', type: { key: 'Movie', value: '' }, languages };
  const known = await TestBed.inject(NowCache).load(row);
  expect(known?.map(({ program }) => program.language)).toEqual(expected);
});
