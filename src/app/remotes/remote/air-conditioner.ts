import { Component, computed, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import {
  add,
  alarmOutline,
  flameOutline,
  remove,
  snowOutline,
  syncOutline,
  thermometerOutline,
  waterOutline,
} from 'ionicons/icons';
import { turnOff, turnOn } from '../../ui/remote/key-looks';
import { RemoteKey } from '../../ui/remote/remote-key';
import { RemoteLayout, RemoteRow } from '../../ui/remote/remote-layout';
import { SpeedGauge } from '../../ui/speed-gauge';
import { AcButton } from './ac-steps';
import { AirConditionerState } from './air-conditioner-state';

const modeIcons: Record<string, string | undefined> = {
  AUTO: syncOutline,
  COOL: snowOutline,
  DRY: waterOutline,
  HEAT: flameOutline,
};
const modeWords: Record<string, string | undefined> = {
  AUTO: 'AirConditioner.auto',
  COOL: 'AirConditioner.cool',
  DRY: 'AirConditioner.dry',
  FAN: 'AirConditioner.fan',
  HEAT: 'AirConditioner.heat',
};
const speedWords: Record<string, string | undefined> = {
  AUTO: 'AirConditioner.speedAuto',
  LOW: 'AirConditioner.speedLow',
  MID: 'AirConditioner.speedMid',
  HI: 'AirConditioner.speedHigh',
};
const speedBars: Record<string, number | undefined> = { AUTO: 0, LOW: 1, MID: 2, HI: 3 };

/** The remote of an air conditioner: the state that was sent last, and the keys that change it. */
@Component({
  selector: 'remotes-air-conditioner',
  imports: [IonIcon, RemoteLayout, SpeedGauge, TranslatePipe],
  template: `
    <section class="panel" [class.lit]="isOn()">
      @if (unit.waiting() && unit.progress()) {
        <div class="progress">
          {{ 'RealRemotePage.downloadingRemote' | translate }}
          <b>{{ unit.progress() }}%</b>
          {{ 'RealRemotePage.happensOnce' | translate }}
        </div>
      } @else {
        <div class="state" aria-live="polite">
          @if (unit.state(); as state) {
            <span class="temperature"
              >{{ state.temp_set }}
              @if (state.temp_set) {
                <sup>℃</sup>
              }
            </span>
            @if (state.mode_set; as mode) {
              <span class="mode">
                <span class="disc">
                  @if (mode === 'FAN') {
                    <i class="glyph" style="--glyph: var(--glyph-fan)"></i>
                  } @else if (modeIcons[mode]; as icon) {
                    <ion-icon aria-hidden="true" [icon]="icon" />
                  }
                </span>
                {{ modeWords[mode] ?? mode | translate }}
              </span>
            }
          }
        </div>
        <footer>
          <span class="room">
            @if (unit.roomTemp(); as temperature) {
              {{ 'RealRemotePage.roomTemp' | translate }}
              <b>{{ temperature }}<sup>°C</sup></b>
            }
          </span>
          @if (speed(); as speed) {
            <ui-speed-gauge
              [label]="'RealRemotePage.speed' | translate"
              [speed]="speedWords[speed] ?? speed | translate"
              [bars]="bars()"
            />
          }
        </footer>
      }
    </section>
    <ui-remote-layout [wide]="true" [rows]="rows()" />
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      gap: 24px;
      min-height: 100%;
    }
    .panel {
      --quiet: var(--text-quiet);
      display: flex;
      flex: 1;
      flex-direction: column;
      min-height: 200px;
      padding: 22px;
      border-radius: var(--radius-dialog);
      background: var(--item-bg);

      &.lit {
        --quiet: var(--text-quiet-on-lit);
        background: var(--surface-lit);
        color: var(--text-on-lit);
      }
    }
    .progress {
      margin: auto;
      font: var(--type-small);
      text-align: center;

      b {
        display: block;
        margin: var(--space-2) 0;
        font: var(--type-display);
        font-size: 72px;
      }
    }
    .state {
      display: flex;
      flex: 1;
      flex-wrap: wrap;
      align-items: center;
      justify-content: space-between;
    }
    /* A temperature reads the same way in every script. */
    .temperature {
      display: flex;
      direction: ltr;
      font: var(--type-display);
      font-size: min(164px, 42vw, 20vh);
      letter-spacing: -0.03em;

      sup {
        top: 0;
        margin: 0.14em 0 0 -0.02em;
        font-size: 0.36em;
        font-weight: 400;
        line-height: 1;
      }
    }
    .mode {
      display: grid;
      justify-items: center;
      gap: 4px;
      align-self: center;
      margin-top: 36px;
      font: var(--type-label);
      font-size: 13px;
    }
    .disc {
      display: grid;
      place-items: center;
      width: 56px;
      height: 56px;
      border-radius: 50%;
      background: var(--body-bg);
      color: var(--orange);
      font-size: 28px;
    }
    footer {
      display: flex;
      flex-wrap: wrap;
      align-items: end;
      justify-content: space-between;
      gap: 12px;
      min-height: 62px;
      font: var(--type-small);
    }
    .room {
      color: var(--quiet);

      b {
        display: block;
        font: var(--type-page);
        font-size: 22px;
        color: var(--text);
      }
    }
    .lit .room b {
      color: var(--text-on-lit);
    }
    .room sup {
      font-size: 0.55em;
    }
  `,
})
export class AirConditioner {
  protected readonly unit = inject(AirConditionerState);
  protected readonly modeIcons = modeIcons;
  protected readonly modeWords = modeWords;
  protected readonly speedWords = speedWords;
  protected readonly isOn = computed(
    () => this.unit.isSent() && this.unit.state()?.power_set === 'ON',
  );
  /** "FAN_MID" without its beginning, at most four letters. */
  protected readonly speed = computed(() => this.unit.state()?.fan_set.slice(4, 8));
  protected readonly bars = computed(() => speedBars[this.speed() ?? ''] ?? 1);

  protected readonly rows = computed((): RemoteRow[] => {
    const steps = this.unit.steps();
    const key = (button: AcButton, look: Omit<RemoteKey, 'press'>): RemoteKey => ({
      ...look,
      missing: !steps[button],
      press: () => this.unit.press(button),
    });
    return [
      [
        key('POWER ON', turnOn),
        key('POWER OFF', turnOff),
        key('MODE', { label: 'RealRemotePage.mode' }),
      ],
      [
        key('TEMP DOWN', { label: 'RealRemotePage.cooler', icon: remove }),
        { label: 'RealRemotePage.temperature', icon: thermometerOutline },
        key('TEMP UP', { label: 'RealRemotePage.warmer', icon: add }),
        key('FAN_SPD', { label: 'RealRemotePage.fanSpeed', glyph: 'var(--glyph-fan)' }),
      ],
      [
        {
          label: 'RealRemotePage.schedule',
          icon: alarmOutline,
          named: true,
          missing: !this.unit.canSchedule || this.unit.waiting(),
          press: () => this.unit.goToCreateTimer(),
        },
      ],
    ];
  });
}
