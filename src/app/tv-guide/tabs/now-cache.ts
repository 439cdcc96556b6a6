import { inject, Service } from '@angular/core';
import { Airing } from '../../core/model/guide';
import { CACHE_DICT, CacheStoreService } from '../../core/storage/cache-store.service';
import { GuideSection } from '../programme/guide-section';

type Rows = Record<string, Airing[] | undefined>;

/** What was on when the guide was last read, by type of programme: its first rows stand there at once. */
@Service()
export class NowCache {
  private readonly ps = inject(CacheStoreService);
  private readonly rows = this.loadRows();

  /** Only what is still on, in the row's languages: the user may have chosen others since. */
  async load({ key, languages }: GuideSection): Promise<Airing[] | undefined> {
    const chosen = languages ? languages.split(',') : undefined;
    const airings = (await this.rows)[key]?.filter(
      ({ endtime, program: { language = '' } }) =>
        endtime > Date.now() && (chosen?.includes(language) ?? true),
    );
    return airings?.length ? airings : undefined;
  }

  /** Rows that arrive together are all kept: there is one record for them. */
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
