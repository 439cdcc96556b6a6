/*
 * Shows a measuring device as a tile. A tap builds a list of sensor kinds from the device's
 * current measurements, waits for the user to pick one, and passes that kind with the device's id
 * and name to the statistics dialog.
 */
import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { thermometerOutline } from 'ionicons/icons';
import { deviceTypeName } from '../core/devices/device-type-name';
import { LiveDevice } from '../core/devices/live-device';
import { sensorKinds } from '../core/devices/sensors';
import { Say } from '../core/dialogs/say.service';
import { SensorsModals } from '../sensors/sensors.modals';
import { DeviceTile } from '../ui/device-tile';
import { pickOne } from '../ui/prompts/pick-one';

/** A device that only measures; a tap opens the history of one of its sensors. */
@Component({
  selector: 'rooms-sensor-hub-tile',
  imports: [DeviceTile, TranslatePipe],
  template: `
    <ui-device-tile
      [name]="device().listed().name"
      [typeName]="typeName() | translate"
      [icon]="icon"
      [isReachable]="device().isReachable()"
      (opened)="open()"
    />
  `,
  styles: `
    :host {
      display: grid;
    }
  `,
})
export class SensorHubTile {
  readonly device = input.required<LiveDevice>();
  protected readonly icon = thermometerOutline;
  protected readonly typeName = computed(() =>
    deviceTypeName(this.device().listed().info.device_Type?.alias_name),
  );
  private readonly pick = pickOne();
  private readonly say = inject(Say);
  private readonly sensorsModals = inject(SensorsModals);

  protected async open() {
    const { id: wd_id, listed, measurements } = this.device();
    // Only an explicit false excludes a kind; one without a stats entry stays.
    const kinds = sensorKinds.filter(({ stats }) => stats !== false);
    const measured = kinds.filter(({ key }) => measurements()[key]);
    // Falls back to every kind with statistics when nothing has been measured yet, so the user
    // still gets a choice and choices[0] below exists.
    const choices = (measured.length ? measured : kinds).map((kind) => ({
      label: this.say.translate(kind.name),
      value: kind,
    }));
    // The first choice is preselected.
    const question = {
      head: 'SensorStatsPage.sensor',
      ok: 'common.okay',
      chosen: choices[0]!.value,
    };
    const kind = await this.pick(question, choices);
    // Without a picked kind, nothing opens.
    if (!kind) return;
    const name = this.say.translate(kind.name);
    const device_ids = [{ wd_id, device_name: listed().name }];
    this.sensorsModals.openSensorStats({ name, sensor_name: kind.key, device_ids });
  }
}
