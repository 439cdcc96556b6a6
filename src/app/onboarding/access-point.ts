import { inject, Service } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { LocalCommService } from '../core/transport/local-comm.service';

const DEFAULT_DEVICE_URL = 'http://192.168.4.1';

/** The device on whose own access point the phone is. It signs with the secret kept under `deviceId`. */
@Service()
export class AccessPoint {
  private readonly localComm = inject(LocalCommService);

  /** Fails when the device refuses, or says nothing for 15 s. */
  get = <Answer>(path: string, deviceId?: string) =>
    firstValueFrom(this.localComm.pingDevice<Answer>(DEFAULT_DEVICE_URL, path, deviceId));

  /** Answers what the device tells of itself in return. */
  configure = <Answer>(path: string, config: object, deviceId: string) => {
    const json = JSON.stringify({ config });
    return firstValueFrom(
      this.localComm.sendConf<Answer>(DEFAULT_DEVICE_URL, path, json, deviceId),
    );
  };
}
