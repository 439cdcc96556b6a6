/*
 * Lets the user assign sensors to the slots of a device and sends the result. The settings from
 * the cloud are parsed into slots, and the sensor settings last sent to the device preselect a
 * choice for each slot. On sending, choices are turned back into configuration keys by the same
 * templates that were used to read them. The modal reports success only on a confirmation, not
 * when the request is accepted.
 */
import { Component, computed, inject, input, OnInit } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { refreshIfDeviceGone } from '../core/devices/device-gone';
import { matchConfigReceived, settingSender } from '../core/devices/setting-sender';
import { modalCloser } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { UserDevice } from '../core/model/device';
import { SensorSettings } from '../core/model/device-config';
import { exclusiveAction } from '../core/pages/exclusive-request';
import { formDraft } from '../core/pages/form-draft';
import { cloudData } from '../core/pages/cloud-data';
import { DataService } from '../core/rest/data.service';
import { ActionButton } from '../ui/action-button';
import { ModalHeader } from '../ui/modal-header';
import { DataStatusRow } from '../ui/data-status-row';
import { Select } from '../ui/select';
import {
  labelFor,
  parseSlots,
  selectedSensor,
  SensorChoice,
  SensorSlot,
  toSlotConfig,
} from './sensor-slots';

/** Configures which sensor is plugged into which slot of a device. */
@Component({
  selector: 'page-sensor-config2',
  imports: [ActionButton, DataStatusRow, IonContent, IonList, ModalHeader, Select, TranslatePipe],
  template: `
    <ui-modal-header [title]="'SensorConfig2Page.title' | translate" />
    <ion-content class="narrow">
      <ion-list>
        @for (slot of slots(); track slot.no) {
          <ui-select
            [label]="nameOf(slot)"
            [choices]="choicesOf(slot)"
            [disabled]="configure.busy()"
            [value]="choices()[slot.no]"
            (chosen)="choose(slot, $event)"
          />
        }
        <ui-data-status-row [data]="settings" />
      </ion-list>
      @if (slots().length) {
        <ui-action-button
          [label]="'SensorConfig2Page.configure' | translate"
          [busy]="configure.busy()"
          (click)="configure()"
        />
        @if (configure.busy()) {
          <p class="quiet" role="status">{{ 'SensorConfig2Page.wait' | translate }}</p>
        }
      }
    </ion-content>
  `,
  styles: `
    p {
      text-align: center;
    }
  `,
})
export class SensorConfig2Page implements OnInit {
  readonly device = input.required<UserDevice>();
  /** Id of the device's home. */
  readonly home = input.required<string>();
  /** Returns the sensor settings last sent to the device, also by another phone. */
  readonly sns = input.required<() => Record<string, unknown> | undefined>();
  private readonly close = modalCloser();
  private readonly ds = inject(DataService);
  private readonly refreshIfGone = refreshIfDeviceGone();
  private readonly say = inject(Say);
  /** Shows the result even after the modal was closed. */
  private readonly sendSetting = settingSender({ answerAfterDestroy: true });

  /**
   * The callback checks the loaded settings, as a response can arrive and still be unusable.
   */
  protected readonly settings = cloudData<SensorSettings>(
    (ok, err) => this.ds.getSensorConfigSettings(this.device().wd_id, this.device()._id, ok, err),
    (settings) => this.closeIfInvalid(settings),
  );
  /**
   * Settings that cannot be parsed give an empty list, which also hides the button.
   */
  protected readonly slots = computed(() => parseSlots(this.settings.value() ?? {}) ?? []);
  private readonly keyTemplates = computed(() => this.settings.value()?.all_settings ?? {});
  /**
   * Keyed by slot number, not by position: {1: -1, 2: 1} means nothing in slot 1 and the second
   * sensor in slot 2. The double call of sns first reads the input and then calls the function it
   * holds.
   */
  protected readonly choices = formDraft<Record<number, SensorChoice>>(() =>
    Object.fromEntries(
      this.slots().map((slot) => [
        slot.no,
        selectedSensor(slot, this.keyTemplates(), this.sns()()),
      ]),
    ),
  );

  /**
   * Not done in the constructor, because the request reads the required device input, which is not
   * set until initialization.
   */
  ngOnInit() {
    this.settings.load();
  }

  /**
   * Without slots or a presence key no valid configuration could be built, so the modal closes
   * instead of staying empty.
   */
  private closeIfInvalid(settings: SensorSettings) {
    if (parseSlots(settings)) return;
    this.say.alert('common.error', 'SensorConfig2Page.serverError');
    void this.close();
  }

  protected nameOf = ({ name }: SensorSlot) => this.say.translate(...labelFor(name));

  /**
   * Each value is the sensor's index in the slot, which toSlotConfig uses to look it up again. The
   * list must therefore keep its order; -1 matches no index.
   */
  protected choicesOf = ({ sensors }: SensorSlot) => [
    { label: this.say.translate('SensorConfig2Page.none'), value: -1 },
    ...sensors.map(({ name }, value) => ({ label: this.say.translate(...labelFor(name)), value })),
  ];

  protected choose = ({ no }: SensorSlot, choice: SensorChoice) =>
    this.choices.change({ [no]: choice });

  /**
   * While this runs, the template disables the selects, so the choices shown are those being sent.
   */
  protected readonly configure = exclusiveAction(async () => {
    const { wd_id: device_id } = this.device();
    const home_id = this.home();
    // Tests for the key and not for its value, so a change to -1 counts too. If only slot 2 of
    // three was changed, only the keys of slot 2 are sent.
    const changed = this.slots().filter(({ no }) => no in this.choices.changes());
    // Without changes the current configuration is sent again.
    const slots = changed.length ? changed : this.slots();
    // Built in the order of the slots, because toSlotConfig pairs both lists by index. With only
    // slot 2 changed, its choice is at index 0.
    const slotChoices = slots.map(({ no }) => this.choices()[no]);
    const config = toSlotConfig(slots, slotChoices, this.keyTemplates());
    const outcome = await this.sendSetting({
      device: device_id,
      confirmation: matchConfigReceived,
      timeoutMs: 20_000,
      send: (ok, err) => this.ds.postSendSensorConfig({ home_id, device_id, config }, ok, err),
      // Ends like a confirmation in time, although the failure may already have been shown.
      onLateConfirmation: () => this.closeWithSuccess(),
    });
    // Only a confirmation closes the modal here. After a timeout or a refusal the choices are kept
    // for another try.
    if (outcome.end === 'confirmed') this.closeWithSuccess();
    if (outcome.end === 'timedOut')
      this.say.alert('SensorConfig2Page.failed', 'SensorConfig2Page.failedText');
    if (outcome.end === 'refused') this.refreshIfGone(outcome.failure);
  });

  /**
   * Closing is not awaited, so the alert does not depend on it.
   */
  private closeWithSuccess() {
    void this.close();
    this.say.alert('common.success', 'SensorConfig2Page.success');
  }
}
