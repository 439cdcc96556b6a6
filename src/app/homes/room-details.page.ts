/*
 * Shows one room's name and type and lets the user edit or delete it. The id in the page's
 * parameters picks the room from the list in HomeRooms, and the rows are computed from that
 * signal, so they follow it when the list changes. Deletion goes through confirmation, a fresh
 * load of the devices, the removal of their schedules and the request itself; a stage that fails
 * keeps the next one from starting. The local clean-up waits for the request to succeed.
 */
import { Component, computed, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ScheduleRemoval } from '../core/automation/schedule-removal';
import { AppConstants } from '../core/brand/app-constants';
import { confirmAndSend } from '../core/dialogs/confirm-dialog';
import { Say } from '../core/dialogs/say.service';
import { HomeRecords } from '../core/homes/home-records';
import { shownListRecord } from '../core/homes/record-list';
import { formatList } from '../core/language/format-list';
import { UserDevice } from '../core/model/device';
import { onNotFound } from '../core/model/http-error';
import { onPageEnter } from '../core/pages/on-page-enter';
import { pageParams } from '../core/pages/page-params';
import { onRefreshDue } from '../core/pages/refresh';
import { newestLoader } from '../core/records/save-record';
import { DataService } from '../core/rest/data.service';
import { CacheStoreService } from '../core/storage/cache-store.service';
import { LocalService } from '../core/storage/local.service';
import { ActionButton } from '../ui/action-button';
import { DetailsPage } from '../ui/details-page';
import { HomeRooms } from './home-rooms';
import { HomesModals } from './homes.modals';
import { roomTypeText } from './room-types';

/**
 * Merges this page into the shared parameter map for the type checker; it emits no JavaScript.
 */
declare module '../core/pages/page-params-types' {
  interface PageParams {
    RoomDetailsPage: { id: string };
  }
}

/** Locks, and what must also be removed from its vendor's platform, are deleted one by one. */
const needsOwnDeletion = ({ device_info }: UserDevice) =>
  !!device_info?.third_party_device_type || (device_info?.dev_type ?? '') in AppConstants.LOCKS;

@Component({
  selector: 'page-room-details',
  imports: [ActionButton, DetailsPage, TranslatePipe],
  template: `
    <ui-details-page
      heading="RoomDetailsPage.details"
      [title]="room()?.name ?? ''"
      [rows]="rows()"
      [edit]="goToEditRoom"
    >
      <ui-action-button
        kind="danger"
        [label]="'RoomDetailsPage.delete' | translate"
        [busy]="confirmAndSend.busy()"
        (click)="deleteRoom()"
      />
    </ui-details-page>
  `,
})
export class RoomDetailsPage {
  private readonly params = pageParams('RoomDetailsPage');
  private readonly rooms = inject(HomeRooms);
  private readonly say = inject(Say);
  /**
   * The list and the id are passed as functions so that they can be read again later. The result
   * may be undefined, which both the title and the rows allow for.
   */
  protected readonly room = shownListRecord(
    'RoomDetailsPage',
    () => this.rooms.list,
    () => this.params()?.id,
    'Gone.room',
  );
  /**
   * Without a room the empty object keeps both rows, with undefined values. The type 'kitchen' is
   * not in newRoomTypes, so roomTypeText finds 'EditRoomPage.kitchen' in roomTypes, and that key
   * is translated.
   */
  protected readonly rows = computed(() => {
    const { name, room_type } = this.room() ?? {};
    return [
      { label: 'RoomDetailsPage.name', value: name },
      {
        label: 'RoomDetailsPage.type',
        value: room_type && this.say.translate(roomTypeText(room_type)),
      },
    ];
  });
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly ps = inject(CacheStoreService);
  private readonly modals = inject(HomesModals);
  private readonly records = inject(HomeRecords);
  private readonly schedules = inject(ScheduleRemoval);
  private readonly loadNewest = newestLoader();
  protected readonly confirmAndSend = confirmAndSend();

  constructor() {
    onPageEnter(() => this.rooms.reload());
    onRefreshDue(() => this.rooms.reload());
  }

  /**
   * An arrow function, because the template passes it on as a value and it must keep its `this`.
   */
  protected goToEditRoom = () => {
    const room = this.room();
    if (room) void this.modals.editRoom(room._id);
  };

  /**
   * Deletes the schedules of the devices in the room. Resolves to false, after telling the user, if the
   * room cannot be deleted.
   */
  private async removeSchedules(id: string): Promise<boolean> {
    // Comes before the checks because they read the room's devices from these records; a failed
    // load ends here with nothing removed.
    if (!(await this.loadNewest(this.records.devices))) return false;
    // A room that the records do not hold counts as having no devices, so no schedule is removed
    // for it.
    const devices = this.records.find('rooms', id)?.devices ?? [];
    const names = formatList(devices.filter(needsOwnDeletion).map((one) => one.device_name));
    if (names) {
      // The whole room is checked before the loop starts, so a refusal leaves every schedule in
      // place.
      this.say.alert('RoomDetailsPage.delete', 'RoomDetailsPage.notEmpty', { names });
      return false;
    }
    // Goes through the devices one after the other and stops at the first failure; schedules
    // removed before it stay removed, and the room's deletion is not sent.
    for (const device of devices) if (!(await this.schedules.removeOfDevice(device))) return false;
    return true;
  }

  /**
   * The id and the home are read before the dialog opens, so the callbacks keep to the room and
   * home of the tap. A not-found failure updates the list as a success does, but without the
   * toast.
   */
  protected deleteRoom() {
    const { id } = this.params()!;
    const home = this.local.getCurrentHome() ?? '';
    void this.confirmAndSend(
      { head: 'RoomDetailsPage.sure', text: 'RoomDetailsPage.sureText', ok: 'common.delete' },
      async (ok, err) => {
        if (await this.removeSchedules(id)) this.ds.postDeleteRoom({ room: id }, ok, err);
        else err();
      },
      () => {
        // Not awaited: if the cache fails, the error is only logged, and the toast and the list
        // update still follow.
        this.ps
          .removeADoc('room', home, id)
          .catch((error: unknown) =>
            console.error('Could not remove the room from the cache', error),
          );
        this.say.toast('RoomDetailsPage.deleted');
        this.rooms.applyChange(id);
      },
      onNotFound(() => this.rooms.applyChange(id)),
    );
  }
}
