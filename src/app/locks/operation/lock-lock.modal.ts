import { afterNextRender, Component, computed, ElementRef, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { askFirst } from '../../core/dialogs/confirm-then';
import { closeModalWhenGone, modalCloser } from '../../core/dialogs/modal-opener';
import { homeRecords } from '../../core/homes/home-records';
import { restoreFocusOnViewChange } from '../../ui/restore-focus-on-view-change';
import { PageHeader } from '../../ui/page-header';
import { ShownLock } from '../frame/shown-lock';
import { PassageModes } from '../settings/passage-modes';
import { BluetoothRoad } from './bluetooth-road';
import { DongleRoad } from './dongle-road';
import { LockMenu } from './lock-menu';
import { LockMenus } from './lock-menus';
import { LockOperation } from './lock-operation';
import { LockReady } from './lock-ready';
import { LockState } from './lock-state';
import { OutsideBattery } from './outside-battery';
import { OutsideRoad } from './outside-road';

/** Locks and unlocks one door, by the road that leads to its lock, and holds the lock's settings. */
@Component({
  selector: 'page-lock-lock',
  imports: [IonButton, IonContent, LockMenu, LockOperation, LockReady, PageHeader, TranslatePipe],
  providers: [BluetoothRoad, DongleRoad, LockMenus, LockState, OutsideBattery, OutsideRoad],
  template: `
    <ui-page-header
      [title]="'LockLockPage.title' | translate"
      [subtitle]="lock.name()"
      [back]="false"
    >
      <ion-button class="text" (click)="dismiss()">{{ 'LockFrame.close' | translate }}</ion-button>
    </ui-page-header>
    @if (menus.page()) {
      <locks-menu (autoLock)="setAutoLock($event)" />
    } @else if (state.view().at === 'ready') {
      <ion-content class="narrow">
        <locks-ready (operate)="operate($event)" (openSettings)="menus.page.set('home')" />
      </ion-content>
    } @else {
      <locks-operation
        (tryBluetooth)="operate($event, true)"
        [canAskLock]="state.kind === 'outside' && outside.hasBluetooth"
        (askLock)="outside.askLock()"
        (openRemoteUnlock)="menus.openSettings('remoteUnlock')"
      />
    }
  `,
})
export class LockLockPage {
  protected readonly menus = inject(LockMenus);
  protected readonly state = inject(LockState);
  private readonly ask = askFirst();
  private readonly bluetooth = inject(BluetoothRoad);
  private readonly close = modalCloser();
  private readonly dongle = inject(DongleRoad);
  protected readonly lock = inject(ShownLock);
  protected readonly outside = inject(OutsideRoad);
  private readonly passage = inject(PassageModes);

  /** What was asked of the lock may still happen, or just has. */
  private readonly mayHappen = computed(
    () => !['ready', 'operated', 'failed'].includes(this.state.view().at),
  );

  constructor() {
    restoreFocusOnViewChange();
    // Which locks its dongle serves must be known.
    homeRecords(['devices'], this.state.kind === 'own' ? 0 : 60_000);
    closeModalWhenGone(this.lock.goneReason);
    if (this.state.kind === 'outside') {
      this.outside.open();
      void this.passage.tellAll();
    }
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    afterNextRender(() => {
      // The phone's back key does what the header's button does.
      const modal = nativeElement.closest('ion-modal');
      if (!modal) return;
      modal.canDismiss = (_result?: unknown, role?: string) => {
        if (role === 'backdrop') this.dismiss();
        return Promise.resolve(role !== 'backdrop');
      };
    });
  }

  protected operate(locked: boolean, isNearby = false) {
    const { dongle, outside, state } = this;
    // A second tap finds the first one at work.
    if (this.mayHappen()) return;
    if (state.kind === 'outside')
      return outside.usesGateway() && !isNearby
        ? outside.throughGateway(locked)
        : outside.fromNearby(locked);
    if (state.kind === 'own')
      return dongle.exists() && dongle.isChosen()
        ? dongle.operate(locked)
        : this.bluetooth.operate(locked);
  }

  protected setAutoLock(on: boolean) {
    if (this.menus.stepBack())
      void this.bluetooth.configure(JSON.stringify({ ALR: on ? '1' : '0' }));
  }

  protected dismiss() {
    if (this.menus.stepBack()) return;
    if (!this.mayHappen()) return void this.close(0);
    void this.ask(
      {
        head: 'LockLockPage.exit',
        text: 'LockLockPage.actionMightBeHappened',
        cancel: 'LockLockPage.wait',
        ok: 'LockLockPage.goBack',
      },
      // What has come to an end meanwhile is to be seen.
      () => this.mayHappen() && this.state.goBack(),
    );
  }
}
