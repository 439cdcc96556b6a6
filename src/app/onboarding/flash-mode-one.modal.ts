import { Component, inject, input, signal, OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonList } from '@ionic/angular/ion-list';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { checkmarkCircle, closeCircle, refresh, wifi } from 'ionicons/icons';
import { AppConstants } from '../core/brand/app-constants';
import { confirmDialog } from '../core/dialogs/confirm-dialog';
import { Say } from '../core/dialogs/say.service';
import { WifiPasswords } from '../core/devices/wifi-passwords';
import { DeviceType } from '../core/model/device-type';
import { latestOnly, exclusiveAction } from '../core/pages/exclusive-request';
import { onAppEvent } from '../core/pages/on-app-event';
import { suspendOfflineScreen } from '../core/rest/cloud-connection';
import { DataService } from '../core/rest/data.service';
import { answerOf } from '../core/requests';
import { Wifi, WifiNetwork } from '../platform/wifi/wifi';
import { ActionButton } from '../ui/action-button';
import { Field } from '../ui/field';
import { Select } from '../ui/select';
import { SetupFrame } from '../ui/setup/setup-frame';
import { SetupIcon } from '../ui/setup/setup-icon';
import { SetupStep } from '../ui/setup/setup-step';
import { SetupView } from '../ui/setup/setup-view';
import { ShowPassword } from '../ui/show-password';
import { locationPermissionRequester } from './location-permission-requester';

const MAX_NO_OF_DEVICES = 10;

/** Asks which Wi-Fi new devices should join, and how many there are. */
@Component({
  selector: 'app-flash-mode-one',
  imports: [
    ActionButton,
    Field,
    IonButton,
    IonCheckbox,
    IonIcon,
    IonList,
    IonSpinner,
    Select,
    SetupFrame,
    SetupIcon,
    SetupView,
    ShowPassword,
    TranslatePipe,
  ],
  template: `
    <ui-setup-frame
      [step]="step"
      [title]="'FlashModeOnePage.title' | translate"
      [nextLabel]="wifiStatus() === 'on' && ssid() ? ('common.next' | translate) : ''"
      (next)="routerSelect()"
    >
      @if (wifiStatus() === 'off') {
        <ui-setup-view [heading]="'FlashModeOnePage.noNetwork' | translate">
          <ui-setup-icon drawing status="failed" [icon]="icons.wifi" />
          <ui-action-button
            [label]="'FlashModeOnePage.tryAgain' | translate"
            (click)="startWifiScan()"
          />
        </ui-setup-view>
      } @else {
        <ui-setup-view
          [heading]="'FlashModeOnePage.connect' | translate"
          [text]="'FlashModeOnePage.switch' | translate"
        >
          <div drawing class="bands">
            <span class="right">
              <ion-icon aria-hidden="true" [icon]="icons.checkmarkCircle" />
              {{ 'FlashModeOnePage.right' | translate }}
            </span>
            <span class="wrong">
              <ion-icon aria-hidden="true" [icon]="icons.closeCircle" />
              {{ 'FlashModeOnePage.wrong' | translate }}
            </span>
          </div>
        </ui-setup-view>
        @if (wifiStatus() === 'loading') {
          <p class="fetching" role="status">
            <ion-spinner aria-hidden="true" />
            {{ 'FlashModeOnePage.fetching' | translate }}
          </p>
          <ion-button fill="clear" expand="block" (click)="startWifiScan()">
            <ion-icon slot="start" aria-hidden="true" [icon]="icons.refresh" />
            {{ 'FlashModeOnePage.rescan' | translate }}
          </ion-button>
        } @else {
          <ion-list>
            <ui-field [label]="'FlashModeOnePage.ssid' | translate" [(value)]="ssid" />
            <ui-field
              enterKeyHint="done"
              [type]="isPasswordVisible() ? 'text' : 'password'"
              [label]="'FlashModeOnePage.password' | translate"
              [(value)]="password"
            />
          </ion-list>
          <ui-show-password
            [label]="'common.seePassword' | translate"
            [(shown)]="isPasswordVisible"
          />
          @if (!isCamera()) {
            <ion-checkbox
              labelPlacement="end"
              justify="start"
              [checked]="custom_no_of_devices()"
              (ionChange)="custom_no_of_devices.set($event.detail.checked)"
              >{{ 'FlashModeOnePage.several' | translate }}</ion-checkbox
            >
            @if (custom_no_of_devices()) {
              <ion-list>
                <ui-select
                  [label]="'FlashModeOnePage.count' | translate"
                  [choices]="counts"
                  [value]="no_of_devices()"
                  (chosen)="no_of_devices.set($event)"
                />
              </ion-list>
            }
          }
        }
      }
    </ui-setup-frame>
  `,
  styleUrl: './flash-mode-one.scss',
})
export class FlashModeOnePage implements OnInit {
  readonly device_details = input.required<DeviceType>();
  protected readonly step = new SetupStep();
  protected readonly icons = { checkmarkCircle, closeCircle, refresh, wifi };
  protected readonly counts = Array.from({ length: MAX_NO_OF_DEVICES }, (_, index) => ({
    label: String(index + 1),
    value: index + 1,
  }));
  /** Whether the phone has a Wi-Fi connection; "on" even if it does not reveal the name. */
  protected readonly wifiStatus = signal<'loading' | 'off' | 'on'>('loading');
  protected readonly ssid = signal('');
  protected readonly password = signal('');
  protected readonly isPasswordVisible = signal(false);
  protected readonly custom_no_of_devices = signal(false);
  protected readonly no_of_devices = signal(1);
  private readonly requestPermission = locationPermissionRequester();
  private readonly confirm = confirmDialog();
  private readonly ds = inject(DataService);
  private readonly latestOnly = latestOnly();
  private readonly passwords = inject(WifiPasswords);
  private readonly say = inject(Say);
  private readonly wifi = inject(Wifi);
  private currentNetwork: WifiNetwork | undefined;
  private permission: Promise<void> | undefined;

  constructor() {
    // A change counts from the start, also while the permission is being requested.
    const refresh = () =>
      this.step.isOnTop() && this.readNetwork(this.permission?.catch(() => undefined));
    onAppEvent('__nchanged', refresh);
    onAppEvent('__resumed', refresh);
    // This page and the following ones explain what to do without Wi-Fi.
    suspendOfflineScreen();
  }

  ngOnInit() {
    void this.startWifiScan();
  }

  protected isCamera = () =>
    this.device_details().third_party_device_type === AppConstants.THIRD_PARTY_DEVICE_TYPES.Ty;

  /** Reads the phone's current Wi-Fi after requesting the permission. */
  protected startWifiScan = () => this.readNetwork((this.permission = this.requestPermission()));

  private async readNetwork(permission?: Promise<void>) {
    const onResult = this.latestOnly((network?: WifiNetwork, failure?: unknown) => {
      const isOff = failure instanceof Error && failure.message === 'WIFI_NOT_ENABLED';
      this.wifiStatus.set(isOff ? 'off' : 'on');
      if (network) this.applyNetwork(network);
      else if (!isOff) console.info('The phone does not reveal its Wi-Fi', failure);
    });
    try {
      await permission;
      onResult(await this.wifi.getCurrentNetwork());
    } catch (failure) {
      onResult(undefined, failure);
    }
  }

  /** Keeps the user's input until the phone changes networks. */
  private applyNetwork(network: WifiNetwork) {
    const { currentNetwork } = this;
    this.currentNetwork = network;
    if (currentNetwork?.ssid === network.ssid) return;
    if (this.ssid() !== network.ssid) this.password.set('');
    this.ssid.set(network.ssid);
    const savedPassword = this.passwords.getSaved(network.ssid);
    if (savedPassword) this.password.set(savedPassword);
    if (currentNetwork) this.checkFor5GNetwork();
  }

  /** Whether devices can use the network, judging by its name. Tells the user if not. */
  private checkFor5GNetwork(): boolean {
    const ssid = this.ssid().trim();
    if (!ssid) this.say.alert('FlashModeOnePage.noWifi', 'FlashModeOnePage.noWifiText');
    if (!/5(g| ?ghz)$/i.test(ssid)) return !!ssid;
    void this.offerWifiSettings();
    return false;
  }

  private async offerWifiSettings() {
    const isUnsure = await this.confirm({
      head: 'FlashModeOnePage.is5G',
      text: 'FlashModeOnePage.is5GText',
      cancel: 'FlashModeOnePage.sure',
      ok: 'FlashModeOnePage.notSure',
    });
    if (isUnsure)
      await this.wifi.openSettings().catch(({ message }: Error) => this.say.longToast(message));
  }

  protected readonly routerSelect = exclusiveAction(async () => {
    const password = this.passwords.trimAndCheck(this.password());
    if (password === undefined) return;
    this.password.set(password);
    // Spaces around a name are typing errors.
    this.ssid.update((ssid) => ssid.trim());
    if (!this.checkFor5GNetwork()) return;
    if (!(await this.passwords.confirm())) return;
    await this.goToNextStep({
      ssid: this.ssid(),
      bssid: this.currentNetwork?.bssid ?? '',
      password,
    });
  });

  private async goToNextStep(network: WifiNetwork & { password: string }) {
    const result = await (this.isCamera() ? this.pairCamera(network) : this.broadcast(network));
    if (result === 'DIE') return this.step.back(0);
    // The phone may have changed networks meanwhile.
    if (result === 0) void this.readNetwork();
  }

  private async pairCamera(network: { ssid: string; password: string }) {
    const { PairCameraPage } = await import('./pair-camera.modal');
    return this.step.openNext(PairCameraPage, { network });
  }

  private async broadcast(network: WifiNetwork & { password: string }) {
    const encodedPassword = await this.encodePassword(network.password);
    if (encodedPassword === undefined) return undefined;
    const { FlashModeTwoPage } = await import('./flash-mode-two.modal');
    return this.step.openNext(FlashModeTwoPage, {
      network: { ...network, password: encodedPassword },
      password: network.password,
      no_of_devices: this.custom_no_of_devices() ? this.no_of_devices() : 1,
    });
  }

  /** The password as devices expect it; undefined after a failure, which the user has been told. */
  private encodePassword = (pass: string) =>
    answerOf<string>((ok, err) =>
      this.ds.postSmartConfigGetPass({ pass }, ({ epass }) => ok(epass), err),
    );
}
