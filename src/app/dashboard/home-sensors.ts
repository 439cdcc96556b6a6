/*
 * Shows a tile for each value that a device on the screen has reported or had stored from the last
 * visit. Live measurements take precedence over stored ones, and what is shown depends on whether
 * the device is silent and whether the devices have had time to report. An effect writes the live
 * values back to local storage, together with the old ones that are still worth keeping. Tapping a
 * tile opens an alert with the sensor's place and the age of its value.
 */
import { Component, computed, effect, inject, untracked } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { LiveDevice } from '../core/devices/live-device';
import { Measurement, Measurements, SensorKind, sensorKinds } from '../core/devices/sensors';
import { Say } from '../core/dialogs/say.service';
import { LocalService } from '../core/storage/local.service';
import { SensorIcon } from '../ui/sensor-icon';
import { SensorValue } from '../ui/sensor-value';
import { DashboardState } from './dashboard-state';

/** The home's sensor values, one tile for each. */
@Component({
  selector: 'home-sensors',
  imports: [SensorIcon, SensorValue, TranslatePipe],
  template: `
    @if (sensors().length) {
      <h2 class="section-heading">{{ 'HomePage.sensorData' | translate }}</h2>
      <div class="tiles small devices">
        @for (sensor of sensors(); track sensor.device.id + sensor.kind.key) {
          <button
            type="button"
            class="tile"
            [class.renewing]="sensor.isOld"
            (click)="showSensorDetails(sensor)"
          >
            <ui-sensor-value
              [sensorType]="sensor.kind.key"
              [value]="sensor.value"
              [unit]="' ' + (sensor.kind.units ?? '')"
            />
            <ui-sensor-icon [sensorType]="sensor.kind.key" />
            <span class="name">{{ sensor.kind.name | translate }}</span>
            <small>{{ sensor.device.listed().room?.name }}</small>
            <small>{{ sensor.device.listed().name }}</small>
          </button>
        }
      </div>
    }
  `,
  styles: `
    .tile {
      display: grid;
      grid-template-columns: 1fr auto;
      align-content: start;
      align-items: center;
      min-height: 112px;
      padding: var(--small-padding);
      text-align: start;
    }
    ui-sensor-value {
      min-height: 28px;
      font-size: 21px;
    }
    /* An old value, until the sensor reports again. */
    .renewing ui-sensor-value {
      opacity: 0.45;
    }
    .name,
    small {
      grid-column: span 2;
      overflow-wrap: anywhere;
    }
    .name {
      margin: 6px 0 2px;
      font: var(--type-label);
    }
    small {
      font: var(--type-small);
      color: var(--text-quiet);
    }
  `,
})
export class HomeSensors {
  private readonly local = inject(LocalService);
  private readonly say = inject(Say);
  private readonly state = inject(DashboardState);
  private readonly homeId = this.state.records.home;

  /** Values of the last visit, shown until the sensors report again. */
  private readonly lastMeasurements = computed(() =>
    this.local.getSensorReadings<Measurements>(this.homeId()),
  );

  /**
   * Goes through the known sensor kinds for each device, so one device can give several tiles, and
   * tiles follow the order of the devices and then of the kinds.
   */
  protected readonly sensors = computed(() =>
    this.state.screenDevices.devices().flatMap((device) =>
      sensorKinds.flatMap((kind): SensorTile[] => {
        const reported = device.measurements()[kind.key];
        const measurement = reported ?? this.lastMeasurements()[device.id]?.[kind.key];
        // Neither reported now nor stored: this device gets no tile for this kind.
        if (!measurement) return [];
        const { val: value, ts } = measurement;
        const tile = { device, kind, value, ts, isOld: false };
        // An alarm stays until the sensor reports again.
        if (kind.key === 'gas' && value === 'detected') return [tile];
        // Silent means unresponsive, or still without a report of this kind after the settling
        // time. Before that time a missing report only makes the value old.
        const isSilent = device.isUnresponsive() || (!reported && this.state.hasSettled());
        // A stored temperature of 21 stays visible but faded, as a number still tells something. A
        // silent sensor with a text value keeps its tile but loses the value.
        if (isSilent && typeof value !== 'number') return [{ ...tile, value: undefined }];
        return [{ ...tile, isOld: isSilent || !reported }];
      }),
    ),
  );

  constructor() {
    // Runs again when devices, their measurements or the settled state change. The stored readings
    // and the home id are read untracked, so they don't trigger it.
    effect(() => {
      const { devices, find } = this.state.screenDevices;
      const reported = devices()
        .map(({ id, measurements }) => [id, measurements()] as const)
        .filter(([, measured]) => Object.keys(measured).length);
      // Once the devices have had time to report, only unreachable ones keep their old values.
      const others = Object.entries(untracked(this.lastMeasurements)).filter(
        ([id]) => !this.state.hasSettled() || find(id)?.isUnresponsive(),
      );
      // Reported entries come last and so replace the stored entry with the same device id, as a
      // whole and not kind by kind.
      const readings = Object.fromEntries([...others, ...reported]);
      this.local.setSensorReadings(untracked(this.homeId), readings);
    });
  }

  /**
   * The age is worked out at the tap and does not advance while the alert is open. The text
   * without a room is used when the device has none.
   */
  protected showSensorDetails({ device, kind, ts }: SensorTile) {
    const { name: deviceName, room } = device.listed();
    const name = this.say.translate(kind.name);
    const time = this.formatAge(ts);
    const text = room?.name ? 'HomePage.sensorInRoom' : 'HomePage.sensorOfDevice';
    this.say.alert(name, text, { name, room: room?.name, device: deviceName, time });
  }

  /**
   * Rounds to whole minutes, and from 60 minutes on to whole hours: 20 seconds give 0 and the "few
   * seconds" text, 90 seconds give 2 minutes, 100 minutes give 2 hours. There is no larger unit,
   * so two days read as 48 hours.
   */
  private formatAge(timestamp: number): string {
    const minutes = Math.round((Date.now() - timestamp) / 60_000);
    if (!minutes) return this.say.translate('HomePage.fewSeconds');
    const formatter = new Intl.RelativeTimeFormat(document.documentElement.lang);
    // Negative numbers make the formatter speak of the past.
    return minutes < 60
      ? formatter.format(-minutes, 'minute')
      : formatter.format(-Math.round(minutes / 60), 'hour');
  }
}

/**
 * One value of one device; the device id and the kind's key together identify the tile in the
 * template.
 */
interface SensorTile {
  device: LiveDevice;
  kind: SensorKind;
  /** Undefined for motion and gas while the device is silent. */
  value: Measurement['val'] | undefined;
  /** Timestamp of the report. */
  ts: number;
  /**
   * Fades the value. Stays false for a gas alarm and where the value has been removed.
   */
  isOld: boolean;
}
