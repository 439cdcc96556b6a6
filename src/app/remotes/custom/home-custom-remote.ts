import { inject, Service } from '@angular/core';
import { withId } from '../../core/utils/record-ids';
import { Codeset, CustomRemote, IrApplianceInDetail } from '../../core/model/infrared';
import { Err, Ok } from '../../core/model/http-error';
import { DataService } from '../../core/rest/data.service';
import { CacheStoreService } from '../../core/storage/cache-store.service';
import { LocalService } from '../../core/storage/local.service';

/** A custom remote with the appliances and the codes of its keys. */
export type ComposedRemote = CustomRemote<IrApplianceInDetail>;

const keyOf = (home: string) => `custom_remote_${home}`;

/** The custom remote of a home, which works without the cloud too. */
@Service()
export class HomeCustomRemote {
  private readonly ds = inject(DataService).background;
  private readonly local = inject(LocalService);
  private readonly ps = inject(CacheStoreService);

  /** Its id; null when the home has none. */
  find(home: string, ok: Ok<string | null>, err: Err) {
    if (this.isOnline())
      this.ds.getCustomRemote(home, (all) => ok(withId(all, '_id')[0]?._id ?? null), err);
    else void this.recall(home).then((kept) => (kept ? ok(kept._id) : err()));
  }

  /** Answers at once with what the phone knows, and again with what the cloud says. */
  read(home: string, id: string, ok: Ok<ComposedRemote>, err: Err) {
    const take = (remote: ComposedRemote) => {
      ok(remote);
      this.ps
        .setPlainData(keyOf(home), remote)
        .catch((error: unknown) => console.error('The custom remote was not cached', error));
    };
    void this.recall(home).then((kept) => {
      if (kept?._id === id) ok(kept);
      if (this.isOnline()) this.ds.getCustomRemoteinDetail(home, id, take, err);
      else if (!kept) err();
    });
  }

  /** With all codes, where they are on the phone: of an air conditioner the custom remote has but a few. */
  async whole(codeset: Codeset): Promise<Codeset> {
    const kept = this.ps.getPlainData<Codeset>(`codeset_${codeset._id}`);
    return (await kept.catch(() => undefined)) ?? codeset;
  }

  private isOnline = () => this.local.getInternetStatus() !== 'offline';
  private recall = (home: string) =>
    this.ps.getPlainData<ComposedRemote>(keyOf(home)).catch(() => undefined);
}
