import { inject, Service } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { LanDeviceState, LocalCommService } from '../transport/local-comm.service';
import { DeviceInfo } from '../model/device';
import { LocalService } from '../storage/local.service';
import { DeviceAddresses } from './device-addresses';

/** A device's response on the LAN to `info`. */
export interface DeviceDetails {
  version?: string;
  mac?: string;
  network?: string;
  deviceip?: string;
  rssi?: number;
  /** Whether it is connected to the message broker. */
  mqttStatus?: boolean;
}

/** Requests to devices on the LAN. */
@Service()
export class DeviceProbe {
  private readonly addresses = inject(DeviceAddresses);
  private readonly local = inject(LocalService);
  private readonly localComm = inject(LocalCommService);

  hasAddress = (info: Partial<DeviceInfo>) => !!this.addressOf(info);

  /** Requests to the device are signed with its secret. */
  storeSecret(deviceId: string, { apiSecret }: Partial<DeviceInfo>) {
    if (apiSecret) this.local.setSecret(deviceId, apiSecret);
  }

  /** The state of its switches. Rejects without an answer within `timeoutMs`, by default 15 s. */
  async getState(
    deviceId: string,
    info: Partial<DeviceInfo>,
    timeoutMs?: number,
  ): Promise<LanDeviceState> {
    if (!this.hasAddress(info)) await this.addresses.whenLoaded();
    const address = this.addressOf(info);
    if (!address) throw new Error(`No address is known for ${deviceId}`);
    return this.get<LanDeviceState>(address, 'api/switch', deviceId, info, timeoutMs).catch(
      (failure: unknown) => {
        // Its address may have changed.
        void this.addresses.refresh();
        throw failure;
      },
    );
  }

  /** As `getState`, and tries again when the cloud knows a newer address. */
  async findState(
    deviceId: string,
    info: Partial<DeviceInfo>,
    timeoutMs?: number,
  ): Promise<LanDeviceState> {
    const address = this.addressOf(info);
    try {
      return await this.getState(deviceId, info, timeoutMs);
    } catch (failure) {
      await this.addresses.refresh();
      if (this.addressOf(info) === address) throw failure;
      return this.getState(deviceId, info, timeoutMs);
    }
  }

  /** Asks at the known address, and at a newer one as soon as the cloud has sent it. */
  async getDetails(deviceId: string, info: Partial<DeviceInfo>): Promise<DeviceDetails> {
    const getAt = (address: string | undefined) =>
      address
        ? this.get<DeviceDetails>(address, 'info', deviceId, info)
        : Promise.reject(new Error(`No address is known for ${deviceId}`));
    const address = this.addressOf(info);
    const first = getAt(address);
    const second = this.addresses.refresh().then(() => {
      const newAddress = this.addressOf(info);
      return newAddress === address ? first : getAt(newAddress);
    });
    return Promise.any([first, second]);
  }

  private get<Answer>(
    address: string,
    path: string,
    deviceId: string,
    info: Partial<DeviceInfo>,
    timeoutMs?: number,
  ): Promise<Answer> {
    this.storeSecret(deviceId, info);
    const url = `${address}/${path}?apikey=${info.apikey ?? ''}`;
    return firstValueFrom(
      this.localComm.pingDevice<Answer>('http://', url, deviceId, false, timeoutMs),
    );
  }

  private addressOf = ({ wifi_local_name }: Partial<DeviceInfo>) =>
    wifi_local_name && this.local.getLocalIp(wifi_local_name);
}
