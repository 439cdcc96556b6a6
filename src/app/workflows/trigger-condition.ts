import { afterNextRender, Component, computed, inject, input, model, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { HomeIndex } from '../core/homes/home-index';
import {
  asksValue,
  Sensor,
  sensors,
  triggerDisplay,
  WorkflowTriggerConfig,
} from '../core/automation/triggers';
import { modalOpener } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { oneRun } from '../core/pages/attempts';
import { pickInSheet } from '../ui/ask/pick-in-sheet';
import { pickOne } from '../ui/ask/pick-one';
import { DeviceRules } from './device-rules';
import { Condition, isSame, isTold, isWhole, placed, watchable, Watched } from './trigger-rules';
import { TriggerValueSheetPage } from './trigger-value-sheet.modal';

const refusals: Partial<Record<Sensor, string>> = {
  temperature: 'NewTriggerPage.wrongTemperature',
  humidity: 'NewTriggerPage.wrongHumidity',
  light: 'NewTriggerPage.wrongLight',
};

/** The sentence that says when a trigger acts; each of its words opens its own choice. */
@Component({
  selector: 'workflows-trigger-condition',
  imports: [TranslatePipe],
  template: `
    @let now = condition();
    <h2>{{ 'NewTriggerPage.when' | translate }}</h2>
    <div>
      @if (now.sensor === 'switch') {
        A
      }
      <button type="button" (click)="sensorSheet()">
        {{ now.sensor ?? ('common.select' | translate) }}
      </button>
      @if (now.sensor; as sensor) {
        {{ 'NewTriggerPage.is' | translate }}
        <button type="button" (click)="valueSheet()">
          {{ now.comparison ? words() : ('common.select' | translate) }}
        </button>
        @if (asksValue(sensor)) {
          <button type="button" (click)="triggerValueSheet()">
            @if (now.value === undefined) {
              {{ 'common.select' | translate }}
            } @else {
              <bdi>{{ now.value }} {{ config[sensor].unit }}</bdi>
            }
          </button>
        }
      }
    </div>
    @if (isTold(now)) {
      <h2>{{ 'NewTriggerPage.where' | translate }}</h2>
      <div>
        @if (now.watched; as watched) {
          <button type="button" (click)="triggerDeviceSheet()">
            {{ now.sensor === 'switch' ? placed(watched) : watched.room || watched.name }}
          </button>
          @if (now.sensor !== 'switch' && watched.room) {
            <span class="quiet">{{ watched.name }}</span>
          }
        } @else if (offered().length) {
          <button type="button" (click)="triggerDeviceSheet()">
            {{ 'common.select' | translate }}
          </button>
        } @else {
          <span class="quiet">{{ 'NewTriggerPage.noDevices' | translate: now }}</span>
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
export class TriggerCondition {
  readonly condition = model.required<Condition>();
  readonly home = input.required<HomeIndex>();
  /** Id of the group's room. */
  readonly room = input('');
  /** The trigger that is changed, and its device. */
  readonly own = input<{ _id: string; device_id: string }>();
  /** There is nothing to watch, or the user wants none of it. */
  readonly gaveUp = output();
  /** A value was taken. */
  readonly valued = output();

  protected readonly config = WorkflowTriggerConfig;
  protected readonly asksValue = asksValue;
  protected readonly isTold = isTold;
  protected readonly placed = placed;
  protected readonly words = computed(() => {
    const { sensor, comparison = '', value = '' } = this.condition();
    return triggerDisplay(comparison, sensor, value);
  });
  protected readonly offered = computed(() => {
    const { sensor } = this.condition();
    return sensor ? watchable(sensor, this.home(), this.room(), this.own()?.device_id) : [];
  });

  private readonly rules = inject(DeviceRules);
  private readonly say = inject(Say);
  private readonly sheet = pickInSheet();
  private readonly pick = pickOne();
  private readonly open = modalOpener();

  constructor() {
    afterNextRender(() => {
      if (!this.condition().sensor) void this.sensorSheet();
    });
  }

  protected readonly sensorSheet = oneRun(async () => {
    const choices = sensors.map((sensor) => ({
      label: sensor[0]!.toUpperCase() + sensor.slice(1),
      value: sensor,
    }));
    const sensor = await this.sheet(choices, this.say.text('NewTriggerPage.selectSensor'));
    if (!sensor) return;
    // A threshold means something else to another sensor.
    this.condition.update((now) => ({
      ...now,
      sensor,
      comparison: undefined,
      value: sensor === now.sensor ? now.value : undefined,
    }));
    await this.askComparison();
  });

  protected readonly valueSheet = oneRun(() => this.askComparison());
  protected readonly triggerValueSheet = oneRun(() => this.askValue());
  protected readonly triggerDeviceSheet = oneRun(() => this.askDevice());

  private async askComparison() {
    const { triggers } = WorkflowTriggerConfig[this.condition().sensor!];
    const chosen = await this.sheet(
      triggers.map((trigger) => ({ label: trigger.text, value: trigger })),
      this.say.text('NewTriggerPage.triggerType'),
    );
    if (!chosen) return;
    const { trigger: comparison, trigger_value, next } = chosen;
    this.condition.update((now) => ({ ...now, comparison }));
    if (trigger_value !== undefined) this.take(trigger_value);
    if (next === 'value') await this.askValue();
    if (next === 'device') await this.askDevice();
  }

  private async askValue() {
    const { sensor, value } = this.condition();
    const { range } = WorkflowTriggerConfig[sensor!];
    const answer = await this.open<number>({
      component: TriggerValueSheetPage,
      componentProps: { sensor, value: value === undefined ? undefined : Number(value) },
      cssClass: 'sheet',
      breakpoints: [0, 1],
      initialBreakpoint: 1,
      handle: false,
    });
    if (answer && answer >= range!.min && answer <= range!.max) this.take(String(answer));
    else this.say.alert('common.error', refusals[sensor!]);
  }

  /** What was watched stays, as long as it serves. */
  private take(value: string | number) {
    const { sensor, watched } = this.condition();
    const first = sensor === 'switch' ? undefined : this.offered()[0];
    const kept = this.offered().find((one) => isSame(one, watched)) ?? first;
    this.condition.update((now) => ({ ...now, value, watched: kept }));
    if (sensor !== 'switch') this.valued.emit();
  }

  private async askDevice() {
    const { sensor, watched } = this.condition();
    const offered = this.offered();
    if (!offered.length) {
      const texts = sensor === 'switch' ? 'noswitches' : 'nosensors';
      this.say.alert(`NewTriggerPage.${texts}Head`, `NewTriggerPage.${texts}Msg`);
      return this.gaveUp.emit();
    }
    const chosen = await (sensor === 'switch'
      ? this.sheet(
          offered.map((one) => ({ label: placed(one), value: one })),
          this.say.text('NewTriggerPage.selectSwitch'),
        )
      : this.pickSensor(offered, watched));
    if (chosen) await this.watch(chosen);
    else if (!this.condition().watched) this.gaveUp.emit();
  }

  private pickSensor = (offered: Watched[], watched?: Watched) =>
    this.pick(
      {
        head: this.say.text('common.select'),
        cancel: this.say.text('common.cancel'),
        ok: this.say.text('common.okay'),
        chosen: offered.find((one) => isSame(one, watched)),
      },
      offered.map((one) => ({
        label: one.room ? `${one.room} (${one.name})` : one.name,
        value: one,
      })),
    );

  private async watch(watched: Watched) {
    const condition = { ...this.condition(), watched };
    if (isWhole(condition) && (await this.rules.allow(condition, this.own()?._id))) {
      this.condition.set(condition);
    }
  }
}
