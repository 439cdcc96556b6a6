/*
 * Connects a live switch to the plain inputs of `ui-switch-tile`, which does the drawing. State
 * flows down from the switch, its record and its device through signals; the events of the inner
 * tile are passed up unchanged. Nothing is sent to the device here, so the parent has to act on
 * the events.
 */
import { Component, computed, input, output } from '@angular/core';
import { LiveSwitch } from '../core/devices/live-device';
import { isHex } from '../core/utils/colours';
import { SwitchTile } from './switch-tile';

/** Tile of a live switch. Updates alone when its device reports, without the page around it. */
@Component({
  selector: 'ui-live-switch-tile',
  imports: [SwitchTile],
  template: `
    <ui-switch-tile
      [name]="record()?.name ?? ''"
      [switchType]="record()?.switch_type ?? 'toggle'"
      [applianceType]="record()?.appliance_type"
      [isOn]="liveSwitch().on()"
      [busy]="liveSwitch().busy()"
      [reachability]="reachability()"
      [isPhoneOffline]="isPhoneOffline()"
      [runningTime]="record()?.runn_hr ?? [0, 0, 0]"
      [step]="liveSwitch().step()"
      [steps]="liveSwitch().steps()"
      [colour]="liveSwitch().device.colour() ?? recordColour()"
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
  readonly liveSwitch = input.required<LiveSwitch>();
  readonly isPhoneOffline = input(false);
  /** By the records' `display_color`. */
  readonly dotColours = input<readonly string[]>();
  readonly hasRemote = input(false);

  readonly toggled = output<boolean>();
  readonly dimmed = output<number>();
  readonly settingsTapped = output();
  readonly colourTapped = output();
  readonly remoteTapped = output();

  /**
   * May be undefined; the template then shows an empty name, the type `toggle` and a running time
   * of zeros.
   */
  protected readonly record = computed(() => this.liveSwitch().record());
  /**
   * Depends on the phone as well as the device, so it is computed anew when either changes.
   */
  protected readonly reachability = computed(() =>
    this.liveSwitch().device.reachability(this.isPhoneOffline()),
  );
  /**
   * Left out while the device is unreachable. Otherwise `gsmHealth` comes first, and the listed
   * health only replaces null or undefined, not a 0.
   */
  protected readonly healthCode = computed(() => {
    const { gsmHealth, listed } = this.liveSwitch().device;
    return this.reachability() === 'none' ? undefined : (gsmHealth() ?? listed().info.health);
  });
  /**
   * Undefined without a list of colours. With one, a missing record or an index outside the list
   * gives black: -1 finds nothing in an array.
   */
  protected readonly dotColour = computed(() => {
    const colours = this.dotColours();
    return colours && (colours[this.record()?.display_color ?? -1] ?? '#000');
  });
  protected recordColour() {
    const colour = this.record()?.current_color;
    return (typeof colour === 'string' && isHex(colour)) || undefined;
  }
}
