import { inject, Service } from '@angular/core';
import { remoteId } from '../../core/help/own-id';
import { IrAppliance } from '../../core/model/infrared';
import { CACHE_DICT, CacheStoreService } from '../../core/storage/cache-store.service';

const keyOf = (home: string) => `remotes_${home}`;

/** The appliances of the home in use as they were listed last, for screens that cannot wait for the cloud. */
@Service()
export class KeptRemotes {
  private readonly ps = inject(CacheStoreService);

  /** One home's list is kept at a time. */
  keep(home: string, appliances: IrAppliance[]) {
    this.ps
      .setCacheData(CACHE_DICT.REMOTES_LIST, { [keyOf(home)]: appliances })
      .catch((error: unknown) => console.error('The remotes were not cached', error));
  }

  async recall(home: string): Promise<IrAppliance[] | undefined> {
    const kept = await this.ps
      .getCacheData<Record<string, IrAppliance[] | undefined>>(CACHE_DICT.REMOTES_LIST)
      .catch(() => undefined);
    const appliances = kept?.[keyOf(home)];
    return Array.isArray(appliances) ? appliances : undefined;
  }

  /** A deleted appliance is not shown again, nor without the cloud. */
  async drop(home: string, id: string) {
    const others = (await this.recall(home))?.filter((one) => remoteId(one) !== id);
    if (others) this.keep(home, others);
    await this.ps
      .removeADoc('remote_meta', home, id)
      .catch((error: unknown) => console.error('The remote stays in the cache', error));
  }
}
