import { inject, Service } from '@angular/core';
import { filterWithId } from '../../core/utils/record-ids';
import { Codeset, CustomRemote, IrApplianceWithCodeset } from '../../core/model/infrared';
import { Err, Ok } from '../../core/model/http-error';
import { DataService } from '../../core/rest/data.service';
import { CacheStoreService } from '../../core/storage/cache-store.service';
import { LocalService } from '../../core/storage/local.service';

/** A custom remote with the appliances and the codes of its keys. */
export type CustomRemoteDetails = CustomRemote<IrApplianceWithCodeset>;

const cacheKey = (home: string) => `custom_remote_${home}`;

/** The custom remote of a home, which works without the cloud too. */
@Service()
export class CustomRemoteLoader {
  private readonly ds = inject(DataService).background;
  private readonly local = inject(LocalService);
  private readonly ps = inject(CacheStoreService);

  /** Its id; null when the home has none. */
  findId(home: string, ok: Ok<string | null>, err: Err) {
    if (this.isOnline())
      this.ds.getCustomRemote(home, (all) => ok(filterWithId(all, '_id')[0]?._id ?? null), err);
    else void this.loadCached(home).then((cached) => (cached ? ok(cached._id) : err()));
  }

  /** Answers at once with what the phone knows, and again with what the cloud says. */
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

  /** With all codes, where they are on the phone: of an air conditioner the custom remote has but a few. */
  async loadFullCodeset(codeset: Codeset): Promise<Codeset> {
    const cached = this.ps.getPlainData<Codeset>(`codeset_${codeset._id}`);
    return (await cached.catch(() => undefined)) ?? codeset;
  }

  private isOnline = () => this.local.getInternetStatus() !== 'offline';
  private loadCached = (home: string) =>
    this.ps.getPlainData<CustomRemoteDetails>(cacheKey(home)).catch(() => undefined);
}
