/*
 * Presents a trigger's condition as a sentence with buttons for its parts and asks for them one
 * after another: sensor, comparison, then a value or a device, depending on the comparison. Each
 * step reads the condition model afresh and writes its answer back before the next begins, so
 * their order matters. Sensor, comparison and value are stored at once, whereas a device picked
 * from a list is stored only after validation. Two outputs tell the parent how it went: a value
 * was set for a sensor other than a switch, or no device could be had.
 */
import { afterNextRender, Component, computed, inject, input, model, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { HomeIndex } from '../core/homes/home-index';
import {
  hasThreshold,
  TriggerSource,
  triggerSources,
  triggerDisplay,
  WorkflowTriggerConfig,
} from '../core/automation/triggers';
import { modalOpener } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { splitMarkedText, TextPiece } from '../core/language/text-pieces';
import { exclusiveAction } from '../core/pages/exclusive-request';
import { pickFromActionSheet } from '../ui/prompts/pick-from-action-sheet';
import { pickOne } from '../ui/prompts/pick-one';
import { TriggerValidator } from './trigger-validator';
import {
  Condition,
  isSameDevice,
  hasComparison,
  isConditionComplete,
  findTriggerDevices,
  TriggerDevice,
} from './conditions';
import { TriggerValueSheetPage } from './trigger-value-sheet.modal';

/**
 * Texts for a number that askValue does not accept, by sensor.
 */
const rangeErrors: Partial<Record<TriggerSource, string>> = {
  temperature: 'NewTriggerPage.wrongTemperature',
  humidity: 'NewTriggerPage.wrongHumidity',
  light: 'NewTriggerPage.wrongLight',
};

/**
 * The largest number of switches offered in a single sheet: 50 are still listed together, 51 are
 * split by room if they are spread over several.
 */
const maxSheetLength = 50;

/** Edits the condition of a trigger as a sentence in which each part is a button. */
@Component({
  selector: 'workflows-condition-editor',
  imports: [TranslatePipe],
  template: `
    @let current = condition();
    <h2>{{ 'NewTriggerPage.when' | translate }}</h2>
    <div>
      @for (piece of sentencePieces(); track $index) {
        @switch (piece.tag) {
          @case ('sensor') {
            <button type="button" (click)="sensorSheet()">
              {{ (current.sensor ? 'Trigger.' + current.sensor : 'common.select') | translate }}
            </button>
          }
          @case ('state') {
            <button type="button" (click)="valueSheet()">
              {{ (current.comparison ? stateText() : 'common.select') | translate }}
            </button>
          }
          @case ('value') {
            <button type="button" (click)="triggerValueSheet()">
              @if (current.value === undefined) {
                {{ 'common.select' | translate }}
              } @else {
                <bdi>{{ current.value }} {{ sensorConfig[current.sensor!].unit }}</bdi>
              }
            </button>
          }
          @default {
            {{ piece.text }}
          }
        }
      }
    </div>
    @if (hasComparison(current)) {
      <h2>{{ 'NewTriggerPage.where' | translate }}</h2>
      <div>
        @if (current.device; as device) {
          <button type="button" (click)="triggerDeviceSheet()">
            {{ current.sensor === 'switch' ? deviceLabel(device) : device.room || device.name }}
          </button>
          @if (current.sensor !== 'switch' && device.room) {
            <span class="quiet">{{ device.name }}</span>
          }
        } @else if (devices().length) {
          <button type="button" (click)="triggerDeviceSheet()">
            {{ 'common.select' | translate }}
          </button>
        } @else {
          <span class="quiet">{{
            'NewTriggerPage.noDevices'
              | translate: { sensor: 'Trigger.' + current.sensor | translate }
          }}</span>
        }
      </div>
    }
  `,
  styles: `
    h2 {
      margin: var(--space-6) 0 var(--space-3);
      font: var(--type-heading);
      color: var(--text-quiet);
    }
    h2:first-child {
      margin-top: var(--space-4);
    }
    div {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: var(--space-2);
      font: var(--type-page);
    }
    button {
      max-width: 100%;
      min-height: 52px;
      padding: 8px 15px;
      border-radius: 26px;
      background: var(--surface-key);
      font: inherit;
      color: inherit;
      text-align: start;
      overflow-wrap: anywhere;

      &:active {
        background: var(--surface-pressed);
      }
    }
    .quiet {
      min-width: 0;
      font: var(--type-body);
      overflow-wrap: anywhere;
    }
  `,
})
export class ConditionEditor {
  readonly condition = model.required<Condition>();
  readonly home = input.required<HomeIndex>();
  readonly roomId = input('');
  /** The trigger being edited; undefined for a new one. */
  readonly editedTrigger = input<{ _id: string; device_id: string }>();
  /** No device is available, or the user chose none. */
  readonly cancelled = output();
  /**
   * Emitted by setValue for each sensor but the switch, also when the value comes from the
   * comparison itself. The condition may still lack a device then, if none is available.
   */
  readonly valueChosen = output();

  protected readonly sensorConfig = WorkflowTriggerConfig;
  protected readonly hasComparison = hasComparison;
  /** "TV in Living Room" */
  protected readonly deviceLabel = (device: TriggerDevice) =>
    device.room ? this.say.translate('Trigger.placed', device) : device.name;
  /**
   * The template passes the result through the translate pipe, and uses it only once a comparison
   * is set.
   */
  protected readonly stateText = computed(() => {
    const { sensor, comparison = '', value = '' } = this.condition();
    return triggerDisplay(comparison, sensor, value);
  });
  /** The condition as a sentence, with a tag for each button in it. */
  protected readonly sentencePieces = computed((): TextPiece[] => {
    const { sensor } = this.condition();
    // Without a sensor it is not yet known which sentence applies, so the sensor button stands
    // alone.
    if (!sensor) return [{ text: '', tag: 'sensor' }];
    const text =
      sensor === 'switch'
        ? 'NewTriggerPage.switchIs'
        : hasThreshold(sensor)
          ? 'NewTriggerPage.valueIs'
          : 'NewTriggerPage.stateIs';
    // Split after translation, so each language decides where its buttons stand. The tags sensor,
    // state and value have to match the cases in the template; a piece with any other tag is shown
    // as plain text.
    return splitMarkedText(this.say.translate(text));
  });
  /**
   * Also takes the device of the trigger being edited into account. Its order matters, since
   * setValue may fill in the first entry.
   */
  protected readonly devices = computed(() => {
    const { sensor } = this.condition();
    return sensor
      ? findTriggerDevices(sensor, this.home(), this.roomId(), this.editedTrigger()?.device_id)
      : [];
  });

  private readonly validator = inject(TriggerValidator);
  /**
   * Members further up use this although it is initialised after them. That works because they do
   * so inside functions that run only later; a direct use in their initialisers would find it
   * undefined.
   */
  private readonly say = inject(Say);
  private readonly sheet = pickFromActionSheet();
  private readonly pick = pickOne();
  private readonly open = modalOpener();

  constructor() {
    // The required condition has no value while the constructor runs, and reading it there would
    // throw, so the check waits for the first render. A condition without a sensor then opens the
    // first sheet without a tap.
    afterNextRender(() => {
      if (!this.condition().sensor) void this.sensorSheet();
    });
  }

  /**
   * The steps that follow are called as plain methods, not through their wrapped counterparts
   * below, so the whole chain from sensor to device runs within this one exclusive action.
   */
  protected readonly sensorSheet = exclusiveAction(async () => {
    const choices = triggerSources.map((sensor) => ({
      label: this.say.translate(`TriggerSensor.${sensor}`),
      value: sensor,
    }));
    const sensor = await this.sheet(choices, this.say.translate('NewTriggerPage.selectSensor'));
    if (!sensor) return;
    // A threshold does not apply to another sensor.
    this.condition.update((current) => ({
      ...current,
      sensor,
      comparison: undefined,
      value: sensor === current.sensor ? current.value : undefined,
    }));
    // The new sensor is already stored. If the user dismisses the next sheet, the sensor stays and
    // the state button asks for a choice.
    await this.askComparison();
  });

  /**
   * Each button enters the chain at its own part. The state button may lead on to a value or
   * device; the other two stop after their own question.
   */
  protected readonly valueSheet = exclusiveAction(() => this.askComparison());
  protected readonly triggerValueSheet = exclusiveAction(() => this.askValue());
  protected readonly triggerDeviceSheet = exclusiveAction(() => this.askDevice());

  /**
   * Needs a sensor to be set. sensorSheet stores one before calling this, and the state button is
   * not part of the sentence without one.
   */
  private async askComparison() {
    const { triggers } = WorkflowTriggerConfig[this.condition().sensor!];
    const chosen = await this.sheet(
      triggers.map((trigger) => ({ label: this.say.translate(trigger.text), value: trigger })),
      this.say.translate('NewTriggerPage.triggerType'),
    );
    if (!chosen) return;
    const { trigger: comparison, trigger_value, next } = chosen;
    // Stored before the follow-up questions, because they read the condition again. Dismissing one
    // of them therefore does not bring back the former comparison.
    this.condition.update((current) => ({ ...current, comparison }));
    // Compared with undefined, so that a preset of 0 or an empty text would count as a value too.
    if (trigger_value !== undefined) this.setValue(trigger_value);
    if (next === 'value') await this.askValue();
    if (next === 'device') await this.askDevice();
  }

  private async askValue() {
    const { sensor, value } = this.condition();
    const { range } = WorkflowTriggerConfig[sensor!];
    // The sheet works with a number while the condition may hold text, hence the conversion. An
    // unset value is passed as undefined, since Number(undefined) would be NaN.
    const answer = await this.open<number>({
      component: TriggerValueSheetPage,
      componentProps: { sensor, value: value === undefined ? undefined : Number(value) },
      cssClass: 'sheet',
      breakpoints: [0, 1],
      initialBreakpoint: 1,
      handle: false,
    });
    // Both ends of the range are valid, and the number is stored as text: in a range of 10 to 40,
    // 40 is kept as '40', while 41 brings up the alert.
    if (answer && answer >= range!.min && answer <= range!.max) this.setValue(String(answer));
    else this.say.alert('common.error', rangeErrors[sensor!]);
  }

  /** Keeps the chosen device if the sensor still allows it. */
  private setValue(value: string | number) {
    const { sensor, device } = this.condition();
    // Other sensors get the first available device as a default. A switch gets none, so the user
    // has to pick it.
    const first = sensor === 'switch' ? undefined : this.devices()[0];
    // With A and B available and B chosen, B stays; if B is not available for this sensor, A takes
    // its place. The object comes from the current list, not from the old condition. With an empty
    // list the device becomes undefined.
    const newDevice = this.devices().find((one) => isSameDevice(one, device)) ?? first;
    this.condition.update((current) => ({ ...current, value, device: newDevice }));
    if (sensor !== 'switch') this.valueChosen.emit();
  }

  private async askDevice() {
    const { sensor, device } = this.condition();
    const devices = this.devices();
    // Nothing to choose from ends the step with an alert and counts as cancelled, whether or not
    // the condition already has a device.
    if (!devices.length) {
      const texts = sensor === 'switch' ? 'noswitches' : 'nosensors';
      this.say.alert(`NewTriggerPage.${texts}Head`, `NewTriggerPage.${texts}Msg`);
      return this.cancelled.emit();
    }
    const chosen = await (sensor === 'switch'
      ? this.pickSwitch(devices)
      : this.pickSensor(devices, device));
    // Dismissing the list counts as cancelling only while there is no device; otherwise the
    // present one stays and nothing is emitted.
    if (chosen) await this.setDevice(chosen);
    else if (!this.condition().device) this.cancelled.emit();
  }

  /** Asks for the room first if the list would be too long. */
  private async pickSwitch(switches: TriggerDevice[]) {
    // Groups keep the order in which their first switch appears, and so do the rooms in the sheet.
    const rooms = Map.groupBy(switches, ({ room }) => room);
    // Each choice carries its room's switches as its value, so the answer serves directly as the
    // next list. Sixty switches in three rooms bring up the room sheet; sixty in a single room do
    // not, as there would be nothing to decide.
    const switchesOfRoom =
      switches.length > maxSheetLength && rooms.size > 1
        ? await this.sheet(
            Array.from(rooms, ([room, value]) => ({
              label: room || this.say.translate('RoomListPage.otherDevices'),
              value,
            })),
            this.say.translate('RoomListPage.room'),
          )
        : switches;
    // Without a chosen room there is no second sheet, and askDevice receives an empty answer as if
    // the list itself had been dismissed.
    return (
      switchesOfRoom &&
      this.sheet(
        switchesOfRoom.map((value) => ({ label: this.deviceLabel(value), value })),
        this.say.translate('NewTriggerPage.selectSwitch'),
      )
    );
  }

  /**
   * Looks up the present device with isSameDevice, because the list may hold a different object
   * for the same device. If none matches, nothing is preselected.
   */
  private pickSensor = (devices: TriggerDevice[], present?: TriggerDevice) =>
    this.pick(
      {
        head: this.say.translate('common.select'),
        cancel: this.say.translate('common.cancel'),
        ok: this.say.translate('common.okay'),
        chosen: devices.find((one) => isSameDevice(one, present)),
      },
      devices.map((one) => ({
        label: one.room ? this.say.translate('NewTriggerPage.sensorIn', one) : one.name,
        value: one,
      })),
    );

  private async setDevice(device: TriggerDevice) {
    // A copy to be tested first; until it passes, the condition keeps its former device.
    const condition = { ...this.condition(), device };
    // Completeness comes first, so the validator is never asked about a condition with gaps. It
    // also gets the id of the edited trigger, which is undefined for a new one.
    if (
      isConditionComplete(condition) &&
      (await this.validator.validate(condition, this.editedTrigger()?._id))
    ) {
      this.condition.set(condition);
    }
  }
}
