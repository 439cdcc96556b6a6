/*
 * Condenses the measurements of a room's devices into one strip of chips and opens the history of
 * a tapped kind. The chips follow the live devices through computed values: power is a sum, and
 * the other kinds are combined by `combineMeasurements`. Gas alarms take a path of their own,
 * because they must outlast a lost connection and move to the front. The history needs the
 * devices' cloud records, which are loaded on the first tap.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { LiveDevice } from '../core/devices/live-device';
import {
  combineMeasurements,
  hasSensors,
  Measurements,
  SensorKey,
  SensorKind,
  sensorKinds,
} from '../core/devices/sensors';
import { Say } from '../core/dialogs/say.service';
import { UserDevice } from '../core/model/device';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { SensorsModals } from '../sensors/sensors.modals';
import { renderInBatches } from '../ui/render-in-batches';
import { SensorChip } from '../ui/sensor-chip';

/** The room's sensor values, one chip for each kind; a tap opens the history of a day. */
@Component({
  selector: 'room-sensors',
  imports: [SensorChip, TranslatePipe],
  template: `
    <div class="sensor-strip">
      @for (kind of kinds(); track kind.key) {
        @if (kind.key === 'power') {
          <ui-sensor-chip
            sensorType="power"
            unit="W"
            [value]="watts()"
            [name]="'SwitchesInRoomPage.power' | translate"
          />
        } @else {
          <button type="button" (click)="goToSensorStats(kind)">
            <ui-sensor-chip
              [sensorType]="kind.key"
              [name]="kind.name | translate"
              [value]="values()[kind.key]"
            />
          </button>
        }
      }
    </div>
  `,
  styles: `
    :host {
      display: block;
    }
    button {
      padding: 0;
      background: none;
      color: inherit;
      font: inherit;
    }
  `,
})
export class RoomSensors {
  readonly devices = input.required<readonly LiveDevice[]>();
  readonly roomId = input('');

  /**
   * Devices that do not respond would contribute old values, so they are left out of the power and
   * the current measurements.
   */
  private readonly responsiveDevices = computed(() =>
    this.devices().filter(({ isUnresponsive }) => !isUnresponsive()),
  );
  /**
   * A device without a power value counts as 0: readings of 40, none and 15 give 55.
   */
  protected readonly watts = computed(() =>
    this.responsiveDevices().reduce((sum, { watts }) => sum + (watts() ?? 0), 0),
  );
  /** Alarms of the room's gas sensors, which stay until the sensor reports again. */
  private readonly gasAlarms = computed(() => {
    const lastMeasurements = this.local.getSensorReadings<Measurements>(
      this.local.getCurrentHome() ?? '',
    );
    // Goes through all devices, not just the responsive ones, so an alarm stays visible when its
    // sensor falls silent.
    return this.devices().flatMap(({ id, measurements }): Measurements[] => {
      // The stored reading is used only while the device has no gas value of its own, so a newer
      // all-clear replaces a stored alarm.
      const gas = measurements().gas ?? lastMeasurements[id]?.gas;
      return gas?.val === 'detected' ? [{ gas }] : [];
    });
  });
  protected readonly values = computed(() => {
    const current = this.responsiveDevices().map(({ measurements }) => measurements());
    const all = [...current, ...this.gasAlarms()];
    const values = sensorKinds.map((kind) => [kind.key, combineMeasurements(all, kind)] as const);
    return Object.fromEntries(values) as Partial<Record<SensorKey, number | string>>;
  });
  private readonly hasGasAlarm = computed(() => this.values().gas === 'detected');
  /** The switches are rendered first; the strip has its final height already. */
  private readonly renderedKinds = renderInBatches(signal(sensorKinds), 0);
  protected readonly kinds = computed(() => {
    // Power stands outside the batches and is therefore there from the start.
    const kinds = [{ key: 'power' } as const, ...this.renderedKinds()];
    const isUrgent = ({ key }: (typeof kinds)[0]) => key === 'gas' && this.hasGasAlarm();
    // Both filters keep the order, so an alarm turns power, temperature, gas into gas, power,
    // temperature. Without one nothing moves.
    return [...kinds.filter(isUrgent), ...kinds.filter((kind) => !isUrgent(kind))];
  });

  private readonly ds = inject(DataService);
  /**
   * The computed values above may use this field although it is set later, since they run only
   * when read.
   */
  private readonly local = inject(LocalService);
  private readonly say = inject(Say);
  private readonly sensorsModals = inject(SensorsModals);
  private sensorDevices: UserDevice[] = [];

  protected goToSensorStats({ name: text, key, stats }: SensorKind) {
    const name = this.say.translate(text);
    // Only an explicit `false` means that there is no history; a kind that leaves `stats`
    // undefined has one.
    if (stats === false) return this.say.toast('SwitchesInRoomPage.noSensorStats', { name });
    this.getDevicesForSensorData((device_ids) => {
      if (device_ids.length)
        return this.sensorsModals.openSensorStats({ name, sensor_name: key, device_ids });
      this.say.alert('SwitchesInRoomPage.noSensors', 'SwitchesInRoomPage.noSensorsText');
    });
  }

  /** Loads the devices only until some are found. */
  private getDevicesForSensorData(ok: (devices: UserDevice[]) => void) {
    // Answers within the call when devices are known, otherwise after the request.
    if (this.sensorDevices.length) return ok(this.sensorDevices);
    this.ds.getSboards(
      this.local.getCurrentHome() ?? '',
      ({ rooms }) => {
        // A room missing from the answer gives an empty list, which leads to the same alert as a
        // room without sensors.
        const devices = rooms.find(({ room_id }) => room_id === this.roomId())?.devices ?? [];
        this.sensorDevices = devices.filter(({ device_info }) =>
          hasSensors(device_info?.sensors_capability),
        );
        ok(this.sensorDevices);
      },
      (failure) => console.info('Could not load the devices with sensors', failure),
      true,
      'wubodevice,swappliance,room',
    );
  }
}
