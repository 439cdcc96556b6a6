import { Component, computed, input, output } from '@angular/core';
import { LiveSwitch } from '../core/devices/live-device';
import { isHex } from '../core/utils/colours';
import { SwitchTile } from './switch-tile';

/** The tile of a live output: it alone redraws when the device reports. */
@Component({
  selector: 'ui-live-switch-tile',
  imports: [SwitchTile],
  template: `
    <ui-switch-tile
      [name]="record()?.name ?? ''"
      [kind]="record()?.switch_type ?? 'toggle'"
      [appliance]="record()?.appliance_type"
      [on]="tile().on()"
      [busy]="tile().busy()"
      [reach]="reach()"
      [offline]="offline()"
      [running]="record()?.runn_hr ?? [0, 0, 0]"
      [step]="tile().step()"
      [steps]="tile().steps()"
      [colour]="tile().device.colour() ?? colourText()"
      [dot]="dot()"
      [health]="health()"
      [remote]="remote()"
      (turn)="turn.emit($event)"
      (dim)="dim.emit($event)"
      (settings)="settings.emit()"
      (pickColour)="pickColour.emit()"
      (openRemote)="openRemote.emit()"
    />
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class LiveSwitchTile {
  readonly tile = input.required<LiveSwitch>();
  readonly offline = input(false);
  /** The colours of the dots, by the records' `display_color`. */
  readonly dots = input<readonly string[]>();
  readonly remote = input(false);

  readonly turn = output<boolean>();
  readonly dim = output<number>();
  readonly settings = output();
  readonly pickColour = output();
  readonly openRemote = output();

  protected readonly record = computed(() => this.tile().record());
  protected readonly reach = computed(() => {
    const { heard, answers } = this.tile().device;
    // What the broker said last leads nowhere without internet.
    if (heard() && !this.offline()) return 'all';
    return answers() ? 'home' : 'none';
  });
  protected readonly health = computed(() => {
    const { reachable, health, about } = this.tile().device;
    return reachable() ? (health() ?? about().info.health) : undefined;
  });
  protected readonly dot = computed(() => {
    const dots = this.dots();
    return dots && (dots[this.record()?.display_color ?? -1] ?? '#000');
  });
  protected colourText() {
    const colour = this.record()?.current_color;
    return (typeof colour === 'string' && isHex(colour)) || undefined;
  }
}
