import { inject, Service } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { LanDeviceState, LocalCommService } from '../channels/local-comm.service';
import { DeviceInfo } from '../model/device';
import { DataService } from '../rest/data.service';
import { CacheStoreService } from '../storage/cache-store.service';
import { LocalService } from '../storage/local.service';

/** Finds out whether a device answers on the home network. */
@Service()
export class DeviceProbe {
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly localComm = inject(LocalCommService);
  private readonly ps = inject(CacheStoreService);
  /** The home whose addresses the cloud has listed. */
  private listed?: string | undefined;
  private listing?: Promise<void> | undefined;

  /** Whether the phone knows where to ask. */
  knows = ({ wifi_local_name }: Partial<DeviceInfo>) =>
    !!wifi_local_name && !!this.local.getLocalIp(wifi_local_name);

  /** Lets requests to the device be signed. */
  trust(deviceId: string, { apiSecret }: Partial<DeviceInfo>) {
    if (apiSecret) this.local.setSecret(deviceId, apiSecret);
  }

  /** What the device tells of its outputs; rejects when it does not answer. */
  async ask(deviceId: string, info: Partial<DeviceInfo>): Promise<LanDeviceState> {
    const address = this.local.getLocalIp(info.wifi_local_name ?? '');
    if (!address) throw new Error(`Nobody knows where ${deviceId} is`);
    this.trust(deviceId, info);
    const path = `${address}/api/switch?apikey=${info.apikey ?? ''}`;
    return firstValueFrom(this.localComm.pingDevice('http://', path, deviceId));
  }

  /** As `ask`, but has the cloud list the home's addresses first when it has not done so yet. */
  async search(deviceId: string, info: Partial<DeviceInfo>): Promise<LanDeviceState> {
    const home = this.local.getCurrentHome();
    if (home && home !== this.listed && this.local.getInternetStatus() === 'online') {
      this.listing ??= this.list(home).finally(() => (this.listing = undefined));
      await this.listing.catch((failure: unknown) => console.info('No addresses', failure));
    }
    return this.ask(deviceId, info);
  }

  private async list(home: string) {
    const addresses = await new Promise<Record<string, string>>((ok, err) =>
      this.ds.getDeviceIPs(home, ok, err, false),
    );
    this.listed = home;
    await this.ps.setPlainData('wubo_domainMap2', JSON.stringify(addresses));
    await this.local.updateDomainMap2();
  }
}
