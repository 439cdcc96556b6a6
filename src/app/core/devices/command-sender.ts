import { inject } from '@angular/core';
import { firstValueFrom, Observable } from 'rxjs';
import { DeviceInfo } from '../model/device';
import { HttpErrorObject, makeErrObj } from '../model/http-error';
import { CloudApi, DataService } from '../rest/data.service';
import { LocalService } from '../storage/local.service';
import { DeviceMqttService } from '../transport/device-mqtt.service';
import { DeviceProbe } from './device-probe';
import { LiveDevice } from './live-device';
import { LiveDevices } from './live-devices';
import { PendingCommand } from './pending-command';
import { ScreenDevices } from './screen-devices';
import {
  chooseTransport,
  fallbackAfterMs,
  reachabilityCode,
  withFallback,
} from '../transport/transport';

/** No transport was available, the cloud's error response, or an error on the LAN. */
export type CommandFailure = 'unreachable' | 'none' | HttpErrorObject | Error;

/** How each transport sends one command; both reject when the device did not accept it. */
interface Requests {
  cloud: (ds: CloudApi) => Promise<unknown>;
  lan: () => Promise<unknown>;
}

/** The cloud refused the command itself: the other transport must not send it either. */
const isFinal = ({ status }: Partial<HttpErrorObject> = {}) =>
  !!status && status < 500 && status !== 424;

/**
 * Sends commands over cloud or LAN and falls back to the other. Duplicates do no harm: commands set a
 * state.
 */
export class CommandSender {
  private readonly ds = inject(DataService);
  private readonly liveDevices = inject(LiveDevices);
  private readonly local = inject(LocalService);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly probe = inject(DeviceProbe);

  constructor(private readonly screenDevices: ScreenDevices) {}

  /** Resolves to why it failed, or to undefined when the command was accepted. */
  async send(
    device: LiveDevice,
    pending: PendingCommand,
    requests: Requests,
  ): Promise<CommandFailure | undefined> {
    if (this.transportTo(device) === 'unreachable')
      await this.screenDevices.waitUntilReachable(device);
    const transport = this.transportTo(device);
    if (pending.isObsolete) return makeErrObj();
    if (transport === 'unreachable' || transport === 'none') return transport;
    const sendVia = {
      cloud: (onCloudUnreachable: () => void = () => undefined) =>
        requests.cloud(this.ds.withOptions({ write: pending, onCloudUnreachable })),
      lan: () => requests.lan(),
    };
    const fallback = transport === 'cloud' ? 'lan' : 'cloud';
    const canFallBack = (failure: unknown) =>
      !pending.isObsolete &&
      !isFinal(failure as HttpErrorObject) &&
      (fallback === 'lan' || (this.isOnline() && this.mayReachViaCloud(device)));
    try {
      await withFallback(
        sendVia[transport],
        (failure) =>
          canFallBack(failure)
            ? sendVia[fallback]()
            : Promise.reject(new Error('No fallback for this command')),
        fallbackAfterMs - pending.ageMs,
      );
      pending.accepted ??= true;
      // Aborts the other request.
      pending.end();
      return undefined;
    } catch (failure) {
      return failure as CommandFailure;
    }
  }

  /** What LAN requests to the device need; looks for it first unless it is known to be online there. */
  async findOnLan(device: LiveDevice, pending: PendingCommand): Promise<Partial<DeviceInfo>> {
    if (!device.isOnlineViaLan()) await this.liveDevices.findOnLan(device, fallbackAfterMs);
    if (!device.isOnlineViaLan() || pending.isObsolete) throw new Error('Not on the LAN');
    const { info } = device.listed();
    this.probe.storeSecret(device.id, info);
    return info;
  }

  /** After a failure the device counts as offline on the LAN, so that the next command avoids it. */
  async requestViaLan<Answer>(
    device: LiveDevice,
    pending: PendingCommand,
    request: Observable<Answer>,
  ): Promise<Answer> {
    const answer = firstValueFrom(request);
    pending.unstoppable = answer.catch(() => undefined);
    try {
      return await answer;
    } catch (cause) {
      device.isOnlineViaLan.set(false);
      throw new Error('No answer on the LAN', { cause });
    }
  }

  private transportTo(device: LiveDevice) {
    const { isOnlineViaBroker, isOnlineViaLan } = device;
    // When this phone has lost the broker, the cloud may have too: the LAN is the safer choice.
    const isLanSafer = isOnlineViaLan() && this.mqtt.mqttClosed();
    const code = reachabilityCode(
      this.local.getInternetStatus(),
      isOnlineViaBroker() && !isLanSafer,
      isOnlineViaLan(),
    );
    const transport = chooseTransport(code, this.local.getUseOfflineMode());
    // Starts on the LAN; the cloud follows as the fallback.
    if (transport === 'unreachable' && this.isOnline() && this.mayReachViaCloud(device))
      return 'lan';
    return transport;
  }

  private isOnline = () => this.local.getInternetStatus() === 'online';

  /** Without the broker the phone cannot know which devices are online there. */
  private mayReachViaCloud = ({ isOnlineViaBroker }: LiveDevice) =>
    isOnlineViaBroker() || this.mqtt.mqttClosed();
}
