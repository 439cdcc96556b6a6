import { inject, Service } from '@angular/core';
import { RoomsDeviceList } from '../model/device';
import { isWhole } from '../rest/shape';
import { CacheStoreService } from '../storage/cache-store.service';

const keyOf = (home: string) => `devices2_${home}`;

/** The device list of the home in use as the cloud sent it last, for screens that cannot wait for it. */
@Service()
export class HomeDevices {
  private readonly ps = inject(CacheStoreService);

  /** The list of one home is kept at a time, when nothing of it was lost. */
  keep(home: string, list: RoomsDeviceList) {
    if (!isWhole(list)) return;
    this.ps
      .setCacheData('DASHBOARD', { [keyOf(home)]: list })
      .catch((error: unknown) => console.error('The devices were not cached', error));
  }

  async recall(home: string): Promise<RoomsDeviceList | undefined> {
    const kept = await this.ps
      .getCacheData<Record<string, RoomsDeviceList | undefined>>('DASHBOARD')
      .catch(() => undefined);
    return kept?.[keyOf(home)];
  }
}
