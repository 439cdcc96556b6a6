/*
 * Shows one switch shortcut as a button whose look follows the live switch, not the shortcut
 * record. The shortcut names a device and a switch number; liveSwitch looks these up among the
 * screen's devices, and the lit, dimmed and busy looks and the icon derive from it. Name and room
 * come from the shortcut itself, so they show even before a live switch is found. A tap sends
 * nothing from here: it emits the wanted state and leaves the switching to the parent.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { applianceIconClass } from '../ui/appliance-icons';
import { DashboardState } from './dashboard-state';
import { SwitchShortcut } from './shortcuts';

/** Toggles a switch; highlighted while it is on. */
@Component({
  selector: 'home-switch-shortcut',
  imports: [IonSpinner],
  template: `
    <button
      type="button"
      class="tile"
      [class.lit]="isOn()"
      [class.renewing]="!isStateKnown()"
      [attr.aria-pressed]="isOn()"
      [attr.aria-busy]="!!liveSwitch()?.busy()"
      (click)="toggled.emit(!isOn())"
    >
      <span class="sign">
        @if (liveSwitch()?.busy()) {
          <ion-spinner name="dots" />
        } @else {
          <i aria-hidden="true" [class]="icon()"></i>
        }
      </span>
      <span class="name">{{ shortcut().switch_appliance.name }}</span>
      <small>{{ shortcut().switch_appliance.room_id?.name }}</small>
    </button>
  `,
  styles: `
    :host,
    .tile {
      display: grid;
    }
    .tile {
      align-content: start;
      min-height: var(--tile-height);
      padding: var(--small-padding);
      text-align: start;
    }
    .sign {
      display: grid;
      place-items: center;
      width: 44px;
      height: 44px;
      margin-bottom: 10px;
      border-radius: 50%;
      background: var(--body-bg);
      font-size: 24px;
      color: var(--text-quiet);
    }
    .lit .sign {
      color: var(--accent, var(--orange));
    }
    /* The state of the last visit, until the device reports. */
    .renewing i {
      opacity: 0.45;
    }
    .name {
      font: var(--type-label);
      overflow-wrap: anywhere;
    }
    small {
      font: var(--type-small);
      color: var(--quiet);
      overflow-wrap: anywhere;
    }
  `,
})
export class SwitchShortcutTile {
  private readonly screenDevices = inject(DashboardState).screenDevices;
  readonly shortcut = input.required<SwitchShortcut>();
  /**
   * Carries the state to switch to, not the present one: a lit tile emits false.
   */
  readonly toggled = output<boolean>();

  /**
   * May be empty, so its readers use optional chaining. The tile is then off, dimmed and not busy,
   * and a tap emits true.
   */
  protected readonly liveSwitch = computed(() => {
    const { UDid, switch_no } = this.shortcut().switch_appliance;
    // Reading the list makes this follow devices that are added later.
    return this.screenDevices.devices() && this.screenDevices.findSwitch(UDid.wd_id, switch_no);
  });
  /**
   * The last known state. A tap toggles it even if the device is unreachable or has not reported
   * yet.
   */
  protected readonly isOn = computed(() => !!this.liveSwitch()?.on());
  /**
   * Switch numbers count from 1 and the states from index 0, so switch 3 reads index 2. A missing
   * live switch and a missing state both count as unknown, whereas a reported false is known.
   */
  protected readonly isStateKnown = computed(() => {
    const liveSwitch = this.liveSwitch();
    return liveSwitch?.device.switchStates()[liveSwitch.switchNo - 1] !== undefined;
  });
  /**
   * The shortcut's copy of the appliance has no appliance_type, so the type is taken from the live
   * record and is undefined until there is one.
   */
  protected readonly icon = computed(() =>
    applianceIconClass(this.liveSwitch()?.record()?.appliance_type),
  );
}
