import { inject, Service } from '@angular/core';
import { homeTracker } from '../homes/home-tracker';
import { DataService } from '../rest/data.service';
import { CacheStoreService } from '../storage/cache-store.service';
import { LocalService } from '../storage/local.service';

/** A phone outside the home asks for many devices at once; one request is enough. */
const maxAgeMs = 10_000;

/** The devices' addresses on the LAN as the cloud knows them: most phones cannot search for them. */
@Service()
export class DeviceAddresses {
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly ps = inject(CacheStoreService);

  /** The current or the last request. */
  private loading: Promise<unknown> = Promise.resolve();
  private readonly tracker = homeTracker();
  private askedMs = 0;

  /** Uses the addresses stored last, for a start without the cloud. */
  loadCached() {
    this.loading = this.local.updateDomainMap2();
  }

  /** Resolves when a request under way has ended. */
  whenLoaded = () => this.loading;

  /** Loads them from the cloud unless that has just been done; resolves when they can be used. */
  refresh(): Promise<unknown> {
    const home = this.local.getCurrentHome();
    if (!home || this.local.getInternetStatus() !== 'online') return this.loading;
    const isOtherHome = this.tracker.enter(home);
    if (!isOtherHome && performance.now() - this.askedMs < maxAgeMs) return this.loading;
    this.askedMs = performance.now();
    this.loading = this.loadFromCloud(home).catch((failure: unknown) =>
      console.info('The device addresses could not be loaded', failure),
    );
    return this.loading;
  }

  private async loadFromCloud(home: string) {
    const isCurrent = this.tracker.remember();
    const addresses = await new Promise<Record<string, string>>((ok, err) =>
      this.ds.getDeviceIPs(home, ok, err, false),
    );
    if (!isCurrent()) return;
    await this.ps.setPlainData('wubo_domainMap2', JSON.stringify(addresses));
    await this.local.updateDomainMap2();
  }
}
