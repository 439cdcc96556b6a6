import { inject, Service } from '@angular/core';
import { DeviceProbe } from '../devices/device-probe';
import { EventsService } from '../events.service';
import { HomeRecords } from '../homes/home-records';
import { DeviceInfo } from '../model/device';
import { undefinedOnTimeout } from '../pages/exclusive-request';
import { LocalService } from '../storage/local.service';
import { DeviceMqttService } from '../transport/device-mqtt.service';

/** A blaster that does not answer on the home network by then is not there. */
const searchMs = 2000;
/** So long its last answer there counts. */
const freshMs = 10_000;

interface LanCheck {
  sinceMs: number;
  answers: Promise<boolean>;
}

/** By which roads an infrared blaster can be reached now. */
@Service()
export class BlasterReachability {
  private readonly local = inject(LocalService);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly probe = inject(DeviceProbe);
  private readonly records = inject(HomeRecords);
  private readonly lanChecks = new Map<string, LanCheck>();

  constructor() {
    // At home or away, others answer now than did before.
    inject(EventsService).subscribe('__nchanged', () => this.lanChecks.clear());
  }

  /** Whether the cloud hears it; undefined while only the cloud itself could tell. */
  isOnlineViaCloud(blaster: string): boolean | undefined {
    if (!this.isOnline()) return false;
    const status = this.mqtt.mqttClosed() ? undefined : this.mqtt.lastMessage(blaster)?.status;
    return status === undefined ? undefined : this.mqtt.whatsMyStatus(blaster);
  }

  /** Looks whether it answers on the home network, unless it just did: a question does no harm there. */
  async isOnLan(blaster: string, info = this.findInfo(blaster)): Promise<boolean> {
    const known = this.lanChecks.get(blaster);
    const isFresh = known && performance.now() - known.sinceMs < freshMs;
    // Without the cloud it is all that is left, and may have come back.
    if (isFresh && ((await known.answers) || this.isOnline())) return known.answers;
    const search = this.probe.findState(blaster, info ?? {}, searchMs).then(
      () => true,
      () => false,
    );
    const answers = undefinedOnTimeout(search).then((found) => !!found);
    this.lanChecks.set(blaster, { sinceMs: performance.now(), answers });
    return answers;
  }

  /** It took a signal there, or did not answer to one. */
  noteLanResult(blaster: string, answered: boolean) {
    const look = { sinceMs: performance.now(), answers: Promise.resolve(true) };
    if (answered) this.lanChecks.set(blaster, look);
    else this.lanChecks.delete(blaster);
  }

  /** Whether a press has a chance to arrive. */
  canReach = async (blaster: string): Promise<boolean> =>
    !!this.isOnlineViaCloud(blaster) ||
    (await this.isOnLan(blaster)) ||
    this.isOnlineViaCloud(blaster) === undefined;

  /** How to speak with it on the home network. */
  findInfo(blaster: string): Partial<DeviceInfo> | undefined {
    const { remotes, index } = this.records;
    const listed = [...index().devices.values()].find(({ wd_id }) => wd_id === blaster);
    return remotes.value()?.devices?.[blaster] ?? [listed?.device_info].flat()[0];
  }

  private isOnline = () => this.local.getInternetStatus() !== 'offline';
}
