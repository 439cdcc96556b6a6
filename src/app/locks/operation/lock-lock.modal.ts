/*
 * Hosts one lock's screen and sends each command down one channel. Its providers create the
 * channels and the states anew for each opened page, and the child components share them. The
 * template puts the settings first, then the controls while the view is 'ready', and the progress
 * for other phases. Commands from the controls and retries from the progress meet in operate();
 * the page learns how they fare from the state's view, not from a return value.
 */
import { Component, computed, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { confirmDialog } from '../../core/dialogs/confirm-dialog';
import { closeModalWhenGone, modalCloser, onModalBackKey } from '../../core/dialogs/modal-opener';
import { Say } from '../../core/dialogs/say.service';
import { homeRecords } from '../../core/homes/home-records';
import { restoreFocusOnViewChange } from '../../ui/restore-focus-on-view-change';
import { PageHeader } from '../../ui/page-header';
import { ShownLock } from '../frame/shown-lock';
import { PassageModeStore } from '../settings/passage-mode-store';
import { BluetoothLockChannel } from './bluetooth-lock-channel';
import { DongleLockChannel } from './dongle-lock-channel';
import { LockSettings } from './lock-settings';
import { LockSettingsState } from './lock-settings-state';
import { LockProgress } from './lock-progress';
import { LockControls } from './lock-controls';
import { LockOperationState } from './lock-operation-state';
import { ThirdPartyLockBattery } from './third-party-lock-battery';
import { ThirdPartyLockChannel } from './third-party-lock-channel';

/** Locks and unlocks a door, and opens the lock's settings. */
@Component({
  selector: 'page-lock-lock',
  imports: [
    IonButton,
    IonContent,
    LockSettings,
    LockProgress,
    LockControls,
    PageHeader,
    TranslatePipe,
  ],
  providers: [
    BluetoothLockChannel,
    DongleLockChannel,
    LockSettingsState,
    LockOperationState,
    ThirdPartyLockBattery,
    ThirdPartyLockChannel,
  ],
  template: `
    <ui-page-header
      [title]="'LockLockPage.title' | translate"
      [subtitle]="lock.name()"
      [back]="false"
    >
      <ion-button class="text" (click)="dismiss()">{{ 'LockFrame.close' | translate }}</ion-button>
    </ui-page-header>
    @if (settings.page()) {
      <locks-settings (autoLock)="setAutoLock($event)" />
    } @else if (state.view().phase === 'ready') {
      <ion-content class="narrow">
        <locks-controls (operate)="operate($event)" (openSettings)="settings.page.set('home')" />
      </ion-content>
    } @else {
      <locks-progress
        (tryBluetooth)="operate($event, true)"
        [canReadLockState]="state.kind === 'third-party' && thirdPartyChannel.hasBluetooth"
        (readLockState)="thirdPartyChannel.readLockState()"
        (openRemoteUnlock)="settings.openSettings('remoteUnlock')"
      />
    }
  `,
})
export class LockLockPage {
  protected readonly settings = inject(LockSettingsState);
  protected readonly state = inject(LockOperationState);
  private readonly confirm = confirmDialog();
  /**
   * Carries commands to own locks and the auto-lock setting; a third-party lock is operated over
   * Bluetooth by thirdPartyChannel instead.
   */
  private readonly bluetoothChannel = inject(BluetoothLockChannel);
  private readonly close = modalCloser();
  private readonly dongleChannel = inject(DongleLockChannel);
  protected readonly lock = inject(ShownLock);
  protected readonly thirdPartyChannel = inject(ThirdPartyLockChannel);
  private readonly passageModes = inject(PassageModeStore);
  private readonly say = inject(Say);

  /** Whether a command is in progress, or settings have just been sent. */
  private readonly isOperating = computed(
    () => !['ready', 'operated', 'failed'].includes(this.state.view().phase),
  );

  /**
   * Sending the pending passage modes is not awaited, so that it does not hold up the screen.
   * Locks of another kind skip both third-party steps.
   */
  constructor() {
    restoreFocusOnViewChange();
    // Needed to know which locks the dongle serves.
    homeRecords(['devices'], this.state.kind === 'own' ? 0 : 60_000);
    // Passes goneReason uncalled, not its present value, so that the loss of the lock can be
    // noticed while the page is open.
    closeModalWhenGone(this.lock.goneReason);
    if (this.state.kind === 'third-party') {
      this.thirdPartyChannel.prepare();
      void this.passageModes.sendPending();
    }
    // Acts like the header's button.
    onModalBackKey(() => this.dismiss());
  }

  /**
   * The parameter viaBluetooth matters only for third-party locks, where it overrules the gateway:
   * after a failed unlock through the gateway, the retry button leads to operate(false, true) and
   * so to operateViaBluetooth(false). A lock of undefined kind gets no command. After
   * state.goBack() the view is 'ready' although a command may still run, so a new one is let
   * through.
   */
  protected operate(locked: boolean, viaBluetooth = false) {
    const { dongleChannel, thirdPartyChannel, state } = this;
    // Ignore a double tap.
    if (this.isOperating()) return;
    if (state.kind === 'third-party')
      return thirdPartyChannel.usesGateway() && !viaBluetooth
        ? thirdPartyChannel.operateViaGateway(locked)
        : thirdPartyChannel.operateViaBluetooth(locked);
    // A selected dongle that does not exist falls back to Bluetooth.
    if (state.kind === 'own')
      return dongleChannel.exists() && dongleChannel.isSelected()
        ? dongleChannel.operate(locked)
        : this.bluetoothChannel.operate(locked);
  }

  protected setAutoLock(on: boolean) {
    // The template shows the settings ahead of any progress, so a step back comes first. Without
    // such a step nothing is sent.
    if (!this.settings.goBack()) return;
    const name = on ? 'LockLockPage.enableAutoLock' : 'LockLockPage.disableAutoLock';
    // Switching on sends {"ALR":"1"}, with the digit as a string.
    void this.bluetoothChannel.configure(
      JSON.stringify({ ALR: on ? '1' : '0' }),
      this.say.translate(name),
    );
  }

  /**
   * Each call goes back by one stage: first within the settings, then out of the page or, during a
   * command, only to the controls and after a confirmation. That last case neither closes the page
   * nor stops the command, whose next phase brings the progress back.
   */
  protected async dismiss() {
    if (this.settings.goBack()) return;
    if (!this.isOperating()) return void this.close(0);
    const isConfirmed = await this.confirm({
      head: 'LockLockPage.exit',
      text: 'LockLockPage.actionMightBeHappened',
      cancel: 'LockLockPage.wait',
      ok: 'LockLockPage.goBack',
    });
    // If the operation has ended meanwhile, its result stays visible.
    if (isConfirmed && this.isOperating()) this.state.goBack();
  }
}
