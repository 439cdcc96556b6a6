/*
 * Shows one device as a tile whose icon, description and tap all depend on the page that
 * `devicePageOf` assigns to it. For a door sensor the description is the state of the door, kept
 * in the shared live device and loaded at the start, when a refresh is due and when the broker
 * connects. A tap pushes a page, opens a modal or starts the live view of a camera.
 */
import { Component, computed, inject, input, OnInit, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { keyOutline, notificationsOutline, videocamOutline, waterOutline } from 'ionicons/icons';
import { AppConstants } from '../core/brand/app-constants';
import { TyService } from '../core/cameras/ty.service';
import { mergeLastSeen, toDoorState } from '../core/devices/door-state';
import { LiveDevices } from '../core/devices/live-devices';
import { deviceIDToMacID, deviceInfoOf, deviceName, deviceTypeOf } from '../core/utils/devices';
import { HomeRecords } from '../core/homes/home-records';
import { OtherDevice } from '../core/model/device';
import { latestOnly } from '../core/pages/exclusive-request';
import { NavService } from '../core/pages/nav.service';
import { onAppEvent } from '../core/pages/on-app-event';
import { onRefreshDue } from '../core/pages/refresh';
import { DataService } from '../core/rest/data.service';
import { LastSeen } from '../core/rest/devices.calls';
import { LocksModals } from '../locks/locks.modals';
import { SensorsModals } from '../sensors/sensors.modals';
import { DeviceTile } from '../ui/device-tile';
import { DevicePage, devicePageOf } from './device-pages';

/** A motor, lock, door sensor or camera; a tap opens its page. */
@Component({
  selector: 'rooms-device-page-tile',
  imports: [DeviceTile, IonIcon, TranslatePipe],
  template: `
    <ui-device-tile
      [name]="name()"
      [typeName]="description() && (description() | translate)"
      [icon]="appearance().icon"
      [glyph]="appearance().glyph ?? ''"
      [busy]="isOpening()"
      (opened)="open()"
    >
      @if (page() === 'camera') {
        <button
          type="button"
          class="disc"
          [attr.aria-label]="'RoomsPage.notificationsOf' | translate: { name: name() }"
          (click)="goToDoorbellNotifications()"
        >
          <ion-icon aria-hidden="true" [icon]="bellIcon" />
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
export class DevicePageTile implements OnInit {
  readonly device = input.required<OtherDevice>();

  protected readonly bellIcon = notificationsOutline;
  protected readonly name = computed(() => deviceName(this.device()));
  /**
   * A device that fits none of the known types is treated as a camera, so there is always an
   * appearance and something to open.
   */
  protected readonly page = computed(() => devicePageOf(this.device()) ?? 'camera');
  protected readonly appearance = computed(() => appearances[this.page()]);
  /** Dictionary key of the device's kind, or of the door's state. */
  protected readonly description = computed(() => {
    // Undefined for other kinds of device, and for a door whose state is not known or whose live
    // device is not found. The general description is then shown, so an unknown door is not passed
    // off as open.
    const closed = this.page() === 'doorSensor' ? this.liveDevice()?.door().closed : undefined;
    if (closed === undefined) return this.appearance().description;
    return closed ? 'RoomsPage.doorClosed' : 'RoomsPage.doorOpen';
  });
  /** Whether the camera's live view is being opened. */
  protected readonly isOpening = signal(false);

  private readonly liveDevices = inject(LiveDevices);
  private readonly liveDevice = computed(() => this.liveDevices.find(this.device().wd_id));
  private readonly ds = inject(DataService).background;
  private readonly latestOnly = latestOnly();
  private readonly locksModals = inject(LocksModals);
  private readonly records = inject(HomeRecords);
  private readonly sensorsModals = inject(SensorsModals);
  private readonly navCtrl = inject(NavService);
  private readonly ty = inject(TyService);

  /**
   * Only registers the later loads. The first one waits for `ngOnInit`, because a required input
   * cannot be read in the constructor.
   */
  constructor() {
    onRefreshDue(() => this.loadDoorState());
    // Also while another page covers this one: reports may have been missed.
    onAppEvent('broker-connected', () => this.loadDoorState());
  }

  ngOnInit() {
    this.loadDoorState();
  }

  /** A door sensor reports only when its door moves, so the last state is loaded from the cloud. */
  private loadDoorState() {
    // May be undefined if the live devices do not include this one. Nothing is loaded then, and
    // the next refresh or connection tries again.
    const live = this.liveDevice();
    if (this.page() !== 'doorSensor' || !live) return;
    // Remembered to find out whether a report changes the door while the request is under way.
    const before = live.door();
    // If the door still holds the same object as before, the merge gets the answer alone. If a
    // report has replaced it meanwhile, that newer state is passed along too, so that a slow
    // answer does not simply overwrite it.
    const onAnswer = this.latestOnly((answer: LastSeen) =>
      live.door.update((current) =>
        mergeLastSeen(toDoorState(answer), current === before ? undefined : current),
      ),
    );
    // A failure is only logged, and the tile keeps the state it had.
    this.ds.getDoorSensorData({ wd_id: live.id, sensor: 'door' }, onAnswer, (failure) =>
      console.info('Could not load the state of the door', failure),
    );
  }

  protected open() {
    const { wd_id, _id: UDid } = this.device();
    // A copy with `device_info` replaced by what `deviceInfoOf` returns, for the modals of locks
    // and sensors; the input itself stays unchanged.
    const record = { ...this.device(), device_info: deviceInfoOf(this.device()) };
    switch (this.page()) {
      case 'motor':
        return void this.navCtrl.push('MotorSwitchesPage', { id: UDid });
      case 'lock': {
        const mac_id = deviceIDToMacID(wd_id);
        return this.locksModals.openLock({
          mac_id,
          lock_obj: record,
          gateway_list: this.getGateways(),
        });
      }
      case 'doorSensor':
        // The sensor's modal gets the two ids under other names than the device has them: `wd_id`
        // as `device_id` and `_id` as `UDid`.
        return this.sensorsModals.openDoorSensor({
          lock_obj: { ...record, device_id: wd_id, UDid },
        });
      case 'camera':
        return this.goToDoorBell();
    }
  }

  protected goToDoorbellNotifications = () =>
    void this.navCtrl.push('TyNotificationsPage', {
      id: this.device()._id,
      devId: this.device().meta?.ty_dev_id,
    });

  /** Some locks are operated through a gateway, which may be in any room. */
  private getGateways = (): OtherDevice[] =>
    [...this.records.index().devices.values()].filter(
      ({ device_type = '' }) => device_type in AppConstants.TT_GATEWAYS,
    );

  private goToDoorBell() {
    // A second tap while the view is being opened is ignored.
    if (this.isOpening()) return;
    this.isOpening.set(true);
    // Given for both outcomes, as the tile would otherwise stay busy after a failure and ignore
    // further taps.
    const done = () => this.isOpening.set(false);
    const devId = this.device().meta?.ty_dev_id ?? '';
    void this.ty.startCameraLivePlay(
      { devId, deviceType: deviceTypeOf(this.device()) },
      done,
      done,
    );
  }
}

/**
 * The type demands an entry for each page, so a new kind of device does not compile without one.
 * The camera's empty description keeps the template from translating it. Standing below the class
 * is no problem, as the table is read only once a tile is shown.
 */
const appearances: Record<DevicePage, { description: string; icon?: string; glyph?: string }> = {
  motor: { description: 'RoomsPage.motor', icon: waterOutline },
  // Whether the lock is locked is not known here.
  lock: { description: 'RoomsPage.doorLock', icon: keyOutline },
  doorSensor: { description: 'RoomsPage.doorSensor', glyph: 'var(--glyph-door)' },
  camera: { description: '', icon: videocamOutline },
};
