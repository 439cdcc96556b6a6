import { Component, computed, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { LiveSwitch } from '../core/devices/live-device';
import { TimeFormatterPipe } from '../core/language/time-formatter.pipe';
import { RoundProgressComponent } from '../ui/round-progress';

/** One output of a pump with a button for each state: either can be sent at any time. */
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
          @if (!isThere()) {
            <i
              class="dashed-ring turning"
              role="img"
              [attr.aria-label]="'SwitchTile.unreachable' | translate"
            ></i>
          }
        </span>
        @if (online()) {
          <button
            type="button"
            [attr.aria-label]="'SwitchTile.settings' | translate: { name }"
            (click)="settings.emit()"
          >
            <i class="glyph gear"></i>
          </button>
        }
      </header>
      <div class="pair" [attr.aria-busy]="tile().busy()">
        @for (on of [true, false]; track on) {
          <button
            type="button"
            [class.on]="on"
            [class.present]="isThere() && !!state() === on"
            (click)="turn.emit(on)"
          >
            <round-progress aria-hidden="true" [stroke]="12" [responsive]="true" />
            <b>{{ (on ? 'SwitchTile.on' : 'SwitchTile.off') | translate }}</b>
          </button>
        }
        @if (tile().busy()) {
          <i class="turning-arc"></i>
        }
      </div>
      <footer>
        <b role="status" [class.on]="state()">
          @if (state() !== undefined) {
            {{
              (state() ? 'MotorSwitchesPage.turnedOn' : 'MotorSwitchesPage.turnedOff') | translate
            }}
          }
        </b>
        @if (online()) {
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
  readonly tile = input.required<LiveSwitch>();
  readonly online = input(true);
  /** The wanted state. */
  readonly turn = output<boolean>();
  readonly settings = output();

  protected readonly record = computed(() => this.tile().record(), { equal: () => false });
  protected readonly isThere = computed(() => this.tile().device.reachable());
  /** Only what the pump has said itself. */
  protected readonly state = computed(() => this.tile().device.relays()[this.tile().no - 1]);
}
