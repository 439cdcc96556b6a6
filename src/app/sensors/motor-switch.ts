/*
 * Draws one switch of a pump as a tile and hands taps to its parent, without sending a command
 * itself. Name and running hours come from the record of the bound `LiveSwitch`, the state from
 * the relays of its device, and the turning arc from `busy()`. A tap emits the wanted state, but
 * the tile stays as it is until those signals change. The button for the reported state is dimmed
 * yet can still be tapped, so the same state can be sent again.
 */
import { Component, computed, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { LiveSwitch } from '../core/devices/live-device';
import { TimeFormatterPipe } from '../core/language/time-formatter.pipe';
import { RoundProgressComponent } from '../ui/round-progress';

/** A pump's switch with a button for each state; both can be sent at any time. */
@Component({
  selector: 'sensors-motor-switch',
  imports: [RoundProgressComponent, TimeFormatterPipe, TranslatePipe],
  template: `
    @let name = record()?.name ?? '';
    @let running = record()?.runn_hr;
    <article class="tile" role="group" [attr.aria-label]="name">
      <header>
        <span class="name">
          {{ name }}
          @if (!isReachable()) {
            <i
              class="dashed-ring turning"
              role="img"
              [attr.aria-label]="'SwitchTile.unreachable' | translate"
            ></i>
          }
        </span>
        @if (isOnline()) {
          <button
            type="button"
            [attr.aria-label]="'SwitchTile.settings' | translate: { name }"
            (click)="settingsTapped.emit()"
          >
            <i class="glyph gear"></i>
          </button>
        }
      </header>
      <div class="pair" [attr.aria-busy]="liveSwitch().busy()">
        @for (on of [true, false]; track on) {
          <button
            type="button"
            [class.on]="on"
            [class.present]="isReachable() && !!isOn() === on"
            (click)="toggled.emit(on)"
          >
            <round-progress aria-hidden="true" [stroke]="12" [responsive]="true" />
            <b>{{ (on ? 'SwitchTile.on' : 'SwitchTile.off') | translate }}</b>
          </button>
        }
        @if (liveSwitch().busy()) {
          <i class="turning-arc"></i>
        }
      </div>
      <footer>
        <b role="status" [class.on]="isOn()">
          @if (isReachable() && isOn() !== undefined) {
            {{
              (isOn() ? 'MotorSwitchesPage.turnedOn' : 'MotorSwitchesPage.turnedOff') | translate
            }}
          }
        </b>
        @if (isOnline()) {
          <span class="quiet"
            >{{ 'SwitchTile.runningHours' | translate }}: {{ running?.[0] ?? 0 }}:{{
              running?.[1] ?? 0 | timeFormatter
            }}</span
          >
        }
      </footer>
    </article>
  `,
  styles: `
    .pair {
      position: relative;
      display: flex;
      justify-content: space-evenly;

      button {
        position: relative;
        width: 104px;
        aspect-ratio: 1;
        font: var(--type-page);
        color: var(--danger);
      }
      .on {
        color: var(--good);
      }
      .present {
        opacity: 0.4;
      }
    }
    round-progress {
      position: absolute;
      inset: 0;
    }
    .turning-arc {
      position: absolute;
      inset: 0;
      width: 32px;
      height: 32px;
      margin: auto;
    }
    footer {
      flex-wrap: wrap;
      justify-content: space-between;
      gap: 0 var(--space-3);

      b {
        color: var(--danger);
      }
      .on {
        color: var(--good);
      }
    }
  `,
})
export class MotorSwitch {
  /**
   * Its `switchNo` counts from 1 while `relays()` is indexed from 0, so switch 2 reads
   * `relays()[1]`.
   */
  readonly liveSwitch = input.required<LiveSwitch>();
  /**
   * When false, the settings button and the running hours are left out; the on and off buttons
   * stay.
   */
  readonly isOnline = input(true);
  /**
   * When false, a dashed ring appears beside the name, neither button is dimmed and the status
   * text is empty, so an old report is not shown as the present state.
   */
  readonly isReachable = input(true);
  /** The wanted state. */
  readonly toggled = output<boolean>();
  /**
   * Carries no value: the parent binds one handler per tile and so knows which switch is meant.
   */
  readonly settingsTapped = output();

  /**
   * Counts every recomputation as a change. With the default comparison, a record that was altered
   * in place and returned as the same object would leave the name and the hours on screen out of
   * date.
   */
  protected readonly record = computed(() => this.liveSwitch().record(), { equal: () => false });
  /** Only what the pump itself has reported. */
  protected readonly isOn = computed(
    () => this.liveSwitch().device.relays()[this.liveSwitch().switchNo - 1],
  );
}
