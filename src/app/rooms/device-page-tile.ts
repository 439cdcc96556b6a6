import { Component, computed, inject, input, OnInit, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { keyOutline, notificationsOutline, videocamOutline, waterOutline } from 'ionicons/icons';
import { AppConstants } from '../core/brand/app-constants';
import { TyService } from '../core/cameras/ty.service';
import { mergeLastSeen, toDoorState } from '../core/devices/door';
import { LiveDevices } from '../core/devices/live-devices';
import { deviceIDToMacID, deviceName } from '../core/utils/devices';
import { HomeRecords } from '../core/homes/home-records';
import { OtherDevice } from '../core/model/device';
import { NavService } from '../core/pages/nav.service';
import { DataService } from '../core/rest/data.service';
import { LocksModals } from '../locks/locks.modals';
import { SensorsModals } from '../sensors/sensors.modals';
import { DeviceTile } from '../ui/device-tile';
import { infoOf, OwnScreenKind, ownScreenOf, typeOf } from './device-pages';

/** A motor, lock, door sensor or camera, with the way to its own screen. */
@Component({
  selector: 'rooms-own-screen-tile',
  imports: [DeviceTile, IonIcon, TranslatePipe],
  template: `
    <ui-device-tile
      [name]="name()"
      [typeName]="text() && (text() | translate)"
      [icon]="look().icon"
      [glyph]="look().glyph ?? ''"
      [busy]="opening()"
      (opened)="open()"
    >
      @if (kind() === 'camera') {
        <button
          type="button"
          class="disc"
          [attr.aria-label]="'RoomsPage.notificationsOf' | translate: { name: name() }"
          (click)="goToDoorbellNotifications()"
        >
          <ion-icon aria-hidden="true" [icon]="bell" />
        </button>
      }
    </ui-device-tile>
  `,
  styles: `
    :host {
      display: grid;
    }
  `,
})
export class OwnScreenTile implements OnInit {
  readonly device = input.required<OtherDevice>();

  protected readonly bell = notificationsOutline;
  protected readonly name = computed(() => deviceName(this.device()));
  protected readonly kind = computed(() => ownScreenOf(this.device()) ?? 'camera');
  protected readonly look = computed(() => looks[this.kind()]);
  /** What it is, or whether the door is open. */
  protected readonly text = computed(() => {
    const closed = this.kind() === 'doorSensor' ? this.live()?.door().closed : undefined;
    if (closed === undefined) return this.look().text;
    return closed ? 'RoomsPage.doorClosed' : 'RoomsPage.doorOpen';
  });
  /** The camera's live view is on its way. */
  protected readonly opening = signal(false);

  private readonly all = inject(LiveDevices);
  private readonly live = computed(() => this.all.find(this.device().wd_id));
  private readonly ds = inject(DataService).background;
  private readonly locks = inject(LocksModals);
  private readonly records = inject(HomeRecords);
  private readonly sensors = inject(SensorsModals);
  private readonly navCtrl = inject(NavService);
  private readonly ty = inject(TyService);

  /** A door sensor sleeps until its door moves: the cloud knows what it said last. */
  ngOnInit() {
    const live = this.live();
    if (this.kind() !== 'doorSensor' || !live || live.door().closed !== undefined) return;
    this.ds.getDoorSensorData(
      { wd_id: live.id, sensor: 'door' },
      (answer) => live.door.update((known) => mergeLastSeen(toDoorState(answer), known)),
      (failure) => console.info('Nobody knows how the door is', failure),
    );
  }

  protected open() {
    const { wd_id, _id: UDid } = this.device();
    const record = { ...this.device(), device_info: infoOf(this.device()) };
    switch (this.kind()) {
      case 'motor':
        return void this.navCtrl.push('MotorSwitchesPage', { id: UDid });
      case 'lock': {
        const mac_id = deviceIDToMacID(wd_id);
        return this.locks.openLock({ mac_id, lock_obj: record, gateway_list: this.gateways() });
      }
      case 'doorSensor':
        return this.sensors.openDoorSensor({ lock_obj: { ...record, device_id: wd_id, UDid } });
      case 'camera':
        return this.goToDoorBell();
    }
  }

  protected goToDoorbellNotifications = () =>
    void this.navCtrl.push('TyNotificationsPage', { devId: this.device().meta?.ty_dev_id });

  /** Through them some locks are operated, in whichever room they stand. */
  private gateways = (): OtherDevice[] =>
    [...this.records.index().devices.values()].filter(
      ({ device_type = '' }) => device_type in AppConstants.TT_GATEWAYS,
    );

  private goToDoorBell() {
    if (this.opening()) return;
    this.opening.set(true);
    const done = () => this.opening.set(false);
    const devId = this.device().meta?.ty_dev_id ?? '';
    void this.ty.startCameraLivePlay({ devId, deviceType: typeOf(this.device()) }, done, done);
  }
}

const looks: Record<OwnScreenKind, { text: string; icon?: string; glyph?: string }> = {
  motor: { text: 'RoomsPage.motor', icon: waterOutline },
  // Nobody knows from here whether it is locked.
  lock: { text: 'RoomsPage.doorLock', icon: keyOutline },
  doorSensor: { text: 'RoomsPage.doorSensor', glyph: 'var(--glyph-door)' },
  camera: { text: '', icon: videocamOutline },
};
