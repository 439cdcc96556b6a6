import { inject, Service } from '@angular/core';
import { filterWithId } from '../../core/utils/record-ids';
import { Codeset, CustomRemote, IrApplianceWithCodeset } from '../../core/model/infrared';
import { Err, Ok } from '../../core/model/http-error';
import { DataService } from '../../core/rest/data.service';
import { CacheStoreService } from '../../core/storage/cache-store.service';
import { LocalService } from '../../core/storage/local.service';

/** A custom remote with its appliances and the codesets of its keys. */
export type CustomRemoteDetails = CustomRemote<IrApplianceWithCodeset>;

const cacheKey = (home: string) => `custom_remote_${home}`;

/** Loads a home's custom remote, from the cloud or, when offline, from the cache. */
@Service()
export class CustomRemoteLoader {
  private readonly ds = inject(DataService).background;
  private readonly local = inject(LocalService);
  private readonly ps = inject(CacheStoreService);

  /** Calls `ok` with the remote's id, or with null when the home has none. */
  findId(home: string, ok: Ok<string | null>, err: Err) {
    if (this.isOnline())
      this.ds.getCustomRemote(home, (all) => ok(filterWithId(all, '_id')[0]?._id ?? null), err);
    else void this.loadCached(home).then((cached) => (cached ? ok(cached._id) : err()));
  }

  /** Calls `ok` with the cached remote at once, and again when the cloud has answered. */
  load(home: string, id: string, ok: Ok<CustomRemoteDetails>, err: Err) {
    const onLoaded = (remote: CustomRemoteDetails) => {
      ok(remote);
      this.ps
        .setPlainData(cacheKey(home), remote)
        .catch((error: unknown) => console.error('The custom remote was not cached', error));
    };
    void this.loadCached(home).then((cached) => {
      if (cached?._id === id) ok(cached);
      if (this.isOnline()) this.ds.getCustomRemoteinDetail(home, id, onLoaded, err);
      else if (!cached) err();
    });
  }

  /**
   * Returns the cached codeset, since custom remotes lack most codes of air conditioners. If the remote has
   * a newer version, the cached one is replaced for later keys.
   */
  async loadFullCodeset(codeset: Codeset): Promise<Codeset> {
    const { _id: id, version = 0 } = codeset;
    const cached = await this.ps.getPlainData<Codeset>(`codeset_${id}`).catch(() => undefined);
    if (!cached) return codeset;
    if (version <= (cached.version ?? 0)) return cached;
    if (this.isOnline()) this.ds.getFullCodeSets(id, ignore, ignore, false, true);
    return codeset;
  }

  private isOnline = () => this.local.getInternetStatus() !== 'offline';
  private loadCached = (home: string) =>
    this.ps.getPlainData<CustomRemoteDetails>(cacheKey(home)).catch(() => undefined);
}

const ignore = () => undefined;
