import { Component, computed, inject, input, signal } from '@angular/core';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { LiveDevice } from '../core/devices/live-device';
import {
  averageOf,
  sensesSomething,
  SensorKey,
  SensorKind,
  sensorKinds,
} from '../core/devices/sensors';
import { AlertService } from '../core/dialogs/alert.service';
import { ToastService } from '../core/dialogs/toast.service';
import { UserDevice } from '../core/model/device';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { SensorsModals } from '../sensors/sensors.modals';
import { screenfuls } from '../ui/screenfuls';
import { SensorChip } from '../ui/sensor-chip';

/** What the room's sensors say, one chip a kind; a tap opens the day's history. */
@Component({
  selector: 'room-sensors',
  imports: [SensorChip, TranslatePipe],
  template: `
    <div class="sensor-strip">
      <ui-sensor-chip
        kind="power"
        unit="W"
        [value]="watts()"
        [name]="'SwitchesInRoomPage.power' | translate"
      />
      @for (kind of kinds(); track kind.key) {
        <button type="button" (click)="goToSensorStats(kind)">
          <ui-sensor-chip [kind]="kind.key" [name]="kind.name" [value]="values()[kind.key]" />
        </button>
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
    }
  `,
})
export class RoomSensors {
  readonly devices = input.required<readonly LiveDevice[]>();
  readonly room = input('');

  /** The room's lamps come first; the strip has its height already. */
  protected readonly kinds = screenfuls(signal(sensorKinds), 0);
  protected readonly watts = computed(() =>
    this.devices().reduce((sum, { watts }) => sum + (watts() ?? 0), 0),
  );
  protected readonly values = computed(() => {
    const all = this.devices().map(({ readings }) => readings());
    const latest = (key: SensorKey) =>
      all
        .flatMap((readings) => readings[key] ?? [])
        .reduce((a, b) => (b.ts >= a.ts ? b : a), { val: 0, ts: 0 }).val;
    return {
      temp: averageOf(all, 'temp'),
      hum: averageOf(all, 'hum'),
      ...{ mot: latest('mot'), lux: latest('lux'), gas: latest('gas'), dust: latest('dust') },
    };
  });

  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly alert = inject(AlertService);
  private readonly toast = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly modals = inject(SensorsModals);
  private found: UserDevice[] = [];

  protected goToSensorStats({ name, key, stats }: SensorKind) {
    if (stats === false) {
      const text = this.say('SwitchesInRoomPage.noSensorStats', { name });
      return void this.toast.bottomToast_Short(text);
    }
    this.getDevicesForSensorData((device_ids) => {
      if (device_ids.length)
        return this.modals.openSensorStats({ name, sensor_name: key, device_ids });
      const [head, text] = ['SwitchesInRoomPage.noSensors', 'SwitchesInRoomPage.noSensorsText'];
      void this.alert.showAlert(this.say(head), this.say(text));
    });
  }

  /** Asks the cloud once, until there are some. */
  private getDevicesForSensorData(ok: (devices: UserDevice[]) => void) {
    if (this.found.length) return ok(this.found);
    this.ds.getSboards(
      this.local.getCurrentHome() ?? '',
      ({ rooms }) => {
        const devices = rooms.find(({ room_id }) => room_id === this.room())?.devices ?? [];
        this.found = devices.filter(({ device_info }) =>
          sensesSomething(device_info?.sensors_capability),
        );
        ok(this.found);
      },
      (failure) => console.info('The devices with sensors are not known', failure),
      true,
      'wubodevice,swappliance,room',
    );
  }

  private say = (key: string, values?: object) => this.translate.instant(key, values) as string;
}
