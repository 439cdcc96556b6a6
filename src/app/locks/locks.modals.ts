import { inject, Injector, Service } from '@angular/core';
import { modalOpener } from '../core/dialogs/modal-opener';
import { notAvailable } from '../core/dialogs/not-available';
import { SetupStep } from '../ui/setup-step';
import { OPENED_LOCK, OpenedLock } from './opened-lock';

/** Opens the screens of locks. */
@Service()
export class LocksModals {
  private readonly notAvailable = notAvailable();

  private readonly open = modalOpener();
  private readonly parent = inject(Injector);

  /** Some locks are operated through one of the gateways. */
  async openLock(opened: OpenedLock): Promise<void> {
    const { LockLockPage } = await import('./lock-lock.modal');
    const providers = [{ provide: OPENED_LOCK, useValue: opened }];
    const injector = Injector.create({ parent: this.parent, providers });
    await this.open({ component: LockLockPage, injector });
  }

  /** The steps by which a lock and a gateway of the outside platform get into the home. */
  addLock = (_from: SetupStep) => this.notAvailable();
  addGateway = (_from: SetupStep) => this.notAvailable();
}
