/*
 * Sends power and dimmer level for a group through the shared `ColorPickerState`, whose members
 * also determine which key is highlighted. A key press sends a power state without a level;
 * releasing the slider sends a level along with the last pressed power state. The slider and its
 * dial exist only for the kind "regulator".
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { GroupControl } from '../core/model/device';
import { LevelSlider } from '../ui/level-slider';
import { RemoteLayout, RemoteRow } from '../ui/remote/remote-layout';
import { ColorPickerState } from './color-picker-state';

/** Switches a group on or off and shows whether any member is on; dimmers also have a level. */
@Component({
  selector: 'lights-group-power',
  imports: [LevelSlider, RemoteLayout, TranslatePipe],
  template: `
    @if (kind() === 'regulator') {
      <h2 class="section-heading">{{ 'ColorPickerPage.dimmingTitle' | translate }}</h2>
      <div class="meter" aria-hidden="true">
        <i [style.rotate.deg]="140 + 3 * level()"></i>
        <b>{{ level() }}</b>
      </div>
      <ui-level-slider
        [label]="'ColorPickerPage.dimmingTitle' | translate"
        [value]="level()"
        (dragged)="level.set($event)"
        (released)="send(undefined, $event)"
      />
    }
    @if (kind() !== 'toggle') {
      <h2 class="section-heading">{{ 'ColorPickerPage.powerTitle' | translate }}</h2>
    }
    <ui-remote-layout [wide]="true" [rows]="keys()" />
  `,
  styles: `
    :host {
      display: block;
      --track: var(--surface-key);
    }
    h2 {
      margin-bottom: var(--space-2);
    }
    ui-remote-layout {
      margin-top: var(--space-4);
    }
    .meter {
      display: grid;
      place-items: center;
      width: 132px;
      height: 132px;
      margin: var(--space-3) auto var(--space-4);
      border-radius: 50%;
      background: var(--item-bg);
      font: var(--type-number);

      > * {
        grid-area: 1 / 1;
      }
      i {
        width: 100%;
        height: 6px;
        background: linear-gradient(to right, transparent 82%, var(--orange) 82%);
      }
      b {
        font-weight: inherit;
      }
    }
  `,
})
export class GroupPower {
  readonly kind = input<GroupControl['group_type']>('toggle');
  /**
   * Starts at 0 and follows the slider alone, not the members. Dragging only turns the dial, for
   * example to 140 + 3 * 50 = 290 degrees at level 50; the command goes out on release.
   */
  protected readonly level = signal(0);
  private readonly state = inject(ColorPickerState);
  /**
   * Null until a key has been pressed in this component.
   */
  private lastPower: 0 | 1 | null = null;
  /** Whether any reachable member is on; undefined if none is reachable. */
  private readonly isOn = computed(() => {
    const members = this.state.members().filter(({ device }) => device.isOnlineViaBroker());
    return members.length ? members.some(({ on }) => on()) : undefined;
  });
  /**
   * Compared with true and false explicitly, so that neither key is highlighted while `isOn` is
   * undefined.
   */
  protected readonly keys = computed((): RemoteRow[] => [
    [
      { label: 'common.on', isHighlighted: this.isOn() === true, press: () => this.send(1) },
      { label: 'common.off', isHighlighted: this.isOn() === false, press: () => this.send(0) },
    ],
  ]);

  protected send(on?: 0 | 1, level: number | null = null) {
    // `??` keeps a stored or given 0, which `||` would drop. Releasing at 40 sends (null, 40)
    // before any key press and (1, 40) after "on".
    this.lastPower = on ?? this.lastPower;
    this.state.switchGroup(this.lastPower, level);
  }
}
