import { Service } from '@angular/core';
import { notAvailable } from '../core/dialogs/not-available';
import { OtherDevice } from '../core/model/device';
import { LockRecord } from '../core/model/lock';
import { SetupStep } from '../ui/setup-step';

/** Opens the screens of locks. */
@Service()
export class LocksModals {
  private readonly notAvailable = notAvailable();

  /** Some locks are operated through one of the gateways. */
  openLock = (_opened: { mac_id: string; lock_obj: LockRecord; gateway_list: OtherDevice[] }) =>
    this.notAvailable();

  /** The steps by which a lock and a gateway of the outside platform get into the home. */
  addLock = (_from: SetupStep) => this.notAvailable();
  addGateway = (_from: SetupStep) => this.notAvailable();
}
