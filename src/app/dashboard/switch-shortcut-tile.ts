import { Component, computed, inject, input, output } from '@angular/core';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { applianceIconClass } from '../ui/appliance-icons';
import { DashboardState } from './dashboard-state';
import { SwitchShortcut } from './shortcuts';

/** Turns one switch over; cream while it is on. */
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
      (click)="turn.emit(!isOn())"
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
    /* The state of the last visit, until the device has told. */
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
  readonly turn = output<boolean>();

  protected readonly liveSwitch = computed(() => {
    const { UDid, switch_no } = this.shortcut().switch_appliance;
    // The list tells when the device is known.
    return this.screenDevices.devices() && this.screenDevices.findSwitch(UDid.wd_id, switch_no);
  });
  /** What is known last, which a tap turns over also before the device has told, or when it is gone. */
  protected readonly isOn = computed(() => !!this.liveSwitch()?.on());
  protected readonly isStateKnown = computed(() => {
    const liveSwitch = this.liveSwitch();
    return liveSwitch?.device.switchStates()[liveSwitch.switchNo - 1] !== undefined;
  });
  protected readonly icon = computed(() =>
    applianceIconClass(this.liveSwitch()?.record()?.appliance_type),
  );
}
