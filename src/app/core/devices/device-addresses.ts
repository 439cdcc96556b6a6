import { inject, Service } from '@angular/core';
import { DataService } from '../rest/data.service';
import { CacheStoreService } from '../storage/cache-store.service';
import { LocalService } from '../storage/local.service';

/** A phone that is not at home finds no device there, and need not ask again for each of them. */
const freshMs = 10_000;

/** Where the cloud last saw the home's devices on the home network: most phones cannot look for them. */
@Service()
export class DeviceAddresses {
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly ps = inject(CacheStoreService);

  /** The reading under way, or the last one. */
  private loading: Promise<unknown> = Promise.resolve();
  private home?: string | undefined;
  private readMs = 0;

  /** Those of the last time, for a start without the cloud. */
  loadCached() {
    this.loading = this.local.updateDomainMap2();
  }

  /** Resolves when the addresses that are on their way count. */
  whenLoaded = () => this.loading;

  /** Has the cloud list them anew, unless it just did; resolves when they count. */
  refresh(): Promise<unknown> {
    const home = this.local.getCurrentHome();
    const isFresh = home === this.home && performance.now() - this.readMs < freshMs;
    if (home && !isFresh && this.local.getInternetStatus() === 'online') {
      Object.assign(this, { home, readMs: performance.now() });
      this.loading = this.loadFromCloud(home).catch((failure: unknown) =>
        console.info('No addresses', failure),
      );
    }
    return this.loading;
  }

  private async loadFromCloud(home: string) {
    const addresses = await new Promise<Record<string, string>>((ok, err) =>
      this.ds.getDeviceIPs(home, ok, err, false),
    );
    if (home !== this.home) return;
    await this.ps.setPlainData('wubo_domainMap2', JSON.stringify(addresses));
    await this.local.updateDomainMap2();
  }
}
