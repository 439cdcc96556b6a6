/*
 * Maps a sensor type to its icon and hides it from screen readers, so the type has to be told in
 * text elsewhere.
 */
import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { SensorKey } from '../core/devices/sensors';
import {
  flameOutline,
  flashOutline,
  sunnyOutline,
  thermometerOutline,
  walkOutline,
  waterOutline,
} from './startup-icons';

/**
 * Partial on purpose of the type: a key without an entry yields undefined, and the template then
 * falls back to the dust glyph of the theme.
 */
const icons: Partial<Record<SensorKey | 'power', string>> = {
  power: flashOutline,
  temp: thermometerOutline,
  hum: waterOutline,
  mot: walkOutline,
  lux: sunnyOutline,
  gas: flameOutline,
};

@Component({
  selector: 'ui-sensor-icon',
  imports: [IonIcon],
  host: { 'aria-hidden': 'true' },
  template: `
    @if (icon(); as icon) {
      <ion-icon [icon]="icon" />
    } @else {
      <i class="glyph" style="--glyph: var(--glyph-dust)"></i>
    }
  `,
  styles: `
    :host {
      display: inline-grid;
      font-size: 18px;
      color: var(--text-quiet);
    }
  `,
})
export class SensorIcon {
  readonly sensorType = input<SensorKey | 'power'>('power');
  protected readonly icon = computed(() => icons[this.sensorType()]);
}
