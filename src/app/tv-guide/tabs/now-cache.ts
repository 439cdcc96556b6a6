import { inject, Service } from '@angular/core';
import { Airing } from '../../core/model/guide';
import { CACHE_DICT, CacheStoreService } from '../../core/storage/cache-store.service';
import { GuideSection } from '../programme/guide-section';

type Rows = Record<string, Airing[] | undefined>;

/** Caches the current airings by section, so that the guide shows something at once. */
@Service()
export class NowCache {
  private readonly ps = inject(CacheStoreService);
  private readonly rows = this.loadRows();

  /** Leaves out airings that have ended, and languages that are no longer chosen. */
  async load({ key, languages }: GuideSection): Promise<Airing[] | undefined> {
    const chosen = languages ? languages.split(',') : undefined;
    const airings = (await this.rows)[key]?.filter(
      ({ endtime, program: { language = '' } }) =>
        endtime > Date.now() && (chosen?.includes(language) ?? true),
    );
    return airings?.length ? airings : undefined;
  }

  /** All rows share one stored record. */
  async store(type: string, airings: Airing[]): Promise<void> {
    const rows = await this.rows;
    rows[type] = airings;
    await this.ps
      .setCacheData(CACHE_DICT.EPG_DATA, rows)
      .catch((error: unknown) => console.error('The guide cannot be stored', error));
  }

  private loadRows(): Promise<Rows> {
    return this.ps.getCacheData<Rows>(CACHE_DICT.EPG_DATA).then(
      (rows) => rows ?? {},
      () => ({}),
    );
  }
}
