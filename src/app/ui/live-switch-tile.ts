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
      [switchType]="record()?.switch_type ?? 'toggle'"
      [applianceType]="record()?.appliance_type"
      [isOn]="tile().on()"
      [busy]="tile().busy()"
      [reachability]="reachability()"
      [isPhoneOffline]="isPhoneOffline()"
      [runningTime]="record()?.runn_hr ?? [0, 0, 0]"
      [step]="tile().step()"
      [steps]="tile().steps()"
      [colour]="tile().device.colour() ?? recordColour()"
      [dotColour]="dotColour()"
      [healthCode]="healthCode()"
      [hasRemote]="hasRemote()"
      (toggled)="toggled.emit($event)"
      (dimmed)="dimmed.emit($event)"
      (settingsTapped)="settingsTapped.emit()"
      (colourTapped)="colourTapped.emit()"
      (remoteTapped)="remoteTapped.emit()"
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
  readonly isPhoneOffline = input(false);
  /** The colours of the dots, by the records' `display_color`. */
  readonly dotColours = input<readonly string[]>();
  readonly hasRemote = input(false);

  readonly toggled = output<boolean>();
  readonly dimmed = output<number>();
  readonly settingsTapped = output();
  readonly colourTapped = output();
  readonly remoteTapped = output();

  protected readonly record = computed(() => this.tile().record());
  protected readonly reachability = computed(() => {
    const { isOnlineViaBroker, isOnlineViaLan } = this.tile().device;
    // What the broker said last leads nowhere without internet.
    if (isOnlineViaBroker() && !this.isPhoneOffline()) return 'all';
    return isOnlineViaLan() ? 'home' : 'none';
  });
  protected readonly healthCode = computed(() => {
    const { isReachable, gsmHealth: health, listed } = this.tile().device;
    return isReachable() ? (health() ?? listed().info.health) : undefined;
  });
  protected readonly dotColour = computed(() => {
    const dots = this.dotColours();
    return dots && (dots[this.record()?.display_color ?? -1] ?? '#000');
  });
  protected recordColour() {
    const colour = this.record()?.current_color;
    return (typeof colour === 'string' && isHex(colour)) || undefined;
  }
}
