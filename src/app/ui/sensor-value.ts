/*
 * Chooses how to draw a reading by the sensor type. Motion and gas become a filled dot, a hollow
 * dot or, for any value but the two known strings, a dashed ring. For the other types undefined
 * gives "-", temperatures go through the pipe, and the rest is rounded and followed by the unit.
 * The `bad` color marks detected gas, but for motion the absence of it.
 */
import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { SensorKey } from '../core/devices/sensors';
import { TemperaturePipe } from '../core/language/temperature.pipe';
import { LocalService } from '../core/storage/local.service';

/** A sensor's value: a number with its unit, or a dot for motion and gas. */
@Component({
  selector: 'ui-sensor-value',
  imports: [TemperaturePipe, TranslatePipe],
  template: `
    @if (sensorType() !== 'mot' && sensorType() !== 'gas') {
      @if (value() === undefined) {
        -
      } @else if (sensorType() === 'temp') {
        {{ value() | temperaturePipe }}<span class="raised">{{ temperatureUnit() }}</span>
      } @else {
        {{ roundedValue() }}{{ unit() }}
      }
    } @else if (value() === 'detected') {
      <i
        class="dot"
        role="img"
        [class.bad]="sensorType() === 'gas'"
        [attr.aria-label]="'SensorValue.detected' | translate"
      ></i>
    } @else if (value() === 'not_detected') {
      <i
        class="dot hollow"
        role="img"
        [class.bad]="sensorType() === 'mot'"
        [attr.aria-label]="'SensorValue.notDetected' | translate"
      ></i>
    } @else {
      <i
        class="dashed-ring"
        role="img"
        [attr.aria-label]="'SensorValue.unreachable' | translate"
      ></i>
    }
  `,
  styles: `
    :host {
      font-size: 18px;
      font-weight: 600;
      line-height: 1.3;
    }
    .raised {
      vertical-align: 3px;
      font-size: 12px;
      font-weight: 400;
      color: var(--text-quiet);
    }
    .dot {
      color: var(--good);
    }
    .bad {
      color: var(--danger);
    }
    .hollow {
      border: 2px solid;
      background: none;
    }
  `,
})
export class SensorValue {
  readonly sensorType = input<SensorKey | 'power'>('power');
  /** Temperatures in degrees Celsius; they are converted to the user's unit. */
  readonly value = input<number | string>();
  /**
   * Used for plain numbers; temperatures take their unit from the user's preferences.
   */
  readonly unit = input('');

  /**
   * Rounds to one decimal: 21.46 becomes 214.6, then 215, then 21.5. A whole number such as 40
   * stays without a decimal, and a string is passed on as it is.
   */
  protected readonly roundedValue = computed(() => {
    const value = this.value();
    return typeof value === 'number' ? Math.round(10 * value) / 10 : value;
  });
  /**
   * Just the suffix; the number is converted by the pipe. Any preference other than "f" gives °C.
   */
  protected readonly temperatureUnit = computed(() =>
    this.local.getUserPrefs().temp === 'f' ? '°F' : '°C',
  );
  /**
   * May stand below the computed signal that uses it, because that function first runs when the
   * template reads it, after all fields are set.
   */
  private readonly local = inject(LocalService);
}
