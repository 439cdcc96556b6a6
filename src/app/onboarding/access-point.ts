import { inject, Service } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { LocalCommService } from '../core/transport/local-comm.service';

const DEFAULT_DEVICE_URL = 'http://192.168.4.1';

/**
 * The device whose access point the phone has joined. Signs requests with the secret that is stored
 * under `deviceId`.
 */
@Service()
export class AccessPoint {
  private readonly localComm = inject(LocalCommService);

  /** Rejects if the device refuses, or does not respond within 15 s. */
  get = <Answer>(path: string, deviceId?: string) =>
    firstValueFrom(this.localComm.pingDevice<Answer>(DEFAULT_DEVICE_URL, path, deviceId));

  /** Resolves to the device's reply. */
  configure = <Answer>(path: string, config: object, deviceId: string) => {
    const json = JSON.stringify({ config });
    return firstValueFrom(
      this.localComm.sendConf<Answer>(DEFAULT_DEVICE_URL, path, json, deviceId),
    );
  };
}
