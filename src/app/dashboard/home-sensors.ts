import { Component, computed, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { LiveDevice } from '../core/devices/live-device';
import { SensorKind, sensorKinds } from '../core/devices/sensors';
import { Say } from '../core/dialogs/say.service';
import { SensorIcon } from '../ui/sensor-icon';
import { SensorValue } from '../ui/sensor-value';
import { DashboardState } from './dashboard-state';

/** What the home's sensors have reported, one tile a value. */
@Component({
  selector: 'home-sensors',
  imports: [SensorIcon, SensorValue, TranslatePipe],
  template: `
    @if (sensors().length) {
      <h2 class="section-heading">{{ 'HomePage.sensorData' | translate }}</h2>
      <div class="tiles small devices">
        @for (sensor of sensors(); track sensor.device.id + sensor.kind.key) {
          <button type="button" class="tile" (click)="showSensorDetails(sensor)">
            <ui-sensor-value
              [kind]="sensor.kind.key"
              [value]="sensor.device.measurements()[sensor.kind.key]?.val"
              [unit]="' ' + (sensor.kind.units ?? '')"
            />
            <ui-sensor-icon [kind]="sensor.kind.key" />
            <span class="name">{{ sensor.kind.name | translate }}</span>
            <small>{{ sensor.device.about().room?.name }}</small>
            <small>{{ sensor.device.about().name }}</small>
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
  private readonly feed = inject(DashboardState).feed;
  private readonly say = inject(Say);

  protected readonly sensors = computed(() =>
    this.feed
      .devices()
      .flatMap((device) =>
        sensorKinds
          .filter(({ key }) => device.measurements()[key])
          .map((kind): Sensor => ({ device, kind })),
      ),
  );

  protected showSensorDetails({ device, kind }: Sensor) {
    const { name: deviceName, room } = device.about();
    const name = this.say.text(kind.name);
    const time = this.since(device.measurements()[kind.key]?.ts ?? Date.now());
    const text = room?.name ? 'HomePage.sensorInRoom' : 'HomePage.sensorOfDevice';
    this.say.alert(name, text, { name, room: room?.name, device: deviceName, time });
  }

  private since(time: number): string {
    const minutes = Math.round((Date.now() - time) / 60_000);
    if (!minutes) return this.say.text('HomePage.fewSeconds');
    const words = new Intl.RelativeTimeFormat(document.documentElement.lang);
    return minutes < 60
      ? words.format(-minutes, 'minute')
      : words.format(-Math.round(minutes / 60), 'hour');
  }
}

interface Sensor {
  device: LiveDevice;
  kind: SensorKind;
}
