import { Component, computed, DestroyRef, inject, input, signal, OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { flash, sync } from 'ionicons/icons';
import { WifiPasswords } from '../core/devices/wifi-passwords';
import { SmartConfigDevice } from '../core/model/device-type';
import { exclusiveRequest } from '../core/pages/exclusive-request';
import { timedAttempts } from '../core/pages/timed-attempt';
import { onAppEvent } from '../core/pages/on-app-event';
import { DataService } from '../core/rest/data.service';
import { BroadcastNetwork, SmartConfig } from '../platform/smart-config/smart-config';
import { Wifi } from '../platform/wifi/wifi';
import { ActionButton } from '../ui/action-button';
import { SetupFrame } from '../ui/setup/setup-frame';
import { SetupIcon } from '../ui/setup/setup-icon';
import { SetupStep } from '../ui/setup/setup-step';
import { SetupView } from '../ui/setup/setup-view';
import { UnregisteredDevices } from './unregistered-devices';
import { NewDevice } from './new-device';
import { ConfirmationList } from './confirmation-list';
import { confirmations } from './confirmations';

const broadcastTimeoutMs = 240_000;

/** Headings and texts of failures. */
const failures = {
  notFound: ['FlashModeTwoPage.failed', 'FlashModeTwoPage.checkDevice'],
  notReported: ['FlashModeTwoPage.failed', 'FlashModeTwoPage.checkInternet'],
  notConfirmed: ['FlashModeTwoPage.failed', 'FlashModeTwoPage.checkDevice'],
  wifiChanged: ['FlashModeTwoPage.wifiChanged', 'FlashModeTwoPage.wifiChangedText'],
} as const;
const progress = { broadcasting: 20, reporting: 50, confirming: 75 };

const toNewDevice = (device: SmartConfigDevice): NewDevice => ({
  device: device.device_id,
  type: device.device_Type,
  wubo_device_id: device.wubo_device_id,
  cs: device.cs,
});

/** Broadcasts the Wi-Fi's password to new devices, and waits until they identify themselves. */
@Component({
  selector: 'app-flash-mode-two',
  imports: [
    ActionButton,
    IonButton,
    ConfirmationList,
    SetupFrame,
    SetupIcon,
    SetupView,
    TranslatePipe,
  ],
  template: `
    <ui-setup-frame
      [step]="step"
      [title]="'FlashModeTwoPage.title' | translate"
      [back]="!!failure()"
      [cancel]="leave"
      [progress]="progress()"
      [nextLabel]="canContinue() ? ('common.next' | translate) : ''"
      (next)="goToCreateSboard2()"
    >
      @if (failure(); as failure) {
        <ui-setup-view
          illustration="failed"
          [heading]="failures[failure][0] | translate"
          [text]="failures[failure][1] | translate"
        >
          @if (failure === 'notFound') {
            <ion-button fill="clear" (click)="step.back('DIE')">
              {{ 'FlashModeTwoPage.howToCheck' | translate }}
            </ion-button>
          }
          @if (failure === 'notReported') {
            <ui-action-button
              [label]="'FlashModeTwoPage.tryAgain' | translate"
              (click)="report()"
            />
          } @else {
            <ui-action-button
              [label]="'FlashModeTwoPage.goBack' | translate"
              (click)="step.closeAll()"
            />
          }
        </ui-setup-view>
      } @else if (phase() === 'confirming') {
        <onboarding-confirmation-list [confirmations]="confirmations" />
      } @else {
        @let isBroadcasting = phase() === 'broadcasting';
        <ui-setup-view
          [heading]="
            (isBroadcasting ? 'FlashModeTwoPage.broadcasting' : 'FlashModeTwoPage.confirming')
              | translate
          "
        >
          <ui-setup-icon drawing [icon]="isBroadcasting ? icons.flash : icons.sync" />
        </ui-setup-view>
      }
    </ui-setup-frame>
  `,
  styles: `
    ui-action-button {
      margin-top: var(--space-6);
    }
    ion-button {
      margin-top: var(--space-4);
    }
  `,
})
export class FlashModeTwoPage implements OnInit {
  /** Contains the password as devices expect it. */
  readonly network = input.required<BroadcastNetwork>();
  /** As the user entered it. */
  readonly password = input.required<string>();
  readonly no_of_devices = input.required<number>();
  protected readonly step = new SetupStep();
  protected readonly icons = { flash, sync };
  protected readonly failures = failures;
  protected readonly confirmations = confirmations((device) =>
    this.unregistered.add(this.step.homeId, toNewDevice(device)),
  );
  protected readonly phase = signal<keyof typeof progress | keyof typeof failures>('broadcasting');
  protected readonly failure = computed(() => {
    const phase = this.phase();
    if (phase !== 'confirming') return phase in failures ? (phase as keyof typeof failures) : null;
    return this.confirmations.isOver() && !this.confirmations.confirmed().length
      ? 'notConfirmed'
      : null;
  });
  protected readonly canContinue = computed(
    () =>
      this.phase() === 'confirming' &&
      this.confirmations.isOver() &&
      this.confirmations.confirmed().length > 0,
  );
  protected readonly progress = computed(() => {
    if (this.failure()) return -100;
    return this.canContinue() ? 100 : progress[this.phase() as keyof typeof progress];
  });
  private readonly ds = inject(DataService);
  private readonly unregistered = inject(UnregisteredDevices);
  private readonly passwords = inject(WifiPasswords);
  private readonly reporting = exclusiveRequest();
  private readonly smartConfig = inject(SmartConfig);
  private readonly startAttempt = timedAttempts();
  private readonly wifi = inject(Wifi);
  private joinedAddresses: string[] | undefined;

  constructor() {
    const check = () => void this.checkCurrentWifi();
    onAppEvent('__nchanged', check);
    onAppEvent('__resumed', check);
    inject(DestroyRef).onDestroy(() => {
      if (!this.joinedAddresses) this.stopBroadcast();
    });
  }

  protected readonly leave = () => this.step.confirmExit(undefined, 'common.mustReset');

  ngOnInit() {
    this.broadCastWifiData();
  }

  /** Devices that join late are accepted even after the failure is shown. */
  private broadCastWifiData() {
    const attempt = this.startAttempt();
    const showNotFound = () => {
      if (this.phase() === 'broadcasting') this.phase.set('notFound');
    };
    attempt.after(broadcastTimeoutMs, () => {
      showNotFound();
      this.stopBroadcast();
    });
    const onJoined = attempt.ifCurrent((addresses: string[]) => {
      this.joinedAddresses = addresses;
      this.passwords.save(this.network().ssid, this.password());
      attempt.end();
      this.stopBroadcast();
      this.report();
    });
    const onError = attempt.ifCurrent((error: unknown) => {
      console.info('No device responded to the broadcast', error);
      showNotFound();
    });
    this.smartConfig.start(this.network(), this.no_of_devices()).then(onJoined, onError);
  }

  private stopBroadcast() {
    this.smartConfig
      .stop()
      .catch((error: unknown) => console.info('The broadcast was not stopped', error));
  }

  /** Reports the joined devices to the cloud, which returns how they will identify themselves. */
  protected report() {
    if (this.reporting.busy()) return;
    const { step, joinedAddresses: device_ids = [] } = this;
    this.phase.set('reporting');
    const onDevices = this.startAttempt().ifCurrent((devices: SmartConfigDevice[]) => {
      this.phase.set(devices.length ? 'confirming' : 'notFound');
      if (devices.length) this.confirmations.waitFor(devices);
    });
    this.reporting.send<SmartConfigDevice[]>(
      (ok, err) => this.ds.postSmartConfigInit({ device_ids, home_id: step.homeId }, ok, err),
      onDevices,
      () => this.phase.set('notReported'),
    );
  }

  /** Devices join the phone's network: on another one they could not be found. */
  private async checkCurrentWifi() {
    const { bssid: expected } = this.network();
    const isAway = await this.wifi.getCurrentNetwork().then(
      ({ bssid }) => !!expected && bssid !== expected,
      (failure: unknown) => failure instanceof Error && failure.message === 'WIFI_NOT_ENABLED',
    );
    if (isAway && this.phase() === 'broadcasting') this.phase.set('wifiChanged');
  }

  protected async goToCreateSboard2() {
    const { Createsboard2Page } = await import('./createsboard2.modal');
    const devices = this.confirmations.confirmed().map(toNewDevice);
    await this.step.openNext(Createsboard2Page, { devices, flash_mode: true, can_go_back: false });
  }
}
