/*
 * Draws a light's power button from the live state of the switch it is given: its class, pressed
 * state and busy sign all follow `light`. A click changes nothing here; it only emits `toggled`,
 * and the parent has to switch the light, after which the button follows the new state.
 */
import { Component, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { LiveSwitch } from '../core/devices/live-device';
import { keyAppearances } from '../ui/remote/key-appearances';
import { KeyLabel } from '../ui/remote/remote-key';

/** The power button of a light, in the light's colour while it is on. */
@Component({
  selector: 'lights-light-power',
  imports: [KeyLabel, TranslatePipe],
  template: `
    <button
      type="button"
      [class]="light().on() ? 'on' : 'off'"
      [style.--tint]="colour()"
      [attr.aria-pressed]="light().on()"
      [attr.aria-busy]="light().busy()"
      (click)="toggled.emit()"
    >
      {{ 'ColorPickerPage.turn' | translate }}
      <span>
        @if (light().busy()) {
          <i class="turning-arc"></i>
        }
        <ui-key-label [appearance]="sign" />
      </span>
    </button>
  `,
  styles: `
    :host {
      display: block;
      margin-top: var(--space-4);
    }
    button {
      display: flex;
      align-items: center;
      justify-content: space-between;
      width: 100%;
      min-height: 64px;
      padding: 10px;
      padding-inline-start: 22px;
      border-radius: var(--radius-round);
      background: var(--item-bg);
      font: var(--type-label);
      color: var(--text);

      &.on {
        background: color-mix(in srgb, var(--tint) 35%, var(--text));
        color: var(--text-on-lit);
      }
    }
    span {
      display: grid;
      place-items: center;
      position: relative;
      width: 44px;
      height: 44px;
      border-radius: 50%;
      background: var(--body-bg);
    }
  `,
})
export class LightPower {
  readonly light = input.required<LiveSwitch>();
  /**
   * Becomes the CSS variable `--tint`, which only the "on" style uses: 35 per cent of it is mixed
   * with the text colour, so the button is tinted while the light is on.
   */
  readonly colour = input('');
  /**
   * Also emitted while the light is busy, as the button is not disabled then; the parent decides
   * what a repeated click does.
   */
  readonly toggled = output();
  protected readonly sign = keyAppearances.POWER!;
}
