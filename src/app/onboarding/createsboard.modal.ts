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
import { interruptedSetups } from './interrupted-setups';
import { toCatalogue } from './device-types';
import { deviceChecker, ExistingDevice } from './device-checker';
import { UnregisteredDevices } from './unregistered-devices';
import { ChosenType, NewDevice, idPlaceholder } from './new-device';

const { WUBO_DEVICE_AUTH_TYPES: AUTH, WUBO_DEVICE_CONNECTIVITY_TYPES: CONNECTIVITY } = AppConstants;

/** The device that the user has identified. */
interface IdentifiedDevice {
  id: string;
  pin: string | undefined;
  existing: ExistingDevice | undefined;
}

/** Identifies the device to add by its QR code or id, and asks the cloud about it. */
@Component({
  selector: 'page-createsboard',
  imports: [IonIcon, SetupFrame, SetupView, TranslatePipe],
  template: `
    <ui-setup-frame
      [step]="step"
      [title]="'CreatesboardPage.title' | translate"
      [back]="identified() ? clearIdentified : true"
      [nextLabel]="'common.next' | translate"
      [canContinue]="!!identified()"
      (next)="goToNextPage(identified())"
    >
      @if (identified(); as device) {
        <ui-setup-view [heading]="'CreatesboardPage.deviceID' | translate">
          <p class="id">{{ device.id }}</p>
        </ui-setup-view>
      } @else {
        <ui-setup-view
          [heading]="
            (usesPin() ? 'CreatesboardPage.provideBoth' : 'CreatesboardPage.provide') | translate
          "
          [text]="'CreatesboardPage.locate' | translate"
        >
          <button type="button" class="panel option" (click)="scan()">
            <ion-icon aria-hidden="true" [icon]="icons.barcodeOutline" />
            {{ 'CreatesboardPage.scan' | translate }}
          </button>
          @if (usesPin() || usesSecret()) {
            <p class="quiet">{{ 'CreatesboardPage.or' | translate }}</p>
          }
          @if (usesPin()) {
            <button type="button" class="panel option" (click)="enterId()">
              <ion-icon aria-hidden="true" [icon]="icons.keypadOutline" />
              {{ 'CreatesboardPage.deviceIDAndPin' | translate }}
            </button>
          }
          @if (canSkipId()) {
            <button type="button" class="panel option" (click)="skip()">
              <ion-icon aria-hidden="true" [icon]="icons.helpOutline" />
              {{ 'CreatesboardPage.skipDeviceId' | translate }}
            </button>
          }
          @if (usesSecret()) {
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
  protected readonly identified = signal<IdentifiedDevice | undefined>(undefined);
  protected readonly usesPin = computed(() => {
    const { auth_type } = this.type_details();
    return auth_type === AUTH.PIN || auth_type === AUTH.CS_AND_PIN;
  });
  /** The device authenticates with its secret alone. */
  protected readonly usesSecret = computed(() => this.type_details().auth_type === AUTH.CS);
  /** Devices with their own access point can be found without their id. */
  protected readonly canSkipId = computed(() => {
    const { connectivity_type, wifi_exp } = this.type_details();
    const hasWifi =
      connectivity_type !== CONNECTIVITY.GSM && connectivity_type !== CONNECTIVITY.BLE;
    return this.usesSecret() && hasWifi && !!wifi_exp;
  });
  private readonly alert = inject(AlertService);
  private readonly checkDevice = deviceChecker();
  private readonly offerInterruptedSetups = interruptedSetups(this.step);
  private readonly unregistered = inject(UnregisteredDevices);
  private readonly latestOnly = latestOnly();
  private readonly say = inject(Say);
  private readonly scanner = inject(BarcodeScanner);

  constructor() {
    // A phone on the device's access point is offline, but can continue.
    suspendOfflineScreen();
  }

  protected readonly clearIdentified = () => this.identified.set(undefined);

  protected async scan() {
    let code: string;
    try {
      code = await this.scanner.scan(this.say.translate('CreatesboardPage.prompt'));
    } catch (failure) {
      return this.say.toast(failure instanceof Error ? failure.message : String(failure));
    }
    if (!code) return this.say.toast('CreatesboardPage.invalidQR');
    const [id = '', pin] = this.usesPin() ? code.split('__') : [code];
    return this.identify(id, pin);
  }

  protected enterId() {
    const withPin = this.usesPin();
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
        // After entering both there is nothing left to do on this page.
        return void this.identify(id, device_pin?.trim(), withPin);
      },
    );
  }

  private async identify(id: string, pin: string | undefined, continues = false) {
    const onAnswer = this.latestOnly((answer: Awaited<ReturnType<typeof this.checkDevice>>) => {
      if (answer === 'refused') return;
      const existing = answer === 'failed' ? undefined : answer;
      const { connectivity_type } = existing?.type ?? this.type_details();
      // A Bluetooth device returns its secret only for the cloud's command.
      const isSecretMissing = connectivity_type === CONNECTIVITY.BLE && !existing?.command;
      if (!existing || isSecretMissing) this.say.toast('CreatesboardPage.error104');
      if (isSecretMissing) return;
      const identified = { id, pin, existing };
      this.identified.set(identified);
      if (continues) void this.goToNextPage(identified);
    });
    onAnswer(await this.checkDevice(id, this.step.homeId, { device_pin: pin || null }));
  }

  protected skip = () =>
    this.offerInterruptedSetups(this.type_details(), () => this.goToNextPage());

  /** Without an id, the device that responds on its access point is set up. */
  protected async goToNextPage(identified?: IdentifiedDevice) {
    const { step } = this;
    const type_details = this.chooseType(identified?.existing);
    const { dimmers, wifi_exp = '', alias_name, identifier } = type_details;
    const new_device: NewDevice = {
      device: identified?.id ?? '',
      type: type_details,
      device_pin: identified?.pin ?? '',
      known: identified?.existing,
      override_switch_struct: dimmers
        .filter(({ use_dimmer }) => !use_dimmer)
        .map(({ index }) => ({ index, type: 'toggle' })),
    };

    const isGsm = type_details.connectivity_type === CONNECTIVITY.GSM;
    const [interrupted] =
      identified?.existing?.registeredIn === 'none'
        ? await this.unregistered.findReachable(
            step.homeId,
            ({ device }) => device === identified.id,
          )
        : [];
    if (interrupted || (identified && isGsm)) {
      const { Createsboard2Page } = await import('./createsboard2.modal');
      return void step.openNext(Createsboard2Page, {
        devices: [interrupted ?? new_device],
        flash_mode: false,
        can_go_back: !interrupted,
      });
    }
    if (identified && type_details.connectivity_type === CONNECTIVITY.BLE) {
      const { ConfigBlePage } = await import('./config-ble.modal');
      const cs_command = identified.existing?.command ?? '';
      return void step.openNext(ConfigBlePage, { new_device, cs_command });
    }
    const { SwitchBoardConfigPage } = await import('./switch-board-config.modal');
    const result = await step.openNext(SwitchBoardConfigPage, {
      device_details: {
        wifi_hot_name: wifi_exp + (identified?.id ?? idPlaceholder),
        type_name: identifier,
        type_alias_name: this.say.translate(deviceTypeName(alias_name)),
        reset_pattern: type_details.base_device_type?.reset_pattern,
        device_id: identified?.id,
      },
      new_device,
      common: Object.fromEntries(
        dimmers.map(({ use_dimmer }, index) => [`use_dimmer_${index + 1}`, use_dimmer ? 1 : 0]),
      ),
      configuration_video:
        type_details.configuration_video_first_time || type_details.configuration_video || '',
    });
    if (result === 'DIE') await step.back(0);
  }

  /** The cloud's type takes precedence over the user's choice. */
  private chooseType(existing?: ExistingDevice): ChosenType {
    const chosen = this.type_details();
    if (!existing) return chosen;
    const isOther = existing.type.identifier !== chosen.identifier;
    return isOther ? toCatalogue([existing.type])[0]! : { ...chosen, ...existing.type };
  }
}
