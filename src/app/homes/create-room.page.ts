import { Component, inject, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { HomeRecords } from '../core/homes/home-records';
import { oneRequest } from '../core/pages/attempts';
import { leaving } from '../core/pages/leaving';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { FormPage } from '../ui/form-page';
import { HomeRooms } from './home-rooms';
import { RoomFields } from './room-fields';
import { roomNameCheck } from './room-name';
import { newRoomTypes } from './room-types';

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
  private readonly records = inject(HomeRecords);
  private readonly rooms = inject(HomeRooms);
  private readonly say = inject(Say);
  private readonly leave = leaving('CreateRoomPage', 'DisplayRoomsPage');
  private readonly isNameFine = roomNameCheck();

  protected registerRoom() {
    const { home } = this;
    const name = this.name();
    if (!home || !this.isNameFine(name)) return;
    const room = { name, home, _id: home, room_type: this.type() };
    this.creation.send(
      (ok, err) => this.ds.postCreateRoom(room, ok, err),
      () => {
        if (this.rooms.home()) this.say.toast('CreateRoomPage.added');
        // Other screens offer it from now on.
        this.records.renew(['devices']);
        return this.leave();
      },
    );
  }
}
