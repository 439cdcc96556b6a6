import { Service } from '@angular/core';
import { failureOf } from '../requests';
import { outbox } from '../records/outbox';

/**
 * Sends the secrets of devices that were set up again to the cloud, which needs them to reach the device.
 */
@Service()
export class DeviceSecrets {
  private readonly outbox = outbox<string>('wubo_untoldSecrets', (ds, device_id, cs) =>
    failureOf((ok, err) => ds.postUpdateDeviceCs({ cs, device_id }, ok, err)),
  );

  readonly put = this.outbox.put;
  /** Not needed after the device was added to a home: that request contains the secret. */
  readonly remove = this.outbox.remove;
  readonly send = this.outbox.send;
  readonly flush = this.outbox.flush;
}
