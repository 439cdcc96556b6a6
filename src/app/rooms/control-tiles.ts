/*
 * Picks the curtains and thermostats out of a list of devices and shows a tile for each; other
 * devices are passed over. Moves of a curtain go to the `commands` input, while taps on schedules
 * or a thermostat lead to other pages. Both lists are computed, so they follow the `devices`
 * input.
 */
import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { thermometerOutline } from 'ionicons/icons';
import { AppConstants } from '../core/brand/app-constants';
import { DeviceCommands } from '../core/devices/device-commands';
import { LiveDevice } from '../core/devices/live-device';
import { NavService } from '../core/pages/nav.service';
import { DeviceTile } from '../ui/device-tile';
import { CurtainTile } from './curtain-tile';

const { CURTAINS, THERMOSTATS } = AppConstants;

/** The tiles of the curtains and thermostats among these devices. */
@Component({
  selector: 'rooms-control-tiles',
  imports: [CurtainTile, DeviceTile, TranslatePipe],
  template: `
    @for (curtain of curtains(); track curtain) {
      <room-curtain-tile
        [curtain]="curtain"
        (moved)="commands().moveCurtain(curtain, $event.to, $event.position)"
        (schedulesTapped)="goToSchedules(curtain)"
      />
    }
    @for (thermostat of thermostats(); track thermostat) {
      <ui-device-tile
        [name]="thermostat.listed().name"
        [typeName]="'SwitchesInRoomPage.thermostat' | translate"
        [icon]="thermostatIcon"
        [isReachable]="thermostat.isReachable()"
        (opened)="goToThermostat(thermostat)"
      />
    }
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class ControlTiles {
  readonly devices = input.required<readonly LiveDevice[]>();
  readonly commands = input.required<DeviceCommands>();
  protected readonly thermostatIcon = thermometerOutline;
  /**
   * The inputs have no value yet when this runs. That works because `devicesOfType` only returns a
   * computed signal, which reads `devices` later, when the template asks for it.
   */
  protected readonly curtains = this.devicesOfType(CURTAINS);
  protected readonly thermostats = this.devicesOfType(THERMOSTATS);
  private readonly navCtrl = inject(NavService);

  protected goToThermostat(thermostat: LiveDevice) {
    const { recordId: id } = thermostat.listed();
    // The page opens only with a connection through the broker, which is a separate check from the
    // `isReachable` that the tile shows. Otherwise the user is told why.
    if (thermostat.isOnlineViaBroker()) void this.navCtrl.push('ThermostatPage', { id });
    else void this.commands().explainUnreachable(thermostat);
  }

  protected goToSchedules = (curtain: LiveDevice) =>
    void this.navCtrl.push('DisplaySchedulePage', {
      switch: toDeviceRecord(curtain),
      type: 'curtain',
    });

  private devicesOfType(types: Record<string, 1>) {
    // The tables have type identifiers as their keys, so `in` asks whether the identifier is
    // listed; the value beside it is not read.
    const hasType = ({ listed }: LiveDevice) =>
      (listed().info.device_Type?.identifier ?? '') in types;
    return computed(() => this.devices().filter(hasType));
  }
}

/** The device in the form that the schedule page expects. */
const toDeviceRecord = ({ id, listed }: LiveDevice) => {
  // `device_id` and `UDid` are set after the spread, so they win over properties of the same name
  // in `info`.
  const { recordId: UDid, info } = listed();
  return { ...info, device_id: id, UDid };
};
