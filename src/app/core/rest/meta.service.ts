/*
 * Fetches the cloud's metadata for the application, hands out the requested part and keeps a copy
 * in two places: `LocalService` for reads without waiting, and a database row for when that copy
 * is gone. An update check refreshes both. A read that finds no local text starts loading from the
 * database or, if the row is empty, from the cloud. A counter signal makes computed signals read
 * again once the text has changed.
 */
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

interface MetaParts {
  APP_UPDATE: AppUpdate;
  META_DATA: AppMeta['meta_const'];
  PARTNER_META: AppMeta['partner'];
}

/**
 * A single row holds everything. Its JSON has the same `{ meta }` shape as the local text, so
 * `loadStored` can copy it over unchanged.
 */
const row: JsonCell = {
  table: 'WUBO_META',
  columns: 'meta_str TEXT, id TEXT',
  column: 'meta_str',
  id: '1',
};

/** The cloud's settings for the application; screens read the stored copy without waiting. */
@Service()
export class MetaService {
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly sql = inject(SqlService);
  private readonly phone = inject(Phone);
  /**
   * The number itself means nothing; reading it subscribes a computed signal to changes of the
   * text.
   */
  private readonly changeCount = signal(0);

  /** -1 without a response. */
  async getMetaService<Kind extends keyof MetaParts>(kind: Kind): Promise<MetaParts[Kind] | -1> {
    const meta = await this.fetch().catch(() => undefined);
    if (!meta) return -1;
    // Not awaited, so the caller gets its answer without waiting for the database.
    if (kind === 'APP_UPDATE') void this.store(meta);
    const parts = {
      APP_UPDATE: () => this.describeUpdate(meta),
      META_DATA: () => meta.meta_const,
      PARTNER_META: () => meta.partner,
    };
    return parts[kind]() as MetaParts[Kind];
  }

  /** The JSON text {"meta": AppMeta}, loaded if there is none yet; computed signals are updated then. */
  getMetaDataFromLocal(): string | undefined {
    // Must be read even when there is no text yet, or a computed signal would not learn that it
    // has arrived.
    this.changeCount();
    const text = this.local.getMetaData();
    // This call still returns undefined; the loaded text reaches readers through `changeCount`.
    if (!text) void this.loadStored();
    return text || undefined;
  }

  /** Colours of rooms and switches; records refer to them by index. */
  displayColors(): string[] | undefined {
    const stored = JSON.parse(this.getMetaDataFromLocal() ?? '{}') as { meta?: AppMeta };
    return stored.meta?.display_colors;
  }

  private describeUpdate(meta: AppMeta): AppUpdate {
    const onAndroid = this.phone.kind === 'android';
    const onPhone = this.phone.kind !== 'browser';
    // A browser falls into the iOS branch here, but `onPhone` below keeps it from being offered an
    // update.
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

  private async loadStored() {
    try {
      const stored = await this.sql.readJson<object>(row);
      if (stored) this.setMetaData(JSON.stringify(stored));
      else await this.store(await this.fetch());
    } catch (error) {
      console.info('The app metadata cannot be loaded', error);
    }
  }

  private async store(meta: AppMeta) {
    // The local copy comes first, so screens have the metadata even when there is no token or the
    // database fails.
    this.setMetaData(JSON.stringify({ meta }));
    // The first screen does not wait for the large database.
    if (!this.local.getToken()) return;
    await this.sql
      .replaceJson(row, { meta })
      .catch((error: unknown) =>
        console.error(`The app metadata cannot be stored in ${DATABASE}`, error),
      );
  }

  /**
   * Local writes have to go through here; otherwise computed signals would keep showing the old
   * text.
   */
  private setMetaData(text: string) {
    this.local.setMetaData(text);
    this.changeCount.update((count) => count + 1);
  }

  private fetch = () => new Promise<AppMeta>((ok, err) => this.ds.getMeta(ok, err));
}

/** Compares versions such as 1.2.3; anything else is not newer. */
export function isNewer(offered: string | undefined, own: string): boolean {
  if (!/^\d+\.\d+\.\d+/.test(offered ?? '')) return false;
  const toNumbers = (version: string) => version.split('.').map(Number);
  const theirs = toNumbers(offered!);
  const ours = toNumbers(own);
  // For 2.3.10 against 2.2.20 this is index 1, and 3 > 2 means newer. For 2.2.9 it is index 2, and
  // 9 > 20 fails. Equal versions give -1, which counts as not newer.
  const firstDifference = ours.findIndex((number, index) => number !== theirs[index]);
  return firstDifference >= 0 && theirs[firstDifference]! > ours[firstDifference]!;
}
