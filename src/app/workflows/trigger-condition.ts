/*
 * Lets the user put together a trigger's condition as a sentence whose words are buttons. The
 * choices form a chain: the sensor leads to the comparison, and the chosen comparison may lead on
 * to a value or a device. The steps share the `condition` model: each one writes its result there
 * and the next reads it back, so their order matters. A device picked by the user is stored only
 * if it makes the condition whole and the rules allow it.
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
import { exclusiveAction } from '../core/pages/exclusive-request';
import { pickFromActionSheet } from '../ui/prompts/pick-from-action-sheet';
import { pickOne } from '../ui/prompts/pick-one';
import { DeviceRules } from './device-rules';
import { Condition, isSame, isTold, isWhole, watchable, Watched } from './trigger-rules';
import { TriggerValueSheetPage } from './trigger-value-sheet.modal';

const refusals: Partial<Record<TriggerSource, string>> = {
  temperature: 'NewTriggerPage.wrongTemperature',
  humidity: 'NewTriggerPage.wrongHumidity',
  light: 'NewTriggerPage.wrongLight',
};

/**
 * Up to 50 switches are listed at once; 51 that are spread over several rooms are split by room
 * first.
 */
const longestSheet = 50;

/** The sentence that says when a trigger acts; each of its words opens its own choice. */
@Component({
  selector: 'workflows-trigger-condition',
  imports: [TranslatePipe],
  template: `
    @let now = condition();
    <h2>{{ 'NewTriggerPage.when' | translate }}</h2>
    <div>
      @for (part of parts(); track $index) {
        @switch (part) {
          @case ('{{sensor}}') {
            <button type="button" (click)="sensorSheet()">
              {{ (now.sensor ? 'Trigger.' + now.sensor : 'common.select') | translate }}
            </button>
          }
          @case ('{{state}}') {
            <button type="button" (click)="valueSheet()">
              {{ (now.comparison ? words() : 'common.select') | translate }}
            </button>
          }
          @case ('{{value}}') {
            <button type="button" (click)="triggerValueSheet()">
              @if (now.value === undefined) {
                {{ 'common.select' | translate }}
              } @else {
                <bdi>{{ now.value }} {{ config[now.sensor!].unit }}</bdi>
              }
            </button>
          }
          @default {
            {{ part }}
          }
        }
      }
    </div>
    @if (isTold(now)) {
      <h2>{{ 'NewTriggerPage.where' | translate }}</h2>
      <div>
        @if (now.watched; as watched) {
          <button type="button" (click)="triggerDeviceSheet()">
            {{ now.sensor === 'switch' ? nameOf(watched) : watched.room || watched.name }}
          </button>
          @if (now.sensor !== 'switch' && watched.room) {
            <span class="quiet">{{ watched.name }}</span>
          }
        } @else if (offered().length) {
          <button type="button" (click)="triggerDeviceSheet()">
            {{ 'common.select' | translate }}
          </button>
        } @else {
          <span class="quiet">{{
            'NewTriggerPage.noDevices' | translate: { sensor: 'Trigger.' + now.sensor | translate }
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
export class TriggerCondition {
  /**
   * Changes made here reach the parent as well. The object is replaced at each change, not altered
   * in place, because a signal compares by identity.
   */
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
  protected readonly isTold = isTold;
  /** "TV in Living Room" */
  protected readonly nameOf = (watched: Watched) =>
    watched.room ? this.say.text('Trigger.placed', watched) : watched.name;
  protected readonly words = computed(() => {
    const { sensor, comparison = '', value = '' } = this.condition();
    return triggerDisplay(comparison, sensor, value);
  });
  /** The sentence of the condition, cut where a choice stands in it. */
  protected readonly parts = computed(() => {
    const { sensor } = this.condition();
    // Before a sensor is chosen the sentence is a single button.
    if (!sensor) return ['{{sensor}}'];
    const text =
      sensor === 'switch'
        ? 'NewTriggerPage.switchIs'
        : hasThreshold(sensor)
          ? 'NewTriggerPage.valueIs'
          : 'NewTriggerPage.stateIs';
    // The capture group makes `split` keep the placeholders: "The {{sensor}} is {{state}}" gives
    // "The ", "{{sensor}}", " is ", "{{state}}" and an empty string, which the filter drops. The
    // template compares the pieces literally, so a translation must keep these names, without
    // spaces inside the braces.
    return this.say
      .text(text)
      .split(/({{\w+}})/)
      .filter(Boolean);
  });
  /**
   * Depends on the sensor in the condition, so a step that reads it must run after the sensor is
   * set.
   */
  protected readonly offered = computed(() => {
    const { sensor } = this.condition();
    return sensor ? watchable(sensor, this.home(), this.room(), this.own()?.device_id) : [];
  });

  private readonly rules = inject(DeviceRules);
  private readonly say = inject(Say);
  private readonly sheet = pickFromActionSheet();
  private readonly pick = pickOne();
  private readonly open = modalOpener();

  constructor() {
    // A required model cannot be read in the constructor, since it has no value yet. After the
    // first render a condition without a sensor opens the first sheet by itself.
    afterNextRender(() => {
      if (!this.condition().sensor) void this.sensorSheet();
    });
  }

  protected readonly sensorSheet = exclusiveAction(async () => {
    const choices = triggerSources.map((sensor) => ({
      label: this.say.text(`TriggerSensor.${sensor}`),
      value: sensor,
    }));
    const sensor = await this.sheet(choices, this.say.text('NewTriggerPage.selectSensor'));
    // Dismissing the sheet leaves the condition as it was.
    if (!sensor) return;
    // A threshold means something else to another sensor.
    this.condition.update((now) => ({
      ...now,
      sensor,
      comparison: undefined,
      value: sensor === now.sensor ? now.value : undefined,
    }));
    // The comparison was cleared above, even if the same sensor was picked again, so it has to be
    // asked anew. The watched device is left in place until `take` decides whether it still
    // serves.
    await this.askComparison();
  });

  /**
   * These wrapped forms are for the buttons. Within the chain the private methods are called
   * directly, because the step before them is still running.
   */
  protected readonly valueSheet = exclusiveAction(() => this.askComparison());
  protected readonly triggerValueSheet = exclusiveAction(() => this.askValue());
  protected readonly triggerDeviceSheet = exclusiveAction(() => this.askDevice());

  private async askComparison() {
    // Needs a sensor: either `sensorSheet` has just set one, or the tapped button stands in a
    // sentence that exists only with a sensor.
    const { triggers } = WorkflowTriggerConfig[this.condition().sensor!];
    const chosen = await this.sheet(
      triggers.map((trigger) => ({ label: this.say.text(trigger.text), value: trigger })),
      this.say.text('NewTriggerPage.triggerType'),
    );
    if (!chosen) return;
    const { trigger: comparison, trigger_value, next } = chosen;
    // Written before the next sheet opens, so the comparison stays even if the user dismisses that
    // one.
    this.condition.update((now) => ({ ...now, comparison }));
    // Must come before the device is asked: `take` may set the watched device, which `askDevice`
    // then offers as the current choice.
    if (trigger_value !== undefined) this.take(trigger_value);
    if (next === 'value') await this.askValue();
    if (next === 'device') await this.askDevice();
  }

  private async askValue() {
    const { sensor, value } = this.condition();
    const { range } = WorkflowTriggerConfig[sensor!];
    // The sheet works with a number and the condition stores text, so "21" goes in as 21. An
    // undefined value is passed on as it is, because `Number` would turn it into NaN.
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
    // Other sensors fall back on the first offered device, but a switch has to be chosen by the
    // user. If the watched device is no longer among the offered B and C, a temperature condition
    // gets B and a switch condition gets none.
    const first = sensor === 'switch' ? undefined : this.offered()[0];
    const kept = this.offered().find((one) => isSame(one, watched)) ?? first;
    this.condition.update((now) => ({ ...now, value, watched: kept }));
    if (sensor !== 'switch') this.valued.emit();
  }

  private async askDevice() {
    const { sensor, watched } = this.condition();
    const offered = this.offered();
    // With nothing to offer no sheet is opened; the user is told, and the parent learns of it
    // through `gaveUp`.
    if (!offered.length) {
      const texts = sensor === 'switch' ? 'noswitches' : 'nosensors';
      this.say.alert(`NewTriggerPage.${texts}Head`, `NewTriggerPage.${texts}Msg`);
      return this.gaveUp.emit();
    }
    const chosen = await (sensor === 'switch'
      ? this.pickSwitch(offered)
      : this.pickSensor(offered, watched));
    // Dismissing the sheet counts as giving up only while no device is watched; otherwise the
    // earlier one stays.
    if (chosen) await this.watch(chosen);
    else if (!this.condition().watched) this.gaveUp.emit();
  }

  /** Nobody reads hundreds of names: in a large home the room is asked first. */
  private async pickSwitch(offered: Watched[]) {
    // Devices with the same `room` value form one group, and a blank one gets the text for other
    // devices as its label.
    const rooms = Map.groupBy(offered, ({ room }) => room);
    // Asking for the room must shorten the list: 60 switches in three rooms are asked by room,
    // while 60 in a single room are listed directly. Each choice carries the switches of its room,
    // so no further lookup is needed.
    const near =
      offered.length > longestSheet && rooms.size > 1
        ? await this.sheet(
            Array.from(rooms, ([room, value]) => ({
              label: room || this.say.text('RoomListPage.otherDevices'),
              value,
            })),
            this.say.text('RoomListPage.room'),
          )
        : offered;
    // If the room sheet was dismissed, `near` is undefined and is returned as no choice.
    return (
      near &&
      this.sheet(
        near.map((value) => ({ label: this.nameOf(value), value })),
        this.say.text('NewTriggerPage.selectSwitch'),
      )
    );
  }

  /**
   * The current choice is looked up with `isSame`, so that the preselected value is an object from
   * the list on display. It is undefined when the watched device is not offered.
   */
  private pickSensor = (offered: Watched[], watched?: Watched) =>
    this.pick(
      {
        head: this.say.text('common.select'),
        cancel: this.say.text('common.cancel'),
        ok: this.say.text('common.okay'),
        chosen: offered.find((one) => isSame(one, watched)),
      },
      offered.map((one) => ({
        label: one.room ? this.say.text('NewTriggerPage.sensorIn', one) : one.name,
        value: one,
      })),
    );

  private async watch(watched: Watched) {
    // One copy is checked and then stored, so what is set is exactly what the rules allowed, even
    // though they are awaited in between.
    const condition = { ...this.condition(), watched };
    // The rules are asked only about a whole condition. If it is not whole or is refused, the
    // previous condition stays unchanged.
    if (isWhole(condition) && (await this.rules.allow(condition, this.own()?._id))) {
      this.condition.set(condition);
    }
  }
}
