import { Service } from '@angular/core';
import { failureOf } from '../requests';
import { outbox } from './outbox';

/**
 * The new secrets by which devices prove themselves since they were set up again, by the devices' own
 * ids. A home cannot use its device without.
 */
@Service()
export class DeviceSecrets {
  private readonly outbox = outbox<string>('wubo_untoldSecrets', (ds, device_id, cs) =>
    failureOf((ok, err) => ds.postUpdateDeviceCs({ cs, device_id }, ok, err)),
  );

  readonly put = this.outbox.put;
  /** It has got a home anew, and the cloud its secret with that. */
  readonly remove = this.outbox.remove;
  readonly send = this.outbox.send;
  readonly flush = this.outbox.flush;
}
