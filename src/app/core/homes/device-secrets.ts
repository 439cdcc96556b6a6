import { inject, Service } from '@angular/core';
import { whenOnline } from '../pages/when-online';
import { failureOf } from '../requests';
import { DataService } from '../rest/data.service';
import { mayPass, pauseMs } from '../rest/next-attempt';
import { LocalService } from '../storage/local.service';
import { Secrets } from '../storage/secrets';

/**
 * The new secrets by which devices prove themselves since they were set up again. A home cannot use its
 * device without, so the phone keeps each of them until the cloud has heard it, also over a restart.
 */
@Service()
export class DeviceSecrets {
  private readonly ds = inject(DataService).background;
  private readonly local = inject(LocalService);
  private readonly secrets = inject(Secrets);
  private failures = 0;
  private next?: ReturnType<typeof setTimeout>;

  constructor() {
    whenOnline(() => void this.tellAll());
  }

  /** `device` is the device's own id. */
  keep(device: string, cs: string) {
    this.secrets.set('wubo_untoldSecrets', { ...this.untold(), [device]: cs });
  }

  /** It has got a home anew, and the cloud its secret with that. */
  forget(device: string) {
    const { [device]: _, ...others } = this.untold();
    this.secrets.set('wubo_untoldSecrets', others);
  }

  /** Answers whether the cloud has heard it. */
  async tell(device: string): Promise<boolean> {
    const cs = this.untold()[device];
    if (!cs) return true;
    const failure = await failureOf((ok, err) =>
      this.ds.postUpdateDeviceCs({ cs, device_id: device }, ok, err),
    );
    if (failure && ![403, 404].includes(failure.status)) {
      if (mayPass(failure)) this.tryAgain();
      return false;
    }
    // Refused so, it belongs to a device that is no longer the user's.
    if (this.untold()[device] === cs) this.forget(device);
    return !failure;
  }

  /** Tells what was left over. */
  async tellAll() {
    if (!this.local.getToken()) return;
    const told = await Promise.all(Object.keys(this.untold()).map((device) => this.tell(device)));
    if (told.every(Boolean)) this.failures = 0;
  }

  /** While the cloud is away, its return counts. */
  private tryAgain() {
    clearTimeout(this.next);
    if (this.local.getInternetStatus() === 'offline') return;
    this.next = setTimeout(() => void this.tellAll(), pauseMs(this.failures++));
  }

  private untold = () => this.secrets.get('wubo_untoldSecrets') ?? {};
}
