/*
 * Stacks an icon, a reading and a name, and turns icon and name red on a gas alarm. The reading
 * passes through `measuredValue` before it reaches `ui-sensor-value`, while the alarm looks at the
 * raw input.
 */
import { Component, computed, input } from '@angular/core';
import { SensorKey } from '../core/devices/sensors';
import { SensorIcon } from './sensor-icon';
import { SensorValue } from './sensor-value';

/** A sensor reading for use within the class "sensor-strip": icon, value, name. */
@Component({
  selector: 'ui-sensor-chip',
  imports: [SensorIcon, SensorValue],
  host: { '[class.alarm]': "sensorType() === 'gas' && value() === 'detected'" },
  template: `
    <ui-sensor-icon [sensorType]="sensorType()" />
    <ui-sensor-value [sensorType]="sensorType()" [value]="measuredValue()" [unit]="unit()" />
    <span>{{ name() }}</span>
  `,
  styles: `
    :host {
      display: grid;
      justify-items: center;
      padding: 10px 3px;
    }
    /* Keeps its width when the value arrives. */
    ui-sensor-value {
      justify-self: stretch;
      text-align: center;
    }
    span {
      font: var(--type-tiny);
      color: var(--text-quiet);
      white-space: nowrap;
    }
    :host(.alarm) :is(span, ui-sensor-icon) {
      color: var(--danger);
    }
  `,
})
export class SensorChip {
  readonly sensorType = input<SensorKey | 'power'>('power');
  readonly name = input('');
  readonly value = input<number | string>();
  readonly unit = input('');

  /** Sensors report 0 until they have measured. */
  protected readonly measuredValue = computed(() =>
    this.value() === 0 && this.sensorType() !== 'power' ? undefined : this.value(),
  );
}
