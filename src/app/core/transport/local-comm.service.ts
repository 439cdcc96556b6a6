import { inject, Service } from '@angular/core';
import { Observable } from 'rxjs';
import { Sound } from '../../platform/sound/sound';
import { SwitchCommand } from '../model/command';
import { DeviceData } from '../model/device-message';
import { HttpLocalService } from './http-local.service';
import { OfflineBuffer } from './offline-buffer.service';

/** The state of a device's outputs, as it returns it on the LAN. */
export type LanDeviceState = NonNullable<DeviceData['switch']>;

/** Requests and commands to devices on the LAN. They work without internet. */
@Service()
export class LocalCommService {
  private readonly httpLocal = inject(HttpLocalService);
  private readonly buffer = inject(OfflineBuffer);
  private readonly sound = inject(Sound);

  /** Switches are numbered from 1; 0 addresses all of them. */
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

  /** Any response within the time limit means that the device is online. */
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

  /** The JSON is sent as it is: devices do not decode percent-encoding. */
  sendConf<Answer = unknown>(
    base: string,
    path: string,
    json: string,
    deviceId?: string,
  ): Observable<Answer> {
    return this.httpLocal.postMe<Answer>(base, path, `body=${json}`, deviceId, true);
  }

  /**
   * Stores a switch action for a later upload. Calls `err` if the buffer is full or the database
   * fails.
   */
  triggerSwitch(command: SwitchCommand, ok: () => void, err: () => void): Promise<void> {
    return this.pushInOfflineBuffer(command).then(ok, (failure: unknown) => {
      console.error('Storing a switch action failed', failure);
      err();
    });
  }

  /** Resolves when the action is stored for the current user's next upload. */
  pushInOfflineBuffer = (command: SwitchCommand): Promise<void> => this.buffer.append(command);

  private command<Answer = unknown>(
    name: string,
    path: string,
    apikey: string,
    body: string,
    deviceId: string,
    timeoutMs?: number,
  ): Observable<Answer> {
    this.sound
      .play('irTrigger')
      .catch((failure: unknown) => console.info('Playing the click sound failed', failure));
    const signed = `${path}?apikey=${apikey}`;
    return this.httpLocal.postMe<Answer>(name, signed, body, deviceId, false, timeoutMs);
  }
}
