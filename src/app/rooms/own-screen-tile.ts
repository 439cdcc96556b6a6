/*
 * Draws one tile for a device and opens what belongs to its kind when the tile is tapped. The kind
 * selects both the look, from a table at the end, and the branch in `open`: a motor gets a page, a
 * lock or door sensor a modal, and a camera its live view. Only the camera has a waiting state,
 * which shows the tile as busy and blocks a second start.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import {
  lockClosedOutline,
  notificationsOutline,
  videocamOutline,
  waterOutline,
} from 'ionicons/icons';
import { deviceIDToMacID, deviceName } from '../core/help/devices';
import { TyService } from '../core/cameras/ty.service';
import { OtherDevice } from '../core/model/device';
import { NavService } from '../core/pages/nav.service';
import { LocksModals } from '../locks/locks.modals';
import { SensorsModals } from '../sensors/sensors.modals';
import { DeviceTile } from '../ui/device-tile';
import { infoOf, OwnScreenKind } from './rooms-state';

/** A motor, lock, door sensor or camera outside rooms, with the way to its own screen. */
@Component({
  selector: 'rooms-own-screen-tile',
  imports: [DeviceTile, IonIcon, TranslatePipe],
  template: `
    <ui-device-tile
      [name]="name()"
      [kind]="look().text && (look().text | translate)"
      [icon]="look().icon"
      [glyph]="look().glyph ?? ''"
      [busy]="opening()"
      (open)="open()"
    >
      @if (kind() === 'camera') {
        <button
          type="button"
          class="disc"
          [attr.aria-label]="('RoomsPage.notifications' | translate) + ' ' + name()"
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
export class OwnScreenTile {
  readonly device = input.required<OtherDevice>();
  readonly kind = input.required<OwnScreenKind>();
  /** The home's gateways, through which some locks are operated. */
  readonly gateways = input<OtherDevice[]>([]);

  protected readonly bell = notificationsOutline;
  protected readonly name = computed(() => deviceName(this.device()));
  protected readonly look = computed(() => looks[this.kind()]);
  /** The camera's live view is on its way. */
  protected readonly opening = signal(false);

  private readonly locks = inject(LocksModals);
  private readonly sensors = inject(SensorsModals);
  private readonly navCtrl = inject(NavService);
  private readonly ty = inject(TyService);

  protected open() {
    // Two ids are in use: the motor page and `UDid` take the record's `_id`, while the lock and
    // door sensor modals work with `wd_id`.
    const { wd_id, _id: UDid } = this.device();
    // A copy, so that replacing `device_info` does not change the object that the parent passed
    // in.
    const record = { ...this.device(), device_info: infoOf(this.device()) };
    switch (this.kind()) {
      case 'motor':
        return void this.navCtrl.push('MotorSwitchesPage', { id: UDid });
      case 'lock': {
        const gateway_list = this.gateways();
        const mac_id = deviceIDToMacID(wd_id);
        return this.locks.openLock({ mac_id, lock_obj: record, gateway_list });
      }
      case 'doorSensor':
        return this.sensors.openDoorSensor({ lock_obj: { ...record, device_id: wd_id, UDid } });
      case 'camera':
        return this.goToDoorBell();
    }
  }

  /**
   * Without `meta` the page is still opened, with an undefined `devId`.
   */
  protected goToDoorbellNotifications = () =>
    void this.navCtrl.push('TyNotificationsPage', { devId: this.device().meta?.ty_dev_id });

  private goToDoorBell() {
    // A tap during the start is ignored, so one tile does not start two live views at once.
    if (this.opening()) return;
    this.opening.set(true);
    // Passed for both callbacks, so whichever is called makes the tile usable again.
    const done = () => this.opening.set(false);
    const devId = this.device().meta?.ty_dev_id ?? '';
    // The type in the device's info wins; the record's own `device_type` is used only if that is
    // null or undefined.
    const deviceType = infoOf(this.device())?.dev_type ?? this.device().device_type ?? '';
    void this.ty.startCameraLivePlay({ devId, deviceType }, done, done);
  }
}

/**
 * The `Record` type makes the compiler demand an entry for each kind. The table may stand below
 * the class because `look` is computed lazily, after the module has been evaluated.
 */
const looks: Record<OwnScreenKind, { text: string; icon?: string; glyph?: string }> = {
  motor: { text: 'RoomsPage.motor', icon: waterOutline },
  lock: { text: 'RoomsPage.doorLock', icon: lockClosedOutline },
  doorSensor: { text: 'RoomsPage.doorSensor', glyph: 'var(--glyph-door)' },
  camera: { text: '', icon: videocamOutline },
};
