import { inject, Service } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { LanDeviceState, LocalCommService } from '../transport/local-comm.service';
import { DeviceInfo } from '../model/device';
import { LocalService } from '../storage/local.service';
import { DeviceAddresses } from './device-addresses';

/** What a device tells of itself on the home network. */
export interface DeviceDetails {
  version?: string;
  mac?: string;
  network?: string;
  deviceip?: string;
  rssi?: number;
  /** Whether it is connected to the message broker. */
  mqttStatus?: boolean;
}

/** Finds out whether a device answers on the home network. */
@Service()
export class DeviceProbe {
  private readonly addresses = inject(DeviceAddresses);
  private readonly local = inject(LocalService);
  private readonly localComm = inject(LocalCommService);

  /** Whether the phone knows where to ask. */
  hasAddress = (info: Partial<DeviceInfo>) => !!this.addressOf(info);

  /** Lets requests to the device be signed. */
  storeSecret(deviceId: string, { apiSecret }: Partial<DeviceInfo>) {
    if (apiSecret) this.local.setSecret(deviceId, apiSecret);
  }

  /**
   * What the device tells of its outputs; rejects when it does not answer within the limit, or within
   * 15 s.
   */
  async getState(
    deviceId: string,
    info: Partial<DeviceInfo>,
    timeoutMs?: number,
  ): Promise<LanDeviceState> {
    if (!this.hasAddress(info)) await this.addresses.whenLoaded();
    const address = this.addressOf(info);
    if (!address) throw new Error(`Nobody knows where ${deviceId} is`);
    return this.get<LanDeviceState>(address, 'api/switch', deviceId, info, timeoutMs).catch(
      (failure: unknown) => {
        // It may have another address by now.
        void this.addresses.refresh();
        throw failure;
      },
    );
  }

  /** As `ask`; when that fails, once more at a newer address, if the cloud knows one. */
  async findState(
    deviceId: string,
    info: Partial<DeviceInfo>,
    timeoutMs?: number,
  ): Promise<LanDeviceState> {
    const asked = this.addressOf(info);
    try {
      return await this.getState(deviceId, info, timeoutMs);
    } catch (failure) {
      await this.addresses.refresh();
      if (this.addressOf(info) === asked) throw failure;
      return this.getState(deviceId, info, timeoutMs);
    }
  }

  /**
   * What the device tells of itself. It is also asked where the cloud's list, which may be on its way,
   * says that it is by now.
   */
  async getDetails(deviceId: string, info: Partial<DeviceInfo>): Promise<DeviceDetails> {
    const ask = (address = this.addressOf(info)) =>
      address
        ? this.get<DeviceDetails>(address, 'info', deviceId, info)
        : Promise.reject(new Error(`Nobody knows where ${deviceId} is`));
    const known = this.addressOf(info);
    const first = ask();
    const listed = this.addresses
      .refresh()
      .then(() => (this.addressOf(info) === known ? first : ask()));
    return Promise.any([first, listed]);
  }

  private get<Answer>(
    address: string,
    path: string,
    deviceId: string,
    info: Partial<DeviceInfo>,
    timeoutMs?: number,
  ): Promise<Answer> {
    this.storeSecret(deviceId, info);
    const rest = `${address}/${path}?apikey=${info.apikey ?? ''}`;
    return firstValueFrom(
      this.localComm.pingDevice<Answer>('http://', rest, deviceId, false, timeoutMs),
    );
  }

  private addressOf = ({ wifi_local_name }: Partial<DeviceInfo>) =>
    wifi_local_name && this.local.getLocalIp(wifi_local_name);
}
