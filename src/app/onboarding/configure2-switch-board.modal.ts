import { Component, computed, effect, inject, input, OnInit, untracked } from '@angular/core';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { AppConstants } from '../core/brand/app-constants';
import { brandNames } from '../core/brand/environment';
import { LanPermission } from '../platform/lan-permission/lan-permission';
import { Phone } from '../platform/phone/phone';
import { ActionButton } from '../ui/action-button';
import { SetupFrame } from '../ui/setup/setup-frame';
import { SetupStep } from '../ui/setup/setup-step';
import { SetupView } from '../ui/setup/setup-view';
import { UnregisteredDevices } from './unregistered-devices';
import { NetworkChoice } from './network-choice';
import { AccessPointDevice, NewDevice, idPlaceholder } from './new-device';
import { Provisioning, provisioningProgress } from './provisioning';

/** Connects a device to the home's Wi-Fi, while the phone is on the device's access point. */
@Component({
  selector: 'page-configure2-switch-board',
  imports: [ActionButton, IonSpinner, NetworkChoice, SetupFrame, SetupView, TranslatePipe],
  template: `
    @let phase = provisioning.phase();
    @let canLeave = phase !== 'joining' && phase !== 'done';
    <ui-setup-frame
      [step]="step"
      [title]="'Configure2SwitchBoardPage.title' | translate"
      [progress]="progress[phase]"
      [back]="canLeave && goBack"
      [cancel]="canLeave && leave"
      [nextLabel]="(isNew() ? 'common.next' : 'Configure2SwitchBoardPage.done') | translate"
      [canContinue]="phase === 'done'"
      (next)="next()"
    >
      @switch (phase) {
        @case ('searching') {
          <ui-setup-view
            illustration="find"
            [heading]="'Configure2SwitchBoardPage.contacting' | translate"
          />
        }
        @case ('choosingNetwork') {
          <ui-setup-view
            illustration="join"
            [heading]="'Configure2SwitchBoardPage.select' | translate"
            [text]="'Configure2SwitchBoardPage.selectText' | translate: { app }"
          />
          <app-network-choice
            [deviceId]="provisioning.deviceInfo.deviceId"
            (chosen)="provisioning.send($event, common())"
          />
        }
        @case ('configuring') {
          <ui-setup-view
            illustration="find"
            [heading]="'Configure2SwitchBoardPage.sending' | translate"
          />
        }
        @case ('joining') {
          <ui-setup-view
            illustration="join"
            [heading]="'Configure2SwitchBoardPage.confirming' | translate"
            [text]="'Configure2SwitchBoardPage.confirmingText' | translate"
          >
            <p>{{ 'Configure2SwitchBoardPage.sameWifi' | translate: { app } }}</p>
            <ion-spinner aria-hidden="true" />
          </ui-setup-view>
        }
        @case ('done') {
          <ui-setup-view
            illustration="done"
            [heading]="'Configure2SwitchBoardPage.success' | translate"
            [text]="
              (isNew() ? 'Configure2SwitchBoardPage.tapNext' : 'Configure2SwitchBoardPage.tapDone')
                | translate
            "
          />
        }
        @case ('joinFailed') {
          <ui-setup-view
            illustration="failed"
            [heading]="'Configure2SwitchBoardPage.unconfirmed' | translate"
            [text]="failed_text() | translate"
          />
        }
        @default {
          @let failure = provisioning.failure();
          <ui-setup-view
            illustration="failed"
            [heading]="failure[0] | translate"
            [text]="failure[1] | translate: textValues()"
          >
            @if (failure[2]; as loss) {
              <p>{{ loss | translate }}</p>
            }
            @if (isIphone && provisioning.isSilent()) {
              <p>{{ 'Configure2SwitchBoardPage.localNetwork' | translate }}</p>
              <ui-action-button
                kind="secondary"
                [label]="'common.openSettings' | translate"
                (click)="lanPermission.openSettings()"
              />
            }
          </ui-setup-view>
        }
      }
      @if (provisioning.retry_enabled()) {
        <section>
          <h3>{{ 'Configure2SwitchBoardPage.tooLong' | translate }}</h3>
          <ui-action-button
            [label]="'Configure2SwitchBoardPage.retry' | translate"
            (click)="provisioning.retry()"
          />
        </section>
      }
    </ui-setup-frame>
  `,
  styleUrl: './configure2-switch-board.scss',
})
export class Configure2SwitchBoardPage implements OnInit {
  readonly device_details = input.required<AccessPointDevice>();
  /** Undefined if a device of the home gets new settings. */
  readonly new_device = input.required<NewDevice | undefined>();
  readonly common = input.required<Record<string, 0 | 1>>();
  protected readonly step = new SetupStep();
  protected readonly isNew = computed(() => !!this.new_device());
  protected readonly progress = provisioningProgress;
  protected readonly provisioning = new Provisioning(this.step, this.device_details, this.isNew);
  protected readonly app = brandNames().app;
  protected readonly lanPermission = inject(LanPermission);
  /** iPhones do not tell whether the user has refused access to the LAN. */
  protected readonly isIphone = inject(Phone).kind === 'ios';
  /** Uses the device's id as soon as it is known. */
  protected textValues() {
    const { wifi_hot_name, type_alias_name } = this.device_details();
    const id = this.provisioning.deviceInfo.deviceId || idPlaceholder;
    return { wifi: wifi_hot_name.replace(idPlaceholder, id), type: type_alias_name };
  }
  protected readonly failed_text = computed(
    () =>
      AppConstants.device_types[this.device_details().type_name]?.failed_text ??
      'Configure2SwitchBoardPage.reset',
  );

  /** The new device, once it has accepted its settings. */
  private readonly configuredDevice = computed<NewDevice | undefined>(() => {
    const new_device = this.new_device();
    const { phase, deviceInfo, reply } = this.provisioning;
    if (!new_device || (phase() !== 'joining' && phase() !== 'done')) return undefined;
    const { cs = null, rn, dn, rT } = reply;
    return { ...new_device, device: deviceInfo.deviceId, cs, rn, dn, rT };
  });

  constructor() {
    const unregistered = inject(UnregisteredDevices);
    effect(() => {
      const device = this.configuredDevice();
      if (device) untracked(() => unregistered.add(this.step.homeId, device));
    });
  }

  ngOnInit() {
    void this.provisioning.contact();
  }

  protected readonly goBack = () =>
    this.isBeingConfigured() ? this.confirmLeave(() => this.step.back(0)) : this.step.back(0);

  /** After a failure there is nothing to cancel. */
  protected readonly leave = () =>
    provisioningProgress[this.provisioning.phase()] < 0
      ? this.step.back('DIE')
      : this.confirmLeave();

  private confirmLeave = (leave?: () => unknown) =>
    this.step.confirmExit(
      'Configure2SwitchBoardPage.stop',
      this.isBeingConfigured() ? 'common.mustReset' : 'Configure2SwitchBoardPage.stopText',
      leave,
    );

  /** The device may already have its settings. */
  private isBeingConfigured = () => this.provisioning.phase() === 'configuring';

  protected async next() {
    const device = this.configuredDevice();
    if (!device) return this.step.closeAll('REFRESH');
    const { Createsboard2Page } = await import('./createsboard2.modal');
    this.provisioning.stop();
    return this.step.openNext(Createsboard2Page, {
      devices: [device],
      flash_mode: false,
      can_go_back: false,
    });
  }
}
