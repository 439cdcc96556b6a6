import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { powerOutline } from 'ionicons/icons';
import { LiveSwitch } from '../core/devices/live-device';

/** Turns a light on and off; while it is on it wears its colour. */
@Component({
  selector: 'lights-power',
  imports: [IonIcon, TranslatePipe],
  template: `
    <button
      type="button"
      [class.on]="light().on()"
      [style.--tint]="colour()"
      [attr.aria-pressed]="light().on()"
      [attr.aria-busy]="light().busy()"
      (click)="turn.emit()"
    >
      {{ 'ColorPickerPage.turn' | translate }}
      <span>
        @if (light().busy()) {
          <i class="turning-arc"></i>
        }
        <ion-icon aria-hidden="true" [icon]="icon" />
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
      font-size: 22px;
      color: var(--danger);

      .on & {
        color: var(--good);
      }
    }
  `,
})
export class LightPower {
  readonly light = input.required<LiveSwitch>();
  readonly colour = input('');
  readonly turn = output();
  protected readonly icon = powerOutline;
}
