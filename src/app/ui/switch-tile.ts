/*
 * Renders a switch from its inputs and reports taps through outputs. It never changes its own
 * state, so the picture follows only when the parent passes new inputs. The type decides the
 * layout: `dual` has a button for each state, `color` opens the colours with its large button and
 * switches with a smaller one in the footer, and the others toggle with the large button. When the
 * phone is offline, the large button of a `color` switch toggles as well, because its footer is
 * gone.
 */
import { Component, computed, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { AppConstants } from '../core/brand/app-constants';
import { Reachability } from '../core/devices/live-device';
import { SwitchType } from '../core/model/device';
import { applianceIconClass } from './appliance-icons';
import { LevelSlider } from './level-slider';
import { ReachabilitySign } from './reachability-sign';
import { keyAppearances } from './remote/key-appearances';
import { KeyLabel } from './remote/remote-key';
import { RoundProgressComponent } from './round-progress';

/** By the keys of `GSM_DEVICE_HEALTH`. */
const healthTexts: Record<number, string | undefined> = {
  1: 'SwitchTile.healthOff',
  2: 'SwitchTile.healthNormal',
  3: 'SwitchTile.healthOverload',
  4: 'SwitchTile.healthDryRun',
};

/** Tile of one switch, for all types of switches. */
@Component({
  selector: 'ui-switch-tile',
  host: { '[class.footed]': '!isPhoneOffline() && hasFooter()' },
  imports: [KeyLabel, LevelSlider, ReachabilitySign, RoundProgressComponent, TranslatePipe],
  template: `
    <article
      class="tile"
      role="group"
      [attr.aria-label]="name()"
      [class.lit]="isOn()"
      [class.tinted]="lightTint()"
      [class.offline]="isPhoneOffline()"
      [style.background]="lightTint()"
    >
      @if (!isPhoneOffline()) {
        <header>
          <span class="name">
            {{ name() }}
            <ui-reachability-sign [reachability]="reachability()" />
          </span>
          <button
            type="button"
            [attr.aria-label]="'SwitchTile.settings' | translate: { name: name() }"
            (click)="settingsTapped.emit()"
          >
            <i class="glyph gear"></i>
          </button>
        </header>
      }
      @if (switchType() === 'dual') {
        <div class="pair">
          @for (state of [true, false]; track state) {
            <button
              type="button"
              [class.present]="reachability() !== 'none' && isOn() === state"
              [disabled]="reachability() !== 'none' && isOn() === state"
              (click)="toggled.emit(state)"
            >
              <round-progress aria-hidden="true" [stroke]="24" [responsive]="true" />
              @if (busy() && isOn() !== state) {
                <span class="dots"></span>
              } @else {
                <b>{{ (state ? 'SwitchTile.on' : 'SwitchTile.off') | translate }}</b>
              }
            </button>
          }
        </div>
      }

      <div class="ring-row" [class.beside]="switchType() === 'dual'">
        @if (switchType() !== 'dual') {
          <button
            type="button"
            class="ring"
            [class.rainbow]="switchType() === 'color' && !isPhoneOffline()"
            [attr.aria-label]="name()"
            [attr.aria-pressed]="switchType() === 'color' && !isPhoneOffline() ? null : isOn()"
            [attr.aria-busy]="busy()"
            (click)="
              switchType() === 'color' && !isPhoneOffline()
                ? colourTapped.emit()
                : toggled.emit(!isOn())
            "
          >
            @if (switchType() !== 'color' && !isPhoneOffline()) {
              <round-progress
                aria-hidden="true"
                [responsive]="true"
                [rounded]="true"
                color="var(--accent, var(--orange))"
                strokeColor="var(--body-bg)"
                disableGradient="true"
                [current]="runningTime()[2]"
                [max]="100"
                [stroke]="20"
                [animationDelay]="700"
                [on]="isOn()"
              />
            }
            @if (busy() && (switchType() !== 'color' || isPhoneOffline())) {
              <span class="dots"></span>
            } @else {
              <i
                [class]="applianceIcon(applianceType())"
                [style.color]="switchType() === 'color' && isOn() ? colour() : null"
              ></i>
            }
          </button>
        }
        @if (isPhoneOffline()) {
          <span class="name">{{ name() }}</span>
        } @else {
          <div class="hours">
            <small
              ><bdi>{{ 'SwitchTile.runningHours' | translate }}:</bdi></small
            >
            <b>
              {{ runningHours() }}
              @if (dotColour() && !hasFreeFooter()) {
                <i class="dot" [style.--dot]="dotColour()"></i>
              }
            </b>
          </div>
        }
        @if (healthStatus(); as condition) {
          <span class="condition"
            ><i class="dot" [style.--dot]="condition.colour"></i>
            {{ condition.text | translate }}</span
          >
        }
      </div>

      @if (hasFooter()) {
        <footer>
          @if (dotColour() && hasFreeFooter()) {
            <i class="dot" [style.--dot]="dotColour()"></i>
          }
          @if (switchType() === 'regulator') {
            <ui-level-slider
              [label]="'SwitchTile.level' | translate: { name: name() }"
              [min]="1"
              [max]="steps()"
              [value]="step()"
              [disabled]="!isOn()"
              [busy]="busy()"
              (released)="dimmed.emit($event)"
            />
          }
          @if (hasRemote() && !isPhoneOffline()) {
            <button
              type="button"
              class="disc"
              [attr.aria-label]="'SwitchTile.remote' | translate: { name: name() }"
              (click)="remoteTapped.emit()"
            >
              <i class="glyph" style="--glyph: var(--glyph-remote)"></i>
            </button>
          }
          @if (switchType() === 'color') {
            <button
              type="button"
              [class]="'disc ' + (isOn() ? 'on' : 'off')"
              [attr.aria-label]="'SwitchTile.power' | translate: { name: name() }"
              [attr.aria-pressed]="isOn()"
              [attr.aria-busy]="busy()"
              (click)="toggled.emit(!isOn())"
            >
              @if (busy()) {
                <span class="dots"></span>
              } @else {
                <ui-key-label [appearance]="powerKey" />
              }
            </button>
          }
        </footer>
      }
    </article>
  `,
  styleUrl: './switch-tile.scss',
})
export class SwitchTile {
  readonly name = input('');
  /**
   * `dual`, `color` and `regulator` have parts of their own in the template; any other type gets
   * just the ring button and the running hours.
   */
  readonly switchType = input<SwitchType>('toggle');
  /** Selects the icon. */
  readonly applianceType = input<string>();
  /**
   * In a `dual` switch the button of this state is marked and disabled, except when `reachability`
   * is "none": then neither is, so both commands can be sent.
   */
  readonly isOn = input(false);
  /**
   * Shows dots in place of the icon or word; in a `dual` switch they appear on the button of the
   * opposite state. The buttons stay enabled, so further taps still reach the parent.
   */
  readonly busy = input(false);
  /** "lan": reachable on the LAN only. */
  readonly reachability = input<Reachability>('all');
  /** Without internet only icon and name are shown. */
  readonly isPhoneOffline = input(false);
  /** Hours, minutes and percentage of the day. */
  readonly runningTime = input<readonly [number, number, number]>([0, 0, 0]);
  /** A dimmer's level, from 1 to `steps`. */
  readonly step = input(1);
  /**
   * The slider's upper end. Its lower end is 1, so "off" is not a level; the slider is disabled
   * while the switch is off.
   */
  readonly steps = input(5);
  /** Colour of a light. */
  readonly colour = input<string>();
  /** The colour the user gave the switch to recognise it. */
  readonly dotColour = input<string>();
  /** A key of `GSM_DEVICE_HEALTH`. */
  readonly healthCode = input<number>();
  /** The appliance has an infrared remote. */
  readonly hasRemote = input(false);

  /** The wanted state. */
  readonly toggled = output<boolean>();
  /**
   * The new level, passed on from the slider's `released` event. Only a `regulator` has the
   * slider.
   */
  readonly dimmed = output<number>();
  readonly settingsTapped = output();
  /**
   * Comes from the large button of a `color` switch while the phone is online; offline the same
   * button emits `toggled`.
   */
  readonly colourTapped = output();
  readonly remoteTapped = output();

  /**
   * The `!` relies on `keyAppearances` having an entry for POWER.
   */
  protected readonly powerKey = keyAppearances.POWER!;
  /**
   * A template reaches only members of its class, so the imported function needs a field.
   */
  protected readonly applianceIcon = applianceIconClass;
  /** The footer has room for the colour dot when there is no slider. */
  protected readonly hasFreeFooter = computed(
    () =>
      !this.isPhoneOffline() &&
      (this.switchType() === 'color' || (this.hasRemote() && this.switchType() !== 'regulator')),
  );
  /**
   * A `regulator` keeps its footer even when the phone is offline, as the slider is in it; that is
   * why the host checks `isPhoneOffline` again before it takes the class `footed`. The other types
   * have a footer only if `hasFreeFooter` is true.
   */
  protected readonly hasFooter = computed(
    () => this.switchType() === 'regulator' || this.hasFreeFooter(),
  );
  /**
   * Serves both as the inline background and as the condition for the class `tinted`. With
   * `undefined` both go away and the stylesheet decides.
   */
  protected readonly lightTint = computed(() => {
    const light = this.switchType() === 'color' && this.isOn();
    // 35% of the light's colour and 65% of the text colour. A light without a known colour counts
    // as white.
    return light ? `color-mix(in srgb, ${this.colour() ?? '#fff'} 35%, var(--text))` : undefined;
  });
  /**
   * Only the minutes are padded: [7, 5, 30] gives "7:05". The third number is left out here, as it
   * fills the ring.
   */
  protected readonly runningHours = computed(() => {
    const [hours, minutes] = this.runningTime();
    return `${hours}:${String(minutes).padStart(2, '0')}`;
  });
  /**
   * Gives the text and colour of the health line, or a falsy value, for which the template leaves
   * the line out.
   */
  protected readonly healthStatus = computed(() => {
    // 0 has no entry in `healthTexts`, so a missing code ends like an unknown one, with no line.
    const health = this.healthCode() ?? 0;
    // `false` for types other than `dual`, so their code is ignored even if the parent passes one.
    const text = this.switchType() === 'dual' && healthTexts[health];
    // The entry is only compared with 'green' and never used as a colour itself. Any other entry,
    // or none, leads to `--danger`, so a new code with a text appears as bad until it has a
    // 'green' entry.
    const good = AppConstants.GSM_DEVICE_HEALTH_COLORS[health] === 'green';
    return text && { text, colour: good ? 'var(--good)' : 'var(--danger)' };
  });
}
