import { inject, Service, signal } from '@angular/core';
import { Phone } from '../../platform/phone/phone';
import { PartnerAppVersions } from '../brand/app-versions';
import { AppMeta } from '../model/app-meta';
import { LocalService } from '../storage/local.service';
import { DATABASE, JsonCell, SqlService } from '../storage/sql.service';
import { DataService } from './data.service';

export interface AppUpdate {
  meta_data: AppMeta;
  update_available: boolean;
  mandatory?: number | undefined;
}

interface Answers {
  APP_UPDATE: AppUpdate;
  META_DATA: AppMeta['meta_const'];
  PARTNER_META: AppMeta['partner'];
}

const row: JsonCell = {
  table: 'WUBO_META',
  columns: 'meta_str TEXT, id TEXT',
  column: 'meta_str',
  id: '1',
};

/** The cloud's settings for the application; screens read the last ones without waiting. */
@Service()
export class MetaService {
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly sql = inject(SqlService);
  private readonly phone = inject(Phone);
  private readonly renewed = signal(0);

  /** -1 without a response. */
  async getMetaService<Kind extends keyof Answers>(kind: Kind): Promise<Answers[Kind] | -1> {
    const meta = await this.fetch().catch(() => undefined);
    if (!meta) return -1;
    if (kind === 'APP_UPDATE') void this.keep(meta);
    const answers = {
      APP_UPDATE: () => this.updateOf(meta),
      META_DATA: () => meta.meta_const,
      PARTNER_META: () => meta.partner,
    };
    return answers[kind]() as Answers[Kind];
  }

  /** The JSON text {"meta": AppMeta}, which is loaded if there is none yet; computed signals follow. */
  getMetaDataFromLocal(): string | undefined {
    this.renewed();
    const text = this.local.getMetaData();
    if (!text) void this.recall();
    return text || undefined;
  }

  /** Colours of rooms and switches; records refer to them by index. */
  displayColors(): string[] | undefined {
    const kept = JSON.parse(this.getMetaDataFromLocal() ?? '{}') as { meta?: AppMeta };
    return kept.meta?.display_colors;
  }

  private updateOf(meta: AppMeta): AppUpdate {
    const onAndroid = this.phone.kind === 'android';
    const onPhone = this.phone.kind !== 'browser';
    const offered = onAndroid ? meta.android_app_version : meta.ios_app_version;
    const own = PartnerAppVersions[onAndroid ? 'Android' : 'iOS'].version;
    return {
      meta_data: meta,
      update_available: onPhone && isNewer(offered, own),
      ...(onPhone && {
        mandatory: onAndroid ? meta.update_mandate_android : meta.update_mandate_ios,
      }),
    };
  }

  private async recall() {
    try {
      const kept = await this.sql.readJson<object>(row);
      if (kept) this.renew(JSON.stringify(kept));
      else await this.keep(await this.fetch());
    } catch (error) {
      console.info('Nothing is known about the application', error);
    }
  }

  private async keep(meta: AppMeta) {
    this.renew(JSON.stringify({ meta }));
    // The first screen does not wait for the large database.
    if (!this.local.getToken()) return;
    await this.sql
      .replaceJson(row, { meta })
      .catch((error: unknown) => console.error(`${DATABASE} does not keep the meta`, error));
  }

  private renew(text: string) {
    this.local.setMetaData(text);
    this.renewed.update((times) => times + 1);
  }

  private fetch = () => new Promise<AppMeta>((ok, err) => this.ds.getMeta(ok, err));
}

/** Compares versions such as 1.2.3; anything else is not newer. */
export function isNewer(offered: string | undefined, own: string): boolean {
  if (!/^\d+\.\d+\.\d+/.test(offered ?? '')) return false;
  const [theirs, ours] = [offered!, own].map((version) => version.split('.').map(Number));
  const at = ours!.findIndex((number, index) => number !== theirs![index]);
  return at >= 0 && theirs![at]! > ours![at]!;
}
