/*
 * Shows an air conditioner's state and turns its buttons into rows of keys. Everything shown
 * derives from the signals of AirConditionerState, and presses go back to it, so this component
 * keeps no state of its own. While codes are being copied, the percentage takes the place of the
 * state.
 */
import { Component, computed, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { add, alarmOutline, remove, thermometerOutline } from 'ionicons/icons';
import { ClimateControl } from '../../ui/climate-control';
import { powerOffKey, powerOnKey } from '../../ui/remote/key-appearances';
import { RemoteKey } from '../../ui/remote/remote-key';
import { RemoteRow } from '../../ui/remote/remote-layout';
import { AcButton } from './ac-steps';
import { AirConditionerState } from './air-conditioner-state';

/**
 * Keyed by the shortened speed that `speed` returns. A speed without an entry appears under its
 * own name: "FAN_TURBO" becomes "TURB".
 */
const speedLabels: Record<string, string | undefined> = {
  AUTO: 'AirConditioner.speedAuto',
  LOW: 'AirConditioner.speedLow',
  MID: 'AirConditioner.speedMid',
  HI: 'AirConditioner.speedHigh',
};
const speedBars: Record<string, number | undefined> = { AUTO: 0, LOW: 1, MID: 2, HI: 3 };

/** The remote of an air conditioner: the last state sent, and the keys that change it. */
@Component({
  selector: 'remotes-air-conditioner',
  imports: [ClimateControl, TranslatePipe],
  template: `
    @let state = shownState();
    <ui-climate-control
      [on]="isOn()"
      [roomLabel]="'RealRemotePage.roomTemp' | translate"
      [roomTemperature]="acState.roomTemp()"
      [targetTemperature]="state?.temp_set"
      [mode]="state?.mode_set"
      [speedLabel]="'RealRemotePage.speed' | translate"
      [speed]="speedName() | translate"
      [speedBars]="bars()"
      [keyRows]="rows()"
    >
      @if (showsProgress()) {
        <div class="progress">
          {{ 'RealRemotePage.downloadingRemote' | translate }}
          <b>{{ acState.copyProgress() }}%</b>
          {{ 'RealRemotePage.happensOnce' | translate }}
        </div>
      }
    </ui-climate-control>
  `,
  styles: `
    :host {
      display: contents;
    }
    .progress {
      font: var(--type-small);
      text-align: center;
    }
    b {
      display: block;
      margin: var(--space-2) 0;
      font: var(--type-display);
      font-size: 72px;
    }
  `,
})
export class AirConditioner {
  protected readonly acState = inject(AirConditionerState);
  /** There is no state to show before the codes are copied. */
  protected readonly showsProgress = computed(
    () => this.acState.isCopying() && !!this.acState.copyProgress(),
  );
  /**
   * A state that was sent earlier may exist even during a copy, so it is hidden here explicitly.
   */
  protected readonly shownState = computed(() =>
    this.showsProgress() ? undefined : this.acState.state(),
  );
  /**
   * The first state is just a starting point for the buttons. Even if its power is ON, the unit
   * counts as off until something was sent.
   */
  protected readonly isOn = computed(
    () => this.acState.hasSentState() && this.acState.state()?.power_set === 'ON',
  );
  /** "FAN_MID" without the prefix, at most four letters. */
  private readonly speed = computed(() => this.shownState()?.fan_set.slice(4, 8) ?? '');
  protected readonly speedName = computed(() => speedLabels[this.speed()] ?? this.speed());
  /**
   * An unknown speed, or none, shows one bar. The zero of AUTO is kept, because `??` replaces only
   * null and undefined.
   */
  protected readonly bars = computed(() => speedBars[this.speed()] ?? 1);

  protected readonly rows = computed((): RemoteRow[] => {
    // Reading the steps here rebuilds the rows whenever they change, which keeps `isMissing`
    // current.
    const steps = this.acState.steps();
    const key = (button: AcButton, look: Omit<RemoteKey, 'press'>): RemoteKey => ({
      ...look,
      isMissing: !steps[button],
      // The step is looked up at the time of the press, not when the row is built.
      press: () => this.acState.press(button),
    });
    return [
      [
        key('POWER ON', powerOnKey),
        key('POWER OFF', powerOffKey),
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
          showLabel: true,
          isMissing: !this.acState.canSchedule || this.acState.isCopying(),
          // Does nothing without a codeset. The key is also marked missing when the phone was
          // offline as the page's state was created, and during a copy.
          press: () => this.acState.goToCreateTimer(),
        },
      ],
    ];
  });
}
