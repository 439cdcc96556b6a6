import { inject, Service } from '@angular/core';
import { Observable } from 'rxjs';
import { Sound } from '../../platform/sound/sound';
import { SwitchCommand } from '../model/command';
import { DeviceData } from '../model/device-message';
import { HttpLocalService } from './http-local.service';
import { OfflineBuffer } from './offline-buffer.service';

/** What a device tells of its outputs when it is asked or commanded on the home network. */
export type LanDeviceState = NonNullable<DeviceData['switch']>;

/** Commands and questions to devices on the home network, where no internet is needed. */
@Service()
export class LocalCommService {
  private readonly httpLocal = inject(HttpLocalService);
  private readonly buffer = inject(OfflineBuffer);
  private readonly sound = inject(Sound);

  /** Switches count from 1; 0 means all of the device. */
  sendSwitchSignal(
    name: string,
    switchNo: number | string,
    value: number,
    apikey: string,
    isDimmer: boolean,
    deviceId: string,
    timeoutMs?: number,
  ) {
    const body = `key=${switchNo}&value=${value}${isDimmer ? '&is_dimmer=true' : ''}`;
    return this.command<LanDeviceState>(name, '/api/switch', apikey, body, deviceId, timeoutMs);
  }

  sendCurtainSignal(
    name: string,
    key: string,
    value: number,
    apikey: string,
    deviceId: string,
    timeoutMs?: number,
  ) {
    return this.command(
      name,
      '/api/curt',
      apikey,
      `key=${key}&value=${value}`,
      deviceId,
      timeoutMs,
    );
  }

  sendRemoteSignal(
    name: string,
    apikey: string,
    body: string,
    deviceId: string,
    timeoutMs?: number,
  ) {
    return this.command(name, '/custom/ir', apikey, body, deviceId, timeoutMs);
  }

  /** Any answer within the limit means that the device is there. */
  pingDevice<Answer = LanDeviceState>(
    scheme: string,
    address: string,
    deviceId?: string,
    unsigned?: boolean,
    timeoutMs?: number,
  ): Observable<Answer> {
    return this.httpLocal.ping<Answer>(scheme + address, deviceId, unsigned, timeoutMs);
  }

  getConf<Answer = unknown>(name: string, path: string, deviceId?: string): Observable<Answer> {
    return this.httpLocal.getMe<Answer>(name, path, undefined, deviceId);
  }

  /** Devices read the configuration as it is, not percent-encoded. */
  sendConf<Answer = unknown>(
    base: string,
    path: string,
    json: string,
    deviceId?: string,
  ): Observable<Answer> {
    return this.httpLocal.postMe<Answer>(base, path, `body=${json}`, deviceId, true);
  }

  /** Keeps a switch action for the cloud: `ok` once it is stored, `err` when there is no room or no database. */
  triggerSwitch(command: SwitchCommand, ok: () => void, err: () => void): Promise<void> {
    return this.pushInOfflineBuffer(command).then(ok, (failure: unknown) => {
      console.error('A switch action was not kept', failure);
      err();
    });
  }

  /** Resolves when the action is stored for the next upload of whoever is signed in. */
  pushInOfflineBuffer = (command: SwitchCommand): Promise<void> => this.buffer.append(command);

  private command<Answer = unknown>(
    name: string,
    path: string,
    apikey: string,
    body: string,
    deviceId: string,
    timeoutMs?: number,
  ): Observable<Answer> {
    this.sound.play('irTrigger').catch((failure: unknown) => console.info('No click', failure));
    const signed = `${path}?apikey=${apikey}`;
    return this.httpLocal.postMe<Answer>(name, signed, body, deviceId, false, timeoutMs);
  }
}
