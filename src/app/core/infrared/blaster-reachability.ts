import { inject, Service } from '@angular/core';
import { DeviceProbe } from '../devices/device-probe';
import { EventsService } from '../events.service';
import { HomeRecords } from '../homes/home-records';
import { DeviceInfo } from '../model/device';
import { undefinedOnTimeout } from '../pages/undefined-on-timeout';
import { LocalService } from '../storage/local.service';
import { DeviceMqttService } from '../transport/device-mqtt.service';

const lanTimeoutMs = 2000;
/** A newer LAN check is reused. */
const maxAgeMs = 10_000;

interface LanCheck {
  askedMs: number;
  isOnline: Promise<boolean>;
}

/** Over which transports an infrared blaster is reachable now. */
@Service()
export class BlasterReachability {
  private readonly local = inject(LocalService);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly probe = inject(DeviceProbe);
  private readonly records = inject(HomeRecords);
  private readonly lanChecks = new Map<string, LanCheck>();

  constructor() {
    // In another network other blasters are reachable.
    inject(EventsService).subscribe('__nchanged', () => this.lanChecks.clear());
  }

  /** Undefined when the broker has not reported it: the cloud may reach it all the same. */
  isOnlineViaCloud(blaster: string): boolean | undefined {
    if (!this.isInternetAvailable()) return false;
    const status = this.mqtt.mqttClosed() ? undefined : this.mqtt.lastMessage(blaster)?.status;
    return status === undefined ? undefined : this.mqtt.whatsMyStatus(blaster);
  }

  /** Asks the blaster itself, unless that has just been done. */
  async isOnLan(blaster: string, info = this.findInfo(blaster)): Promise<boolean> {
    const lastCheck = this.lanChecks.get(blaster);
    const isFresh = lastCheck && performance.now() - lastCheck.askedMs < maxAgeMs;
    // Without internet the LAN is the only way: asks again if it was offline.
    if (isFresh && ((await lastCheck.isOnline) || this.isInternetAvailable()))
      return lastCheck.isOnline;
    const search = this.probe.findState(blaster, info ?? {}, lanTimeoutMs).then(
      () => true,
      () => false,
    );
    const isOnline = undefinedOnTimeout(search).then((isFound) => !!isFound);
    this.lanChecks.set(blaster, { askedMs: performance.now(), isOnline });
    return isOnline;
  }

  /** Call after sending a signal over the LAN, with whether the blaster has accepted it. */
  noteLanResult(blaster: string, isAccepted: boolean) {
    const check = { askedMs: performance.now(), isOnline: Promise.resolve(true) };
    if (isAccepted) this.lanChecks.set(blaster, check);
    else this.lanChecks.delete(blaster);
  }

  canReach = async (blaster: string): Promise<boolean> =>
    !!this.isOnlineViaCloud(blaster) ||
    (await this.isOnLan(blaster)) ||
    this.isOnlineViaCloud(blaster) === undefined;

  /** What LAN requests to the blaster need. */
  findInfo(blaster: string): Partial<DeviceInfo> | undefined {
    const { remotes, index } = this.records;
    const listed = [...index().devices.values()].find(({ wd_id }) => wd_id === blaster);
    return remotes.value()?.devices?.[blaster] ?? [listed?.device_info].flat()[0];
  }

  private isInternetAvailable = () => this.local.getInternetStatus() !== 'offline';
}
