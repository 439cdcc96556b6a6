import { Component, inject, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { HomeRoomGroup } from '../core/model/home';
import { oneRequest } from '../core/pages/attempts';
import { leaving } from '../core/pages/leaving';
import { NavService } from '../core/pages/nav.service';
import { onEntry } from '../core/pages/on-entry';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { FormPage } from '../ui/form-page';
import { RoomFields } from './room-fields';
import { newRoomTypes, roomNameCheck } from './room-name';

declare module '../core/pages/page-records' {
  interface PageRecords {
    CreateRoomPage: { userRoomsData: HomeRoomGroup[] } | undefined;
  }
}

@Component({
  selector: 'ib-page-createRoom',
  imports: [FormPage, RoomFields, TranslatePipe],
  template: `
    <ui-form-page
      backTo="/app/settings/DisplayRoomsPage"
      [title]="'CreateRoomPage.title' | translate"
      [action]="'CreateRoomPage.title' | translate"
      [ready]="!!name() && !!type()"
      [busy]="creation.busy()"
      (send)="registerRoom()"
    >
      <homes-room-fields
        [heading]="'CreateRoomPage.new' | translate"
        [types]="types"
        [(name)]="name"
        [(type)]="type"
      />
    </ui-form-page>
  `,
})
export class CreateRoomPage {
  protected readonly types = newRoomTypes;
  protected readonly name = signal('');
  protected readonly type = signal('');
  protected readonly creation = oneRequest();
  private readonly ds = inject(DataService);
  /** Another one may come into use under the open page. */
  private readonly home = inject(LocalService).getCurrentHome();
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);
  private readonly leave = leaving('CreateRoomPage', 'DisplayRoomsPage');
  private readonly isNameFine = roomNameCheck();
  private rooms: HomeRoomGroup[] = [];

  constructor() {
    onEntry(() => {
      this.rooms = this.navCtrl.take('CreateRoomPage')?.userRoomsData ?? this.rooms;
    });
  }

  protected registerRoom() {
    const { home } = this;
    const name = this.name();
    if (!home || !this.isNameFine(name)) return;
    const room = { name, home, _id: home, room_type: this.type() };
    this.creation.send(
      (ok, err) => this.ds.postCreateRoom(room, ok, err),
      () => {
        if (this.rooms.length) this.say.toast('CreateRoomPage.added');
        return this.leave();
      },
    );
  }
}
