/*
 * Opens the screen of a lock and the setup pages for locks and gateways, importing the code of
 * each only when it is asked for. The lock's screen gets an injector of its own, while a setup
 * page is opened by the step that leads to it.
 */
import { inject, Injector, Service } from '@angular/core';
import { modalOpener } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { LockVendorSdk } from '../platform/lock-vendor-sdk/lock-vendor-sdk';
import { SetupStep } from '../ui/setup/setup-step';
import { LOCK_PARAMS, LockParams, ShownLock } from './frame/shown-lock';

/** Opens the screens of locks. */
@Service()
export class LocksModals {
  private readonly open = modalOpener();
  private readonly parent = inject(Injector);
  private readonly lockSdk = inject(LockVendorSdk);
  private readonly say = inject(Say);

  async openLock(params: LockParams): Promise<void> {
    const { LockLockPage } = await import('./operation/lock-lock.modal');
    // ShownLock is not provided automatically, so each opened lock gets its own instance, which
    // reads these parameters when it is created.
    const providers = [{ provide: LOCK_PARAMS, useValue: params }, ShownLock];
    const injector = Injector.create({ parent: this.parent, providers });
    await this.open({ component: LockLockPage, injector });
  }

  /** Opens the setup of a third-party lock. */
  async addLock(from: SetupStep) {
    // Checked before the import, so without the SDK the user gets the alert and no page is loaded.
    if (!this.lockSdk.isAvailable) return this.say.alert('common.opps', 'NoPlugin.locks');
    const { AddTongTongPage } = await import('./setup/add-tong-tong.modal');
    await from.openNext(AddTongTongPage);
  }

  async addGateway(from: SetupStep) {
    if (!this.lockSdk.isAvailable) return this.say.alert('common.opps', 'NoPlugin.locks');
    const { AddTongGatewayPage } = await import('./setup/add-tong-gateway.modal');
    await from.openNext(AddTongGatewayPage);
  }
}
