/*
 * Shows the state of a climate device above its remote keys, purely from inputs. The panel has
 * three parts: the room temperature, the target temperature or the projected content, and a footer
 * with mode and speed. Each part is left out, or replaced, while its input is empty. `modes`
 * supplies label and icon of a mode, both for the template here and for importers of
 * `climateModeLabel`.
 */
import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { flameOutline, snowOutline, syncOutline, waterOutline } from 'ionicons/icons';
import { RemoteLayout, RemoteRow } from './remote/remote-layout';
import { SpeedGauge } from './speed-gauge';

/**
 * Keys are matched exactly, capitals included. The value type admits undefined so that a lookup of
 * an unlisted mode has to be handled. FAN has no icon here because the template draws the theme's
 * fan glyph for it.
 */
const modes: Record<string, { label: string; icon?: string } | undefined> = {
  AUTO: { label: 'AirConditioner.auto', icon: syncOutline },
  COOL: { label: 'AirConditioner.cool', icon: snowOutline },
  DRY: { label: 'AirConditioner.dry', icon: waterOutline },
  FAN: { label: 'AirConditioner.fan' },
  HEAT: { label: 'AirConditioner.heat', icon: flameOutline },
};

/** The dictionary key for a mode, or its own name if there is none. */
export const climateModeLabel = (mode: string) => modes[mode]?.label ?? mode;

/**
 * Status panel and keys of an air conditioner or heater. Projected content replaces the target
 * temperature while there is none.
 */
@Component({
  selector: 'ui-climate-control',
  imports: [IonIcon, RemoteLayout, SpeedGauge, TranslatePipe],
  template: `
    <section [class.lit]="on()" aria-live="polite">
      <p>
        @if (roomTemperature(); as degrees) {
          {{ roomLabel() }}: <b dir="ltr">{{ degrees }}<small>°C</small></b>
        }
      </p>
      @if (targetDigits(); as degrees) {
        <div class="wanted">
          {{ degrees[0] }}
          <span
            ><sup>°C</sup>
            @if (degrees[1]; as part) {
              <b>.{{ part }}</b>
            }
          </span>
        </div>
      } @else {
        <div class="instead"><ng-content /></div>
      }
      <footer>
        @if (mode(); as mode) {
          <span class="mode">
            @if (modes[mode]?.icon; as icon) {
              <ion-icon aria-hidden="true" [icon]="icon" />
            } @else if (mode === 'FAN') {
              <i class="glyph" style="--glyph: var(--glyph-fan)"></i>
            }
            {{ climateModeLabel(mode) | translate }}
          </span>
        }
        @if (speed(); as speed) {
          <ui-speed-gauge [label]="speedLabel()" [speedText]="speed" [litBars]="speedBars()" />
        }
      </footer>
    </section>
    <ui-remote-layout [wide]="true" [rows]="keyRows()" />
  `,
  styleUrl: './climate-control.scss',
})
export class ClimateControl {
  /**
   * Only lights the panel; temperatures, mode and speed are shown whether it is set or not.
   */
  readonly on = input(false);
  readonly roomLabel = input('');
  /** In degrees Celsius. */
  readonly roomTemperature = input<number | string>();
  /** In degrees Celsius. */
  readonly targetTemperature = input<number | string>();
  /** "COOL", "HEAT" ... */
  readonly mode = input<string>();
  readonly speedLabel = input('');
  /**
   * Without it no gauge is drawn, and `speedLabel` and `speedBars` have no effect.
   */
  readonly speed = input<string>();
  /** How many of the three speed bars are lit. */
  readonly speedBars = input(0);
  readonly keyRows = input.required<RemoteRow[]>();

  /**
   * A template reaches only members of its class, so the module's table and function are repeated
   * here.
   */
  protected readonly modes = modes;
  protected readonly climateModeLabel = climateModeLabel;
  /** Whole degrees and decimals. */
  protected readonly targetDigits = computed(() => {
    const degrees = this.targetTemperature();
    // Going through a string lets numbers and strings share one path: 21.5 gives ["21", "5"], and
    // 22 gives ["22"], for which the template draws no decimals. The string "21.0" keeps its ".0",
    // since "0" as text is truthy. Undefined makes the template show the projected content
    // instead.
    return degrees ? String(degrees).split('.') : undefined;
  });
}
