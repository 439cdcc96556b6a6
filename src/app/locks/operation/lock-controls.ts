/*
 * Draws the status bar, the two command buttons and, where there is a choice, a toggle for the
 * channel. Taps on the buttons leave through outputs, so that the page decides which channel
 * carries a command. The toggles instead write straight into the channel services; the lock page
 * provides these and consults the same instances at the next command. Much of what is drawn
 * depends on whether the lock's kind is 'own'.
 */
import { Component, inject, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import {
  bluetooth,
  lockClosed,
  lockOpen,
  refreshOutline,
  settingsOutline,
  wifi,
} from 'ionicons/icons';
import { BatteryGauge } from '../../ui/battery-gauge';
import { DongleLockChannel } from './dongle-lock-channel';
import { LockOperationState } from './lock-operation-state';
import { ThirdPartyLockBattery } from './third-party-lock-battery';
import { ThirdPartyLockChannel } from './third-party-lock-channel';

/** The door with its lock and unlock buttons, and the choice of channel. */
@Component({
  selector: 'locks-controls',
  imports: [BatteryGauge, IonIcon, IonItem, IonList, IonSpinner, IonToggle, TranslatePipe],
  template: `
    <div class="bar">
      @if (isOwn) {
        @if (dongleChannel.isOnline()) {
          <ion-icon
            class="online"
            role="img"
            [icon]="icons.wifi"
            [attr.aria-label]="'LockLockPage.reachable' | translate"
          />
        } @else {
          <img
            src="assets/img/no-signal.svg"
            width="26"
            height="26"
            [alt]="'LockLockPage.unreachable' | translate"
          />
        }
      } @else {
        @let level = battery.level();
        @if (battery.isReadable) {
          <ui-battery-gauge
            [level]="level ?? 0"
            [label]="
              level === null
                ? ('LockLockPage.batteryStatus' | translate)
                : ('LockLockPage.batteryLevel' | translate: { level })
            "
          />
        }
        @if (battery.isReading()) {
          <ion-spinner [attr.aria-label]="'common.loading' | translate" />
        } @else if (level === null && battery.isReadable) {
          <button
            type="button"
            [attr.aria-label]="'LockLockPage.readBattery' | translate"
            (click)="battery.read()"
          >
            <ion-icon aria-hidden="true" [icon]="icons.refreshOutline" />
          </button>
        } @else if (level) {
          <span aria-hidden="true">{{ level }}%</span>
        }
      }
      <button
        type="button"
        class="settings"
        [attr.aria-label]="'LockLockPage.settings' | translate"
        (click)="openSettings.emit()"
      >
        <ion-icon aria-hidden="true" [icon]="icons.settingsOutline" />
      </button>
    </div>
    <img class="door" src="assets/img/door.svg" alt="" />
    <div class="commands">
      <button type="button" class="lock" (click)="operate.emit(true)">
        <ion-icon aria-hidden="true" [icon]="icons.lockClosed" />
        {{ 'LockLockPage.lock' | translate }}
      </button>
      <button type="button" class="unlock" (click)="operate.emit(false)">
        <ion-icon aria-hidden="true" [icon]="icons.lockOpen" />
        {{ 'LockLockPage.unlock' | translate }}
      </button>
    </div>
    @if (isOwn && dongleChannel.exists()) {
      <ion-list>
        <ion-item>
          <ion-toggle
            [checked]="dongleChannel.isSelected()"
            (ionChange)="dongleChannel.isSelected.set($event.detail.checked)"
            >{{ 'LockLockPage.useDongle' | translate }}</ion-toggle
          >
        </ion-item>
      </ion-list>
    } @else if (!isOwn && thirdPartyChannel.hasGateway() && thirdPartyChannel.hasBluetooth) {
      <ion-list>
        <ion-item>
          <ion-icon slot="start" aria-hidden="true" [icon]="icons.bluetooth" />
          <ion-toggle
            [checked]="thirdPartyChannel.prefersBluetooth()"
            (ionChange)="thirdPartyChannel.prefersBluetooth.set($event.detail.checked)"
            >{{ 'LockLockPage.useBluetooth' | translate }}</ion-toggle
          >
        </ion-item>
      </ion-list>
    }
  `,
  styleUrl: './lock-controls.scss',
})
export class LockControls {
  /** True to lock. */
  readonly operate = output<boolean>();
  /**
   * The page answers by setting the settings page to 'home', which takes these controls off the
   * screen.
   */
  readonly openSettings = output();
  /**
   * A template reaches only members of its class, so the imported icons have to be repeated here.
   */
  protected readonly icons = {
    bluetooth,
    lockClosed,
    lockOpen,
    refreshOutline,
    settingsOutline,
    wifi,
  };
  /**
   * Used only when isOwn is false. With a level of null, a readable battery has its gauge at 0
   * under a label without a number, and a button offers to read the level unless a reading is
   * under way. A level of 80 gives the text 80% and the same number in the gauge's label.
   */
  protected readonly battery = inject(ThirdPartyLockBattery);
  /**
   * Used only when isOwn is true. The toggle needs exists(), and the page checks exists() along
   * with isSelected(), so a selection counts for nothing without a dongle.
   */
  protected readonly dongleChannel = inject(DongleLockChannel);
  /**
   * Its toggle appears only if the lock has both a gateway and Bluetooth, since with just one of
   * them there is nothing to choose.
   */
  protected readonly thirdPartyChannel = inject(ThirdPartyLockChannel);
  /**
   * Read once, as the kind is fixed when the state is created. An undefined kind, of an
   * unsupported vendor, counts as not own and gets the other branches of the template.
   */
  protected readonly isOwn = inject(LockOperationState).kind === 'own';
}
