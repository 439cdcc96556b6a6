import { Component, computed, inject, input, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { barcodeOutline, helpOutline, keypadOutline } from 'ionicons/icons';
import { AppConstants } from '../core/brand/app-constants';
import { deviceTypeName } from '../core/devices/device-type-name';
import { AlertService } from '../core/dialogs/alert.service';
import { Say } from '../core/dialogs/say.service';
import { latestOnly } from '../core/pages/exclusive-request';
import { suspendOfflineScreen } from '../core/rest/cloud-connection';
import { BarcodeScanner } from '../platform/barcode-scanner/barcode-scanner';
import { SetupFrame } from '../ui/setup/setup-frame';
import { SetupStep } from '../ui/setup/setup-step';
import { SetupView } from '../ui/setup/setup-view';
import { cutOffSetups } from './cut-off-setups';
import { catalogueOf } from './device-catalogue';
import { deviceCheck, ExistingDevice } from './device-check';
import { JoinedDevices } from './joined-devices';
import { ChosenType, NewDevice, unknownId } from './new-device';

const { WUBO_DEVICE_AUTH_TYPES: AUTH, WUBO_DEVICE_CONNECTIVITY_TYPES: CONNECTIVITY } = AppConstants;

/** A device as the user named it. */
interface Named {
  id: string;
  pin: string | undefined;
  known: ExistingDevice | undefined;
}

/** Which device is to be added: its code is scanned or its id typed, and the cloud asked about it. */
@Component({
  selector: 'page-createsboard',
  imports: [IonIcon, SetupFrame, SetupView, TranslatePipe],
  template: `
    <ui-setup-frame
      [step]="step"
      [title]="'CreatesboardPage.title' | translate"
      [back]="named() ? choose : true"
      [nextLabel]="'common.next' | translate"
      [canContinue]="!!named()"
      (next)="goToNextPage(named())"
    >
      @if (named(); as device) {
        <ui-setup-view [heading]="'CreatesboardPage.deviceID' | translate">
          <p class="id">{{ device.id }}</p>
        </ui-setup-view>
      } @else {
        <ui-setup-view
          [heading]="
            (withPin() ? 'CreatesboardPage.provideBoth' : 'CreatesboardPage.provide') | translate
          "
          [text]="'CreatesboardPage.locate' | translate"
        >
          <button type="button" class="panel way" (click)="scan()">
            <ion-icon aria-hidden="true" [icon]="icons.barcodeOutline" />
            {{ 'CreatesboardPage.scan' | translate }}
          </button>
          @if (withPin() || withSecret()) {
            <p class="quiet">{{ 'CreatesboardPage.or' | translate }}</p>
          }
          @if (withPin()) {
            <button type="button" class="panel way" (click)="enterId()">
              <ion-icon aria-hidden="true" [icon]="icons.keypadOutline" />
              {{ 'CreatesboardPage.deviceIDAndPin' | translate }}
            </button>
          }
          @if (withoutId()) {
            <button type="button" class="panel way" (click)="skip()">
              <ion-icon aria-hidden="true" [icon]="icons.helpOutline" />
              {{ 'CreatesboardPage.skipDeviceId' | translate }}
            </button>
          }
          @if (withSecret()) {
            <button type="button" class="link" (click)="enterId()">
              {{ 'CreatesboardPage.enterDeviceId' | translate }}
            </button>
          }
        </ui-setup-view>
      }
    </ui-setup-frame>
  `,
  styleUrl: './createsboard.scss',
})
export class CreatesboardPage {
  readonly type_details = input.required<ChosenType>();
  protected readonly step = new SetupStep();
  protected readonly icons = { barcodeOutline, helpOutline, keypadOutline };
  protected readonly named = signal<Named | undefined>(undefined);
  protected readonly withPin = computed(() => {
    const { auth_type } = this.type_details();
    return auth_type === AUTH.PIN || auth_type === AUTH.CS_AND_PIN;
  });
  /** Its secret alone proves whose it is. */
  protected readonly withSecret = computed(() => this.type_details().auth_type === AUTH.CS);
  /** Such a device may be found without its id, where it has a Wi-Fi of its own. */
  protected readonly withoutId = computed(() => {
    const { connectivity_type, wifi_exp } = this.type_details();
    const hasWifi =
      connectivity_type !== CONNECTIVITY.GSM && connectivity_type !== CONNECTIVITY.BLE;
    return this.withSecret() && hasWifi && !!wifi_exp;
  });
  private readonly alert = inject(AlertService);
  private readonly check = deviceCheck();
  private readonly cutOff = cutOffSetups(this.step);
  private readonly joined = inject(JoinedDevices);
  private readonly newest = latestOnly();
  private readonly say = inject(Say);
  private readonly scanner = inject(BarcodeScanner);

  constructor() {
    // Whoever is on the device's own Wi-Fi already has no cloud, and can go on.
    suspendOfflineScreen();
  }

  protected readonly choose = () => this.named.set(undefined);

  protected async scan() {
    let code: string;
    try {
      code = await this.scanner.scan(this.say.translate('CreatesboardPage.prompt'));
    } catch (failure) {
      return this.say.toast(failure instanceof Error ? failure.message : String(failure));
    }
    if (!code) return this.say.toast('CreatesboardPage.invalidQR');
    const [id = '', pin] = this.withPin() ? code.split('__') : [code];
    return this.identify(id, pin);
  }

  protected enterId() {
    const withPin = this.withPin();
    const field = (name: string, placeholder: string) => ({
      name,
      type: 'text' as const,
      placeholder: this.say.translate(placeholder),
    });
    void this.alert.showPrompt<{ device_id: string; device_pin?: string }>(
      this.say.translate(withPin ? 'CreatesboardPage.deviceIDAndPin' : 'CreatesboardPage.enterID'),
      this.say.translate('CreatesboardPage.onCard'),
      [
        field('device_id', 'CreatesboardPage.id'),
        ...(withPin ? [field('device_pin', 'CreatesboardPage.pin')] : []),
      ],
      this.say.translate('common.cancel'),
      () => undefined,
      this.say.translate('CreatesboardPage.ok'),
      ({ device_id, device_pin }) => {
        const id = device_id.trim();
        if (!id) return false;
        // Whoever typed both has nothing left to do here.
        return void this.identify(id, device_pin?.trim(), withPin);
      },
    );
  }

  private async identify(id: string, pin: string | undefined, goOn = false) {
    const take = this.newest((answer: Awaited<ReturnType<typeof this.check>>) => {
      if (answer === 'refused') return;
      const known = answer === 'failed' ? undefined : answer;
      const { connectivity_type } = known?.type ?? this.type_details();
      // Without the cloud's command a Bluetooth device tells nobody its secret.
      const isLost = connectivity_type === CONNECTIVITY.BLE && !known?.command;
      if (!known || isLost) this.say.toast('CreatesboardPage.error104');
      if (isLost) return;
      const named = { id, pin, known };
      this.named.set(named);
      if (goOn) void this.goToNextPage(named);
    });
    take(await this.check(id, this.step.homeId, { device_pin: pin || null }));
  }

  protected skip = () => this.cutOff(this.type_details(), () => this.goToNextPage());

  /** Without an id the device is the one that answers on its own access point. */
  protected async goToNextPage(named?: Named) {
    const { step } = this;
    const type_details = this.typeOf(named?.known);
    const { dimmers, wifi_exp = '', alias_name, identifier } = type_details;
    const new_device: NewDevice = {
      device: named?.id ?? '',
      type: type_details,
      device_pin: named?.pin ?? '',
      known: named?.known,
      override_switch_struct: dimmers
        .filter(({ use_dimmer }) => !use_dimmer)
        .map(({ index }) => ({ index, type: 'toggle' })),
    };

    const isGsm = type_details.connectivity_type === CONNECTIVITY.GSM;
    const [joined] =
      named?.known?.where === 'nowhere'
        ? await this.joined.recall(step.homeId, ({ device }) => device === named.id)
        : [];
    if (joined || (named && isGsm)) {
      const { Createsboard2Page } = await import('./createsboard2.modal');
      return void step.openNext(Createsboard2Page, {
        devices: [joined ?? new_device],
        flash_mode: false,
        can_go_back: !joined,
      });
    }
    if (named && type_details.connectivity_type === CONNECTIVITY.BLE) {
      const { ConfigBlePage } = await import('./config-ble.modal');
      const cs_command = named.known?.command ?? '';
      return void step.openNext(ConfigBlePage, { new_device, cs_command });
    }
    const { SwitchBoardConfigPage } = await import('./switch-board-config.modal');
    const result = await step.openNext(SwitchBoardConfigPage, {
      device_details: {
        wifi_hot_name: wifi_exp + (named?.id ?? unknownId),
        type_name: identifier,
        type_alias_name: this.say.translate(deviceTypeName(alias_name)),
        device_id: named?.id,
      },
      new_device,
      common: Object.fromEntries(
        dimmers.map(({ use_dimmer }, at) => [`use_dimmer_${at + 1}`, use_dimmer ? 1 : 0]),
      ),
      configuration_video:
        type_details.configuration_video_first_time || type_details.configuration_video || '',
    });
    if (result === 'DIE') await step.back(0);
  }

  /** The cloud knows better than the user what a device is. */
  private typeOf(known?: ExistingDevice): ChosenType {
    const chosen = this.type_details();
    if (!known) return chosen;
    const isOther = known.type.identifier !== chosen.identifier;
    return isOther ? catalogueOf([known.type])[0]! : { ...chosen, ...known.type };
  }
}
